#include "dormant/controls/brushes/SxBrushSizeSlider.h"

#include "dormant/controls/brushes/SxBrushTexturePreviewBox.h"

SxBrushSizeSlider::SxBrushSizeSlider (const String& name)
    : SxSlider (name, nullptr)
{
    slider->setChangeNotificationOnlyOnRelease (false);
    slider->addMouseListener (this, true);
}

SxBrushPreviewBox* SxBrushSizeSlider::createPreviewBox (int diameterInPixels)
{
    if (textureSource == nullptr)
        return new SxBrushPreviewBox (diameterInPixels);

    auto* box = new SxBrushTexturePreviewBox (diameterInPixels);
    box->textureSource = textureSource;
    box->textureOptionA = textureOptionA;
    box->textureOptionB = textureOptionB;
    return box;
}

void SxBrushSizeSlider::sliderValueChanged (Slider*)
{
    const auto diameter = (int) slider->getValue();
    auto& box = preview.show ([&] { return createPreviewBox (diameter); });
    box.setBrushDiameter (diameter);
    box.repaint();
}
