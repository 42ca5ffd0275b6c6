#pragma once

#include "framework/core/toolkit.h"

/** The look of the kit's sliders and colour selectors. */
class SxSliderLookAndFeel : public LookAndFeel_V2
{
public:
    SxSliderLookAndFeel();

    void drawLinearSlider (Graphics&, int x, int y, int width, int height, float thumbPosition, float minPosition,
                           float maxPosition, Slider::SliderStyle, Slider&) override;
    void drawLinearSliderBackground (Graphics&, int x, int y, int width, int height, float thumbPosition,
                                     float minPosition, float maxPosition, Slider::SliderStyle, Slider&) override;
    void drawLinearSliderThumb (Graphics&, int x, int y, int width, int height, float thumbPosition, float minPosition,
                                float maxPosition, Slider::SliderStyle, Slider&) override;
    Label* createSliderTextBox (Slider&) override;
    int getSliderPopupPlacement (Slider&) override;
};

/** The one slider look that all sliders share; it lives until the process ends. */
SxSliderLookAndFeel* getSliderLookAndFeel();
