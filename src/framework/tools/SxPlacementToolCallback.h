#pragma once

#include "framework/core/SxPlacement.h"

class SxPlacementTool;

/** Hands the items that a placement tool works on to it, and learns what the user did with them. */
class SxPlacementToolCallback
{
public:
    virtual ~SxPlacementToolCallback() = default;

    /** The item was moved, scaled or turned; previous is its place at the start of the gesture. */
    virtual void itemTransformed (SxPlacementTool*, SxPlacement* item, SxPlacement previous, bool final) {}

    /** Bottom first. */
    virtual std::vector<SxPlacement*>& getItems (SxPlacementTool*) = 0;

    virtual bool shouldRenderChange (SxPlacementTool*) { return true; }
    virtual void deleteRequested (SxPlacementTool*) {}
};
