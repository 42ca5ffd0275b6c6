#include "dormant/controls/brushes/SxBrushImageSizeSlider.h"

#include "dormant/controls/brushes/SxBrushStrokesPreviewBox.h"

void SxBrushImageSizeSlider::sliderValueChanged (Slider*)
{
    const auto imageSize = (int) slider->getValue();
    auto& box = static_cast<SxBrushStrokesPreviewBox&> (
        preview.show ([&] { return new SxBrushStrokesPreviewBox (brushSize, imageSize); }));
    box.setImageSize (imageSize);
    box.setBrushDiameter (brushSize);
    box.repaint();
}
