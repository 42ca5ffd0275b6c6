#pragma once

#include "dormant/controls/palettes/ColorHistoryPanel.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class SxColourSelectorBase;
class SxLabelSliderPro;

/** The large editor for a colour of the owner: the colour selector, the 14 colours used last, and a row each for red,
    green and blue. The owner is told of every change, with this control. A subclass that wants palettes overrides
    colorPaletteSelected and nameEntered. */
class SxColorSelectorPro : public ColorHistoryPanel, public ChangeListener, public Slider::Listener
{
public:
    /** The last three arguments are those of SxColourSelectorBase. */
    SxColorSelectorPro (const String& name, ColorHistoryAddon*, SxControlChangedCallback*, SxRgbaPixel* colour,
                        int flags, int edgeGap, int gapAroundColourSpace);
    ~SxColorSelectorPro() override;

    void updateComponent() override;
    void changeListenerCallback (ChangeBroadcaster*) override;
    void sliderValueChanged (Slider*) override;

    SxColourSelectorBase* selector;                         /**< child */
    SxLabelSliderPro *redSlider, *greenSlider, *blueSlider; /**< children */

private:
    SxLabelSliderPro* addChannelRow (const String& name, const String& caption, float* value, int top);
    void chipClicked (SxColorButton&, SxRgbaPixel) override;
    void addClicked() override;
    void removeClicked() override;

    SxControlChangedCallback* controlCallback;
    SxRgbaPixel& colour;
    float redValue = 0, greenValue = 0, blueValue = 0; // of the rows; ahead of the colour during a drag
    bool chipChosen = false;                           // from the click on a chip until the selector's message about it
};
