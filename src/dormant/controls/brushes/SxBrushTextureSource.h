#pragma once

#include "framework/core/toolkit.h"

/** Renders the preview of a textured brush; false when it has none. */
class SxBrushTextureSource
{
public:
    virtual ~SxBrushTextureSource() = default;
    virtual bool renderPreview (Image& picture, int width, int height, bool optionA, bool optionB) = 0;
};
