#include "dormant/controls/sliders/SxHueSelectionSlider.h"

#include "dormant/controls/RowParts.h"

SxHueSelectionSlider::SxHueSelectionSlider (const String& name, Component* bubbleParent, const String& caption)
    : SliderRow (name, bubbleParent)
{
    slider->look = &look;
    slider->setLookAndFeel (&look);
    setLayout ("10, 0, left + parent.width, top + 67", "0, 19, left + parent.width, top + parent.height - 19");
    addRowCaption (*this, "SxHueSelectionSliderLabel", caption);
}

SxHueSelectionSlider::~SxHueSelectionSlider() { deleteAllChildren(); } // before their look

void SxHueSelectionSlider::buttonClicked (Button* button) { tellControlChanged (controlOwner, button); }
