#pragma once

#include "framework/widgets/looks/SxSliderLookAndFeel.h"

/** The colour wheel unrolled as a slider's track, with two triangles that point at the chosen hue. */
class SxHueSelectSliderLookAndFeel : public SxSliderLookAndFeel
{
public:
    void drawLinearSliderBackground (Graphics&, int x, int y, int width, int height, float thumbPosition,
                                     float minPosition, float maxPosition, Slider::SliderStyle, Slider&) override;
    void drawLinearSliderThumb (Graphics&, int x, int y, int width, int height, float thumbPosition, float minPosition,
                                float maxPosition, Slider::SliderStyle, Slider&) override;
    int getSliderThumbRadius (Slider&) override { return 10; }
};
