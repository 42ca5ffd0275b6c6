#include "dormant/controls/palettes/SxColorSelectorPro.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/colour/SxColourSelectorBase.h"
#include "dormant/controls/sliders/SxLabelSliderPro.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/looks/SxSliderLookAndFeel.h"

SxColorSelectorPro::SxColorSelectorPro (const String& name, ColorHistoryAddon* historyToShow,
                                        SxControlChangedCallback* callback, SxRgbaPixel* boundColour, int flags,
                                        int edgeGap, int gapAroundColourSpace)
    : ColorHistoryPanel (name, "0, 0, parent.width, top + 298", *historyToShow)
    , controlCallback (callback)
    , colour (*boundColour)
{
    selector = addToRow (*this, new SxColourSelectorBase (flags, edgeGap, gapAroundColourSpace),
                         "10, 0, parent.width, top + 200");
    selector->setLookAndFeel (getSliderLookAndFeel());
    selector->setCurrentColour (toColour (colour), false); // before it tells anybody: this is no change
    selector->addChangeListener (this);
    selector->alwaysNotify = true;

    addChips (*this, 2, 7, { 10, 160, 23, 23 }, 26);
    redSlider = addChannelRow ("redSlider", "Red", &redValue, 220);
    greenSlider = addChannelRow ("greenSlider", "Green", &greenValue, 248);
    blueSlider = addChannelRow ("blueSlider", "Blue", &blueValue, 276);
    addHistoryButtons ({}, "parent.width - 50, 149, left + 35, top + 44",
                       "parent.width - 27, 147, left + 35, top + 44");
    addPaletteMenuButton ("parent.width - 35, 176, left + 35, top + 44");
    updateComponent();
}

SxColorSelectorPro::~SxColorSelectorPro()
{
    // Its message may have led here: the selector is then still telling its listeners.
    selector->removeChangeListener (this);
    removeChildComponent (selector);
    MessageManager::callAsync ([dying = std::shared_ptr<Component> (selector)] {});
}

SxLabelSliderPro* SxColorSelectorPro::addChannelRow (const String& name, const String& caption, float* value, int top)
{
    auto* row = addToRow (*this, new SxLabelSliderPro (name, nullptr, caption),
                          "0, " + String (top) + ", parent.width, top + 23");
    row->setModelValue (value);
    row->setSliderListener (this);
    row->setRange (0, 255, 0);
    return row;
}

void SxColorSelectorPro::updateComponent()
{
    selector->setCurrentColour (toColour (colour), false);
    redValue = colour.red;
    greenValue = colour.green;
    blueValue = colour.blue;

    for (auto* row : { redSlider, greenSlider, blueSlider })
        row->updateComponent();

    ColorHistoryPanel::updateComponent();
}

void SxColorSelectorPro::changeListenerCallback (ChangeBroadcaster*)
{
    waitForPreview();
    colour = toPixel (selector->getCurrentColour());
    updateComponent();

    if (! std::exchange (chipChosen, false))
        removeColorButton->setEnabled (false);

    tellControlChanged (controlCallback, this);
}

// The owner hears of it through the selector's message.
void SxColorSelectorPro::sliderValueChanged (Slider*)
{
    waitForPreview();
    colour.red = (uint8) redSlider->slider->getValue();
    colour.green = (uint8) greenSlider->slider->getValue();
    colour.blue = (uint8) blueSlider->slider->getValue();
    removeColorButton->setEnabled (false);
    selector->setCurrentColour (toColour (colour), false);
}

void SxColorSelectorPro::chipClicked (SxColorButton&, SxRgbaPixel entry)
{
    chipChosen = chipChosen || toColour (entry) != selector->getCurrentColour();
    waitForPreview();
    colour = entry;
    updateComponent();
    tellControlChanged (controlCallback, this);
}

void SxColorSelectorPro::addClicked()
{
    history.addColour (colour);
    ColorHistoryPanel::updateComponent();
}

void SxColorSelectorPro::removeClicked()
{
    history.removeColour (colour);
    ColorHistoryPanel::updateComponent();
}
