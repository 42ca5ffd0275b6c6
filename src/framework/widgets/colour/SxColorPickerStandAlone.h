#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"

class SxColorPicker;

/** A colour swatch over its whole area, bound to a colour of its owner. */
class SxColorPickerStandAlone : public SxComponent, public Button::Listener, public SxColorPickerCallback
{
public:
    /** The caption is not shown. */
    SxColorPickerStandAlone (const String& name, const String& caption, SxRgbaPixel* model, bool panelMode);
    ~SxColorPickerStandAlone() override;

    void setModelValue (SxRgbaPixel* model);
    void updateComponent() override;

    SxColorPicker* picker; /**< child */
    SxColorPickerCallback* callback = nullptr;

    void colourChanged (Component* source, SxRgbaPixel) override;
    void buttonClicked (Button*) override {}

private:
    SxRgbaPixel* model;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxColorPickerStandAlone)
};
