#pragma once

#include "framework/core/toolkit.h"

/** Resamples a texture so that one period of it spans the tile's size. It wraps around at its edges, so the tiles join
    without a seam. The result may show less than one tile. */
Image resampleTiled (const Image&, int tileWidth, int tileHeight, int outputWidth, int outputHeight);
