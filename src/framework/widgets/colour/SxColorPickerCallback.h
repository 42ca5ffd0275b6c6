#pragma once

#include "framework/core/SxRgbaPixel.h"

/** Told after the user picked a colour. The source is the picker, or the row that holds it. */
class SxColorPickerCallback
{
public:
    virtual void colourChanged (Component* source, SxRgbaPixel colour) {}

protected:
    ~SxColorPickerCallback() = default;
};
