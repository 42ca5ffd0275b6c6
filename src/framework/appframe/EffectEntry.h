#pragma once

#include "framework/core/toolkit.h"

class Layer;

/** One of the effects that the frame offers: a name, a picture and the kinds of layer that belong to it. */
struct EffectEntry
{
    String name;
    Image icon;
    std::vector<Layer*> layers; // prototypes, not owned
    std::vector<EffectEntry> subEntries;
};
