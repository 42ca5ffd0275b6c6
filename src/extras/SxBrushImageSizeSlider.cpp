#include "extras/SxBrushImageSizeSlider.h"

#include "extras/SxBrushStrokesPreviewBox.h"

void SxBrushImageSizeSlider::sliderValueChanged (Slider*)
{
    const auto imageSize = (int) slider->getValue();
    auto& preview = static_cast<SxBrushStrokesPreviewBox&> (
        showPreview ([&] { return new SxBrushStrokesPreviewBox (brushSize, imageSize); }));
    preview.setImageSize (imageSize);
    preview.setBrushDiameter (brushSize);
    preview.repaint();
}
