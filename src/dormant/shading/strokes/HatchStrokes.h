#pragma once

/** What SxImageRgbaBytes::generateHatchStrokes covers a picture with; other numbers give no strokes. */
struct HatchPattern
{
    enum : int
    {
        byBrightness = 0, // straight, on a grid, turned by the grey under them
        scattered = 1,    // straight, anywhere and at any angle
        loops = 7,        // these two are curved, on a grid, and take no notice of the mask
        waves = 9
    };
};
