#include "dormant/controls/colour/SxColorButton.h"

#include "dormant/controls/colour/ColourPainting.h"

namespace
{
constexpr int hoverStep = 40, pressedStep = 90;

/** Darker by the step, but dark channels get lighter. */
Colour shade (Colour colour, int step)
{
    const auto channel = [step] (int value)
    {
        constexpr int darkest = 90;
        const auto darker = value > step ? value - step : value;
        return (uint8) (darker < darkest ? darker + darkest : darker);
    };

    return Colour (channel (colour.getRed()), channel (colour.getGreen()), channel (colour.getBlue()),
                   colour.isTransparent() ? (uint8) 40 : colour.getAlpha());
}
} // namespace

SxColorButton::SxColorButton (const String& name, Colour fill, Colour edge, bool hasOutline)
    : Button (name)
    , colour (fill)
    , edgeColour (edge)
    , outlined (hasOutline)
{
}

void SxColorButton::paintButton (Graphics& g, bool over, bool down)
{
    const auto touched = over || down;

    if (touched && edgeColour.isTransparent())
        return;

    g.fillAll (touched ? shade (colour, down ? pressedStep : hoverStep) : colour);

    if (! outlined || edgeColour.isTransparent())
        return;

    if (touched || edgeColour != Colours::black)
    {
        drawDoubleEdge (g, getLocalBounds());
        return;
    }

    g.setColour (Colours::black);
    g.drawRect (getLocalBounds());
}
