#include "dormant/controls/sliders/SxNegativeToOneLabelSlider.h"

#include "dormant/controls/RowParts.h"
#include "framework/presets/PanelParts.h"

SxNegativeToOneLabelSlider::SxNegativeToOneLabelSlider (const String& name, Component* bubbleParent,
                                                        const String& caption, const String& secondCaption)
    : SliderRow (name, bubbleParent)
{
    setLayout ("0, 0, left + parent.width - 5, top + 44", "5, 10, left + parent.width - 5, top + 34");
    addRowCaption (*this, "SxNegativeToOneLabelSliderLabel", caption);

    if (secondCaption.isNotEmpty())
        addRowCaption (*this, "SxNegativeToOneLabelSliderLabel2", secondCaption,
                       "parent.width - 53, 0, left + 190, top + 23");

    slider->setComponentID ("sliderControlComponent");
    slider->setRange (-1.0, 1.0, 0.01);
    slider->setValue (0.0, dontSendNotification);

    addPicture (*this, {}, "breaker-bar", "(parent.width / 2) - 1 + 3, 26, left + 2, top + 18")->toBehind (slider);
}
