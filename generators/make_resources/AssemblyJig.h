#pragma once

#include "framework/core/toolkit.h"

/** The corner jig that keeps a stack of sheets square while it is glued, as a binary STL for 3D printing:
    150 x 150 x 43.5 mm, an L with a step for a box front of 3.1 mm. It is printed with the step up and used with
    the step down. */
MemoryBlock makeAssemblyJig();
