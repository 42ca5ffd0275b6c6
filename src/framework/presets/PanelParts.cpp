#include "framework/presets/PanelParts.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/colour/ColorComponent.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"

ImageComponent* addPicture (Component& parent, const String& name, const String& picture, const String& bounds)
{
    auto* view = new ImageComponent (name);
    view->setImage (getInterfaceImage (picture), RectanglePlacement::stretchToFit);
    view->setInterceptsMouseClicks (false, false);
    parent.addAndMakeVisible (view);

    if (bounds.isNotEmpty())
        setRelativeBounds (*view, bounds);

    return view;
}

Component* addGround (Component& parent, const String& id, uint8 grey, const String& bounds)
{
    auto* ground = new ColorComponent();
    ground->colour = Colour (grey, grey, grey);
    ground->setOpaque (true);
    ground->setComponentID (id);
    parent.addAndMakeVisible (ground);
    setRelativeBounds (*ground, bounds);
    return ground;
}

void addTitle (Component& parent, const String& title, const String& bounds)
{
    addCaption (parent, "presetEffectTitleLabel", title, bounds)->setFont (Font (14.0f));
}

void setPicture (SxImageButton& button, bool keepProportions, const Image& picture, float normal, float over,
                 float down)
{
    button.setImages (false, true, keepProportions, picture, normal, {}, picture, over, {}, picture, down, {});
}

void leaveFocusOnClicks (Component& panel)
{
    if (! panel.getWantsKeyboardFocus())
        panel.setMouseClickGrabsKeyboardFocus (false);

    for (auto* child : panel.getChildren())
        leaveFocusOnClicks (*child);
}

Component* findMainComponent (Component& component)
{
    auto* host = AppHost::getInstance();
    auto* main = host != nullptr ? host->getMainComponent() : nullptr;
    return main != nullptr ? main : component.getTopLevelComponent();
}
