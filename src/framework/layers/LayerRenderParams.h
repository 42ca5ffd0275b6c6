#pragma once

#include "framework/core/SxRect.h"

class SxImageAlphaByte;
class SxImageRgbaBytes;

/** One request to a layer to draw itself onto the stack below it. */
struct LayerRenderParams
{
    /** The stack below; null for the base layer only. */
    SxImageRgbaBytes* input = nullptr;

    /** The changed region; unset means all. */
    SxRect area;

    bool fullResolution = false;

    /** Set by the layer. */
    SxImageAlphaByte* mask = nullptr;

    float renderScale = 1.0f;
};
