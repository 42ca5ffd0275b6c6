#pragma once

#include "framework/core/toolkit.h"

// Repeatable random numbers in 0 .. 0.9999999. Each thread has a generator of its own.

void setNoiseSeed (int seed);

/** The generator's next number; it starts from the clock when nobody has given it a seed. */
float noiseRandomFloat();

/** Always the same for the same pair. It reseeds the generator on the way. */
float hashedRandomFloat (int x, int y);
