#pragma once

#include "dormant/controls/brushes/SxBrushSizeSlider.h"

/** A slider for the size of the stroke picture in a brush whose own size the owner sets. */
class SxBrushImageSizeSlider : public SxBrushSizeSlider
{
public:
    using SxBrushSizeSlider::SxBrushSizeSlider;

    /** An open preview takes it over at the next change of the value. */
    virtual void setBrushSize (int pixels) { brushSize = pixels; }

    void sliderValueChanged (Slider*) override;

private:
    int brushSize = 0;
};
