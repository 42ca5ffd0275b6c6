#include "framework/widgets/tabs/SxMainTabComponent.h"

#include "framework/core/Resources.h"
#include "framework/widgets/panels/SxLayoutController.h"
#include "framework/widgets/tabs/SxTabSegmentButton.h"

SxMainTabComponent::SxMainTabComponent (bool fullWidthToUse, bool showScrollBarToUse)
    : SxLayoutComponent (fullWidthToUse, showScrollBarToUse)
{
    fullWidth = false;
    normalImage = getInterfaceImage ("icon_tab_home");
    pressedImage = selectedImage = getInterfaceImage ("icon_tab_home_down");
}

SxMainTabComponent::~SxMainTabComponent() = default;

void SxMainTabComponent::setName (const String& name)
{
    SxLayoutComponent::setName (name);
    title = name;
}

void SxMainTabComponent::setTabButtonImages (const Image& normal, const Image& pressed, const Image& selected)
{
    normalImage = normal;
    pressedImage = pressed;
    selectedImage = selected;
    title = {};
}

void SxMainTabComponent::addPanel (Component* panel)
{
    registerControl (panel);
    controller->addPanel (panel);
}

void SxMainTabComponent::addThreePanels (Component* first, Component* second, Component* third, bool keepsBounds)
{
    for (auto* panel : { first, second, third })
        registerControl (panel);

    controller->combineThreePanels (first, second, third, keepsBounds);
}

SxSlider* SxMainTabComponent::findSliderById (const String& id) { return controller->findSliderById (id); }

std::unique_ptr<SxTabSegmentButton> SxMainTabComponent::createTabButton() const
{
    auto button = std::make_unique<SxTabSegmentButton> (normalImage, pressedImage, selectedImage);
    button->title = title;
    return button;
}
