#pragma once

#include "engine/render/basics/Sampling.h"

namespace KelvaneAssemblyRender
{
/** Where a picture is taken from, and how large it is. */
struct Camera
{
    static int limitedSize (int pixels) { return jlimit (64, 8192, pixels); }

    /** @param aspect  width over height */
    void setPictureSize (int longerSide, double aspect)
    {
        width = aspect >= 1 ? longerSide : jmax (roundToInt (longerSide * aspect), 1);
        height = aspect >= 1 ? jmax (roundToInt (longerSide / aspect), 1) : longerSide;
    }

    /** Where the current sample of a pixel lies in the window: to the right and downwards. */
    Point<double> windowPoint (int column, int row, const PixelSampler& sampler) const
    {
        const auto place = sampler.getPlaceInPixel();
        return { ((column + place.x) * 2 / width - 1) * halfWidth + offsetX,
                 ((row + place.y) * 2 / height - 1) * halfHeight + offsetY };
    }

    /** From the eye to a point of the window; not a unit vector. */
    Vec3 towards (Point<double> inWindow) const { return forward + right * inWindow.x - up * inWindow.y; }

    /** Through a thin lens, of which the sampler's first pair chooses a point. */
    Ray lensRay (int column, int row, const PixelSampler& sampler) const
    {
        const auto inLens = eye + discOffset ({ right, up }, aperture, sampler[0]);
        const auto inFocus = eye + towards (windowPoint (column, row, sampler)) * focusDistance;
        return { inLens, safeNormalize (inFocus - inLens) };
    }

    Ray parallelRay (int column, int row, const PixelSampler& sampler) const
    {
        const auto point = windowPoint (column, row, sampler);
        return { eye + right * point.x - up * point.y, forward };
    }

    Vec3 eye, forward, right, up;
    double halfWidth = 1, halfHeight = 1; // of the window: at distance 1 with a lens, else in millimetres
    double offsetX = 0, offsetY = 0;      // of the window's middle
    double aperture = 0;                  // the lens's radius
    double focusDistance = 1;
    int width = 0, height = 0;
};

/** The smallest rectangle of a window around some points. */
struct WindowExtents
{
    void add (double x, double y)
    {
        minX = jmin (minX, x);
        maxX = jmax (maxX, x);
        minY = jmin (minY, y);
        maxY = jmax (maxY, y);
    }

    double minX = farAway, minY = farAway, maxX = -farAway, maxY = -farAway;
};
}
