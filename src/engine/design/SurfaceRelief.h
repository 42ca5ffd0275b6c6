#pragma once

#include "framework/core/toolkit.h"

/** Fills a one-channel picture of a sheet with the grain of its surface as a height map, 128 meaning flat. The grain
   has the same size in millimetres whatever the picture's size; a seed always gives the same one. */
void synthesiseSurfaceRelief (int seed, double widthMM, double heightMM, int widthPixels, int heightPixels,
                              uint8* pixels, int lineStride);
