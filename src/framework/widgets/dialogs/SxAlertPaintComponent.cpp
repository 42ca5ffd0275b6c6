#include "framework/widgets/dialogs/SxAlertPaintComponent.h"

#include "framework/widgets/looks/Palette.h"

void SxAlertPaintComponent::paint (Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    TextLayout layout;

    for (auto fontHeight = 17.0f; fontHeight >= 10.0f; fontHeight -= 1.0f)
    {
        AttributedString text;
        text.append (messageText, Font (fontHeight), Colour (Palette::text));
        layout.createLayout (text, area.getWidth());

        if (layout.getHeight() <= area.getHeight() && layout.getNumLines() <= 8)
            break;
    }

    layout.draw (g, area);
}
