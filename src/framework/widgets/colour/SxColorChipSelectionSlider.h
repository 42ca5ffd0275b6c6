#pragma once

#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "framework/widgets/fields/SxSlider.h"

class SxColorPicker;

/** A captioned slider with a colour swatch at its right end: one number and one colour. */
class SxColorChipSelectionSlider : public SxSlider, public SxColorPickerCallback
{
public:
    SxColorChipSelectionSlider (const String& name, Component* popupParent, const String& captionText,
                                SxRgbaPixel* colourModel, bool panelMode, bool inlineCaption);

    void setColorModel (SxRgbaPixel*);
    void updateComponent() override;

    SxColorPicker* chip; /**< child */
    Label* caption;      /**< child */
    SxColorPickerCallback* colourListener = nullptr;

    void colourChanged (Component* source, SxRgbaPixel) override;

private:
    SxRgbaPixel* colourModel; // always bound

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxColorChipSelectionSlider)
};
