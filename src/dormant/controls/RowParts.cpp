#include "dormant/controls/RowParts.h"

#include "framework/widgets/looks/Palette.h"

SxLabel* addRowCaption (Component& row, const String& name, const String& text, const String& bounds,
                        Justification justification)
{
    auto* caption = addToRow (row, new SxLabel (name, text), bounds);
    caption->setFont (Font (12.0f));
    caption->setColour (Label::textColourId, Colour (Palette::text));
    caption->setJustificationType (justification);
    caption->setInterceptsMouseClicks (false, false);
    return caption;
}
