#pragma once

#include "dormant/gpu/chain/SxGpuTextureSink.h"

/** Makes a texture and hands it to its targets, which it does not own.

    A chain is used by one thread at a time. Its operations take the context as they need it; whoever calls many of
    them saves time by holding a ScopedGLContext. Failures show only in the read-back. */
class SxGpuTextureSource : public SxGpuTextureSink
{
public:
    struct Target
    {
        SxGpuTextureSink* sink;
        int textureIndex;
    };

    GlTexture outputTexture;
    bool ignoresUpdatesFlag = false;           // makes this its source's skipped target
    SxGpuTextureSink* skippedTarget = nullptr; // gets the texture, but no frames

    /** Called once, before the stage is linked into a chain. */
    virtual void init();

    /** Forgets the targets and deletes the GL objects, ahead of the destructor. */
    virtual void releaseOutputs();

    virtual void createOutputTexture();
    virtual void deleteOutputTexture() { outputTexture.reset(); }

    virtual void passTextureToTarget (SxGpuTextureSink* target, int textureIndex);
    virtual void addTargetAtIndex (SxGpuTextureSink* target, int textureIndex);
    virtual void addTarget (SxGpuTextureSink* target);

    /** Takes a target off, and deletes it: it has to be one that nobody else owns. */
    virtual void removeTarget (SxGpuTextureSink* target);
    virtual void removeAllTargets() { targets.clear(); }
    const std::vector<Target>& getTargets() const { return targets; }

    void setTilePlace (const SxGpuPlace&) override;

    virtual void setRenderSize (const SxGpuSize&) {}
    virtual void setLargestRenderSize (const SxGpuSize&) {}

    /** The last frame in the layout of SxImageRgbaBytes, valid until releaseReadBackPixels. Null when GL has failed. */
    virtual const uint8* readBackPixels (int* bytesPerRow) { return nullptr; }
    virtual void releaseReadBackPixels() {}

    /** The same into a picture of the frame's size, which a failure leaves as it was. */
    virtual bool readBackInto (SxImageRgbaBytes* image) { return false; }

protected:
    std::vector<Target> targets;
    SxGpuSize inputTextureSize;

private:
    std::vector<Target>::iterator findTarget (const SxGpuTextureSink*);
};
