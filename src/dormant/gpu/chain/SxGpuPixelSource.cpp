#include "dormant/gpu/chain/SxGpuPixelSource.h"

void SxGpuPixelSource::uploadBytes (const void* bytes, const SxGpuSize& size)
{
    init();
    replacePixels (bytes, size);
}

void SxGpuPixelSource::replacePixels (const void* bytes, const SxGpuSize& size)
{
    const ScopedGLContext context;
    takeGlErrors(); // from here on an error spoils the frame
    imageSize = size;
    uploadTexture (outputTexture.get(), { bytes, (int) size.x, (int) size.y });
}

void SxGpuPixelSource::pushFrame()
{
    const ScopedGLContext context;

    for (auto& target : targets)
    {
        target.sink->setInputSize (imageSize, target.textureIndex);
        target.sink->renderFrame();
    }
}
