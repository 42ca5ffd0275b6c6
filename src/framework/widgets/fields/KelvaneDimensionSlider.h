#pragma once

#include "framework/widgets/fields/SxLabelSlider.h"

/** A captioned slider with a box for typing the value. Range, step and suffix are set on its slider, which tells
    listeners of every step. */
class KelvaneDimensionSlider : public SxLabelSlider
{
public:
    /** Shows and reads the plain value, never percentages. In one that shows millimetres or inches, lengths may be
       typed in either. */
    class ValueSlider : public SxSliderBase
    {
    public:
        using SxSliderBase::SxSliderBase;

        bool showsPercentages() const override { return false; }
        String getTextFromValue (double value) override { return Slider::getTextFromValue (value); }
        double getValueFromText (const String&) override;
    };

    KelvaneDimensionSlider (const String& name, const String& captionText);
};
