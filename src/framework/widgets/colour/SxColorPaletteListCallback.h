#pragma once

#include "framework/core/SxRgbaPixel.h"

/** Told which palette the user picked in the list of palettes. */
class SxColorPaletteListCallback
{
public:
    virtual ~SxColorPaletteListCallback() = default;
    virtual void colorPaletteSelected (String name, std::vector<SxRgbaPixel> colours) {}
};
