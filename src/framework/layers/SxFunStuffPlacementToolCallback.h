#pragma once

#include <vector>

class SxPlacement;
struct SxRect;

/** A layer whose items the layer placement tool can move, scale and turn. */
class SxFunStuffPlacementToolCallback
{
public:
    virtual ~SxFunStuffPlacementToolCallback() = default;

    /** The item has left its place at the start of the gesture. area is what has to be drawn again, null for all. */
    virtual void itemTransformed (SxPlacement* item, SxPlacement start, SxRect* area, bool final) = 0;

    virtual std::vector<SxPlacement*>& getItems() = 0;

    /** The tool's reset button. */
    virtual void itemAction() = 0;

    virtual bool ownsPlacedItems() { return true; }
};
