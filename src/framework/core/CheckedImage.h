#pragma once

#include "framework/core/toolkit.h"

/** A picture to draw into. The toolkit says nothing when it got no memory for one, and draws all the same; this ends
    with std::bad_alloc, as the rasters do. */
Image createCheckedImage (Image::PixelFormat, int width, int height, bool clear);
