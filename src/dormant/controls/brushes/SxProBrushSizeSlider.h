#pragma once

#include "dormant/controls/brushes/BrushPreviewCallOut.h"
#include "dormant/controls/sliders/SxLabelSliderPro.h"

/** A slider with a number field that shows the brush beside itself while its value changes. */
class SxProBrushSizeSlider : public SxLabelSliderPro
{
public:
    using SxLabelSliderPro::SxLabelSliderPro;

    void sliderValueChanged (Slider*) override;

private:
    BrushPreviewCallOut preview { *this };
};
