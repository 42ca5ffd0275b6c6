#include "dormant/controls/sliders/SxLabelSliderButton.h"

#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/looks/Palette.h"

SxLabelSliderButton::SxLabelSliderButton (const String& name, Component* bubbleParent, const String& caption,
                                          const String& buttonText)
    : ButtonSliderRow (name, bubbleParent)
{
    setLayout ("0, 0, left + parent.width, top + 23", "80, 2, parent.width - 60, top + 23");
    captionLabel =
        addRowCaption (*this, "SxLabelSliderButton", caption, "0, 0, left + 80, top + 23", Justification::right);
    pushButton =
        addButton (new SxRoundRectangleButton (name + "Button", buttonText, {}, 3, toPixel (0xFF454545),
                                               toPixel (0xFF818181), toPixel (Palette::accent), toPixel (0xFF3B3B3B)),
                   "parent.width - 55, 2, left + 50, top + 21");
}
