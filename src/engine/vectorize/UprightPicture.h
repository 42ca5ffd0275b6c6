#pragma once

#include "framework/core/toolkit.h"

/** A photograph as the camera was held, by what the data it was decoded from say; any other picture as it is. */
Image turnUpright (const Image& picture, const MemoryBlock& data);
