#pragma once

#include "framework/core/toolkit.h"

/** A black line inside a white one around a swatch: one of them shows on every colour. */
inline void drawDoubleEdge (Graphics& g, Rectangle<int> area)
{
    g.setColour (Colours::black);
    g.drawRect (area.reduced (1));
    g.setColour (Colours::white);
    g.drawRect (area);
}

/** The whole colour wheel, from red to red, between two points. */
inline ColourGradient makeHueGradient (Point<float> from, Point<float> to)
{
    constexpr int steps = 50;
    ColourGradient gradient (Colours::red, from, Colours::red, to, false);

    for (int i = 1; i < steps; ++i)
        gradient.addColour ((double) i / steps, Colour::fromHSV ((float) i / steps, 1.0f, 1.0f, 1.0f));

    return gradient;
}

/** The arrows that point at a hue: light with a dark outline. */
inline void drawHueMarker (Graphics& g, const Path& arrows)
{
    g.setColour (Colours::white.withAlpha (0.75f));
    g.fillPath (arrows);
    g.setColour (Colours::black.withAlpha (0.75f));
    g.strokePath (arrows, PathStrokeType (1.2f));
}
