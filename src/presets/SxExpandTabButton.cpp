#include "presets/SxExpandTabButton.h"

#include "widgets/Palette.h"

SxExpandTabButton::SxExpandTabButton (const String& name)
    : Button (name)
{
}

void SxExpandTabButton::setShowsMore (bool canGrow, const String& tooltip)
{
    showsMore = canGrow;
    setTooltip (tooltip);
    repaint();
}

void SxExpandTabButton::paintButton (Graphics& g, bool over, bool down)
{
    const auto area = getLocalBounds().toFloat();
    Path tab;
    tab.addRoundedRectangle (area.getX(), area.getY(), area.getWidth(), area.getHeight() + 6, 6, 6, true, true, false,
                             false);
    g.setColour (Colour (Palette::panel).brighter (down ? 0.3f : over ? 0.15f : 0.0f));
    g.fillPath (tab);

    const auto centre = area.getCentre().translated (0, 1);
    const float half = showsMore ? -3.0f : 3.0f;
    Path arrow;
    arrow.startNewSubPath (centre.translated (-6, -half));
    arrow.lineTo (centre.translated (0, half));
    arrow.lineTo (centre.translated (6, -half));
    g.setColour (Colour (Palette::text).withAlpha (isEnabled() ? 0.9f : 0.4f));
    g.strokePath (arrow, PathStrokeType (2, PathStrokeType::curved, PathStrokeType::rounded));
}
