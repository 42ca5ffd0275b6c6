#include "framework/presets/SxExpandTabButton.h"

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
    g.setColour (Colour (0xffe8e8e8).darker (down ? 0.15f : over ? 0.07f : 0.0f));
    g.fillPath (tab);

    const auto centre = area.getCentre().translated (0, 1);
    const float half = showsMore ? -3.0f : 3.0f;
    Path arrow;
    arrow.startNewSubPath (centre.translated (-6, -half));
    arrow.lineTo (centre.translated (0, half));
    arrow.lineTo (centre.translated (6, -half));
    g.setColour (Colour (isEnabled() ? 0xff4a4a4a : 0xffa0a0a0));
    g.strokePath (arrow, PathStrokeType (2, PathStrokeType::curved, PathStrokeType::rounded));
}
