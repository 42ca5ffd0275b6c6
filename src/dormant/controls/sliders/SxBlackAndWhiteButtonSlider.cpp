#include "dormant/controls/sliders/SxBlackAndWhiteButtonSlider.h"

#include "dormant/controls/colour/SxColorButton.h"

SxBlackAndWhiteButtonSlider::SxBlackAndWhiteButtonSlider (const String& name, Component* bubbleParent,
                                                          const String& caption)
    : ButtonSliderRow (name, bubbleParent)
{
    if (caption.isEmpty())
        return;

    setLayout ("0, 0, left + parent.width, top + 44", "5, 10, left + parent.width - 104, top + 34");
    addRowCaption (*this, "SxLabelSliderLabel", caption);
    whiteButton = addButton (new SxColorButton (name + "white", Colours::white, Colours::black, true),
                             "parent.width - 94, 12, left + 44, top + 23");
    blackButton = addButton (new SxColorButton (name + "black", Colours::black, Colours::white, true),
                             "parent.width - 45, 12, left + 44, top + 23");
}
