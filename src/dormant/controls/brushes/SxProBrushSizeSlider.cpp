#include "dormant/controls/brushes/SxProBrushSizeSlider.h"

#include "dormant/controls/brushes/SxBrushSizeComponent.h"

void SxProBrushSizeSlider::sliderValueChanged (Slider*)
{
    const auto diameter = (int) slider->getValue();
    auto& box = preview.show ([&] { return new SxBrushSizeComponent (diameter); });
    box.setBrushDiameter (diameter);
    box.repaint();
    refreshNumber();
}
