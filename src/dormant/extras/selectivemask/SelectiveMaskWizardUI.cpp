#include "dormant/extras/selectivemask/SelectiveMaskWizardUI.h"

#include "dormant/controls/brushes/SxBrushSizeLabelSlider.h"
#include "framework/core/Resources.h"
#include "framework/widgets/base/SxUIComponentCallback.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/fields/SxSliderBase.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/SxImageComponent.h"

constexpr int panelWidth = 253;

SelectiveMaskWizardUI::SelectiveMaskWizardUI()
    : mainHolder (new SxComponent ("mainTab"))
    , scrollContent (new SxComponent ("scrollerInsideComponent"))
    , scroller (new SxScroller ("sxScroller"))
{
    addAndMakeVisible (mainHolder);
    mainHolder->addAndMakeVisible (scroller);

    scroller->setScrollBarsShown (true, false);
    scroller->setScrollBarThickness (8);
    scroller->dragScrollsHorizontally = false;
    scrollContent->setSize (243, 268);
    scrollContent->addMouseListener (scroller, true);
    scroller->setViewedComponent (scrollContent, true);

    toolHolder = addToolHolder ("ToolHolder", "tool_divider_3", 7);
    toolHolder2 = addToolHolder ("ToolHolder2", "tool_divider_2or4", 56);

    brushSizeSlider = new SxBrushSizeLabelSlider ("brushSizeSlider", nullptr, "Brush Size", false);
    brushSizeSlider->slider->setRange (10, 200, 0.01);
    brushSizeSlider->addSliderListener (this);
    brushSizeSlider->setPositioner (nullptr);
    brushSizeSlider->setBounds (14, 110, 222, 46);
    scrollContent->addAndMakeVisible (brushSizeSlider);

    resetButton = addButton ("resetButton", { 167, 11, 24, 24 }, "icon_Mtab_reset", "icon_Mtab_reset_active");
    infoButton = addButton ("infoButton", { 197, 60, 24, 24 }, "icon_Mtab_info", "icon_Mtab_info_active");
    invertButton =
        addButton ("invertButton", { 141, 60, 24, 24 }, "icon_Mtab_invert", "icon_Mtab_invert_active", "Invert Mask");
    randomizeButton =
        addButton ("randomizeButton", { 88, 58, 27, 27 }, "icon_tab_random", "icon_tab_random_down", "Randomize Mask");
    autoSelectButton = addButton ("autoSelectButton", { 34, 60, 24, 24 }, "icon_Mtab_selection",
                                  "icon_Mtab_selection_active", "Auto Select Subject");

    setSize (panelWidth, 456);
}

SxImageComponent* SelectiveMaskWizardUI::addToolHolder (const String& name, const String& picture, int top)
{
    auto* holder = new SxImageComponent (name);
    holder->setImage (getInterfaceImage (picture), RectanglePlacement::stretchToFit);
    holder->setBounds (0, top, 254, 47);
    scrollContent->addAndMakeVisible (holder);
    return holder;
}

SxImageButton* SelectiveMaskWizardUI::addButton (const String& name, Rectangle<int> bounds, const String& picture,
                                                 const String& downPicture, const String& tooltip)
{
    const auto normal = getInterfaceImage (picture);

    auto* button = new SxImageButton (name);
    button->setImages (false, true, false, normal, 1.0f, {}, normal, 1.0f, {}, getInterfaceImage (downPicture), 1.0f,
                       {});
    button->setTooltip (tooltip);
    button->setBounds (bounds);
    button->addListener (this);
    scrollContent->addAndMakeVisible (button);
    return button;
}

// The scroller between the panel and its slider passes nothing on.
void SelectiveMaskWizardUI::updateComponent() { brushSizeSlider->updateComponent(); }

void SelectiveMaskWizardUI::resized()
{
    mainHolder->setBounds (getLocalBounds());
    scroller->setBounds (0, 0, panelWidth, getHeight());
}

void SelectiveMaskWizardUI::sliderValueChanged (Slider*)
{
    if (uiCallback != nullptr)
        uiCallback->uiControlChanged (brushSizeSlider);
}

void SelectiveMaskWizardUI::buttonClicked (Button* button)
{
    if (uiCallback != nullptr)
        uiCallback->uiControlChanged (button);
}
