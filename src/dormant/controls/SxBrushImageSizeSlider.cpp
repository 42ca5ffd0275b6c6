#include "dormant/controls/SxBrushImageSizeSlider.h"

#include "dormant/controls/SxBrushStrokesPreviewBox.h"

void SxBrushImageSizeSlider::sliderValueChanged (Slider*)
{
    const auto imageSize = (int) slider->getValue();
    auto& preview = static_cast<SxBrushStrokesPreviewBox&> (
        showPreview ([&] { return new SxBrushStrokesPreviewBox (brushSize, imageSize); }));
    preview.setImageSize (imageSize);
    preview.setBrushDiameter (brushSize);
    preview.repaint();
}
