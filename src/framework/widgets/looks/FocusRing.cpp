#include "framework/widgets/looks/FocusRing.h"

#include "framework/widgets/looks/Palette.h"

void FocusRing::draw (Graphics& g, const Component& component, Rectangle<float> area, float cornerSize) const
{
    if (! shown || ! component.hasKeyboardFocus (false) || ! component.isEnabled())
        return;

    g.setColour (Colour (Palette::focus));
    g.drawRoundedRectangle (area.reduced (0.75f), cornerSize, 1.5f);
}
