#pragma once

#include "framework/image/SxImageAlphaByte.h"

/** A grey texture from the content pack. When the pack lacks it, "Canvas", "Fibers", "GrainF_t", "Newsprint_t",
    "Gouche1" to "Gouche4" and "Realism-1" to "Realism-4" are drawn here, once, and repeat without a seam; any other
   name then gives null. The caller gets a copy of its own, on any thread. */
SxRef<SxImageAlphaByte> loadGreyTexture (const String& packGroup, const String& name);
