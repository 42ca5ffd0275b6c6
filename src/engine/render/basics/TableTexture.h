#pragma once

#include "engine/render/basics/Srgb.h"

namespace KelvaneAssemblyRender
{
/** How a table is joined from planks that run along x. Lengths are millimetres. */
struct PlankStyle
{
    double width, shortest, lengthRange;
    double texelsPerMm;
    double darkestTone, toneRange;
    double endDepth, endWidthSquared;   // of the dark line where two planks meet end to end
    double sideDepth, sideWidthSquared; // and side by side
};

/** A picture of wood that repeats both ways, with the grain running down it. */
class TableTexture
{
public:
    TableTexture() = default;

    /** @param plainColour  stands in for a null picture */
    TableTexture (const Image&, const Rgb& plainColour);

    Rgb sampleWrapped (double x, double y) const;

    /** The colour of a table whose every plank shows another part of the picture. */
    Rgb samplePlanks (const PlankStyle&, double alongMM, double acrossMM) const;

private:
    int width = 0, height = 0;
    SrgbPixels pixels;
    Rgb colourWithoutPicture;
};
}
