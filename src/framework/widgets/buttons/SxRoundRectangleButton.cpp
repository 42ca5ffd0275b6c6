#include "framework/widgets/buttons/SxRoundRectangleButton.h"

#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/looks/Palette.h"

SxRoundRectangleButton::SxRoundRectangleButton (const String& name, const String& caption, const String& tooltip,
                                                int corner, SxRgbaPixel outline, SxRgbaPixel outlineDown,
                                                SxRgbaPixel fill, SxRgbaPixel fillDown)
    : Button (name)
    , fillNormal (fill)
    , fillPressed (fillDown)
    , captionText (caption)
    , cornerSize (corner)
    , outlineNormal (outline)
    , outlinePressed (outlineDown)
{
    setComponentID (name);
    setTooltip (tooltip);
    captionLabel = addButtonCaption (*this, caption);
}

SxRoundRectangleButton::~SxRoundRectangleButton() { deleteAllChildren(); }

void SxRoundRectangleButton::paintButton (Graphics& g, bool over, bool down)
{
    const auto fill = toColour (down ? fillPressed : fillNormal);
    const auto outline = toColour (down ? outlinePressed : outlineNormal);
    const auto thickness = down ? 1.5f : 1.0f;
    const auto area = getLocalBounds().toFloat();
    const auto corner = (float) cornerSize;
    const auto alpha = isEnabled() ? 1.0f : 0.4f;

    g.setColour ((over && ! down ? fill.brighter (0.15f) : fill).withMultipliedAlpha (alpha));
    g.fillRoundedRectangle (area, corner);
    g.setColour (outline.withMultipliedAlpha (alpha));
    g.drawRoundedRectangle (area.reduced (thickness / 2), corner, thickness);
}
