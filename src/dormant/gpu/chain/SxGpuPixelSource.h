#pragma once

#include "dormant/gpu/chain/SxGpuTextureSource.h"

/** The head of a chain: uploads a picture's bytes and starts the frame. */
class SxGpuPixelSource : public SxGpuTextureSource
{
public:
    virtual void uploadBytes (const void* bytes, const SxGpuSize&);

    /** The same into the texture that is there already. */
    void replacePixels (const void* bytes, const SxGpuSize&);

    /** Renders the whole chain. */
    void pushFrame();

    SxGpuSize outputImageSize() const { return imageSize; }

private:
    SxGpuSize imageSize;
};
