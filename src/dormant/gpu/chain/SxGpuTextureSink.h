#pragma once

#include "dormant/gpu/gl/GlCalls.h"
#include "framework/core/SxPoint.h"

/** x is the width and y the height, in pixels. */
using SxGpuSize = SxPoint;

inline SxGpuSize gpuSize (int width, int height) { return { (float) width, (float) height }; }

/** Where a texture lies in the picture it was cut from. With the zero size it is the whole picture. */
struct SxGpuPlace
{
    SxPoint origin;
    SxGpuSize wholeSize;
};

/** Whatever can be handed a texture. One with several inputs tells them apart by the texture index. */
class SxGpuTextureSink
{
public:
    virtual ~SxGpuTextureSink() = default;

    /** The input holds a new frame. */
    virtual void renderFrame() {}
    virtual void setInputTexture (GLuint texture, int textureIndex) {}

    /** The texture index for the next source. */
    virtual int freeInputSlot() { return 0; }
    virtual void setInputSize (const SxGpuSize&, int textureIndex) {}
    virtual void setInputRotation (int turn, int textureIndex) {}
    virtual SxGpuSize largestOutputSize() { return {}; }

    // Both travel down the chain.
    virtual void finishFrames() {}
    virtual void setTilePlace (const SxGpuPlace&) {}

    virtual bool skipsFrames() { return false; }
};
