#pragma once

#include "framework/layers/Layer.h"

/** A layer that can also lie in another layer, which then draws it. */
class SubLayer : public Layer
{
public:
    /** The place that the sub-layer lies on has moved. */
    virtual void placementChanged (const SxPlacement& newParent, const SxPlacement& oldParent) {}
};
