#include "framework/layers/AddonCallback.h"

#include "framework/layers/Layer.h"

AddonCallback::AddonCallback (Layer* layer)
    : ownerLayer (layer)
{
    if (ownerLayer != nullptr)
        ownerLayer->addAddon (this);
}

AddonCallback::~AddonCallback()
{
    if (ownerLayer != nullptr)
        ownerLayer->removeAddon (this);
}
