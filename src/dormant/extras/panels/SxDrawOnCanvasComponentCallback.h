#pragma once

#include "framework/core/SxPoint.h"

#include <vector>

class SxComponent;

/** In the order of drawing, in pixels of the pad. */
using PadStrokes = std::vector<std::vector<SxPoint>>;

class SxDrawOnCanvasComponentCallback
{
public:
    virtual ~SxDrawOnCanvasComponentCallback() = default;

    /** From a pad at the end of each stroke, from its dialog on Apply. */
    virtual void strokesChanged (SxComponent* source, PadStrokes) = 0;
};
