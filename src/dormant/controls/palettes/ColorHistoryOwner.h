#pragma once

#include "framework/core/SxRgbaPixel.h"

/** Holds the colour in hand for a ColorHistoryComponent. It calls updateComponent after it has changed the history. */
class ColorHistoryOwner
{
public:
    virtual ~ColorHistoryOwner() = default;
    virtual void addCurrentColour() = 0;
    virtual void removeCurrentColour (Component* source) = 0; /**< the source may be null */
    virtual void colourChosen (SxRgbaPixel) = 0;
};
