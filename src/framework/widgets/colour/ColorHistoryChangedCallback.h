#pragma once

#include "framework/core/SxRgbaPixel.h"

/** Told when the list of colours used last has changed, most recent first. edited is true when a colour came or
    went and false when the list was restored from storage. */
class ColorHistoryChangedCallback
{
public:
    virtual ~ColorHistoryChangedCallback() = default;
    virtual void colorHistoryChanged (std::vector<SxRgbaPixel> colours, bool edited) {}
};
