#pragma once

#include "framework/core/toolkit.h"

/** The corner jig that keeps a stack of sheets square while it is glued, as a binary STL for 3D printing:
    150 x 150 x 43.5 mm, an L whose lowest layer is set back by one material thickness for the box's front. */
MemoryBlock makeAssemblyJig();
