#pragma once

#include "dormant/gpu/chain/SxGpuTextureSource.h"

/** A small chain that looks like one stage: what it is given goes to its entry stages, and its targets hang on its exit
    stage. */
class SxGpuStageGroup : public SxGpuTextureSource
{
public:
    std::vector<SxGpuTextureSource*> entryStages;
    SxGpuTextureSource* exitStage = nullptr;
    SxGpuTextureSource* skippedEntryStage = nullptr; // renders when another member hands it a frame
    String programKeyPrefix;                         // keeps the members' cached programs apart from other groups'

    template <class Filter>
    Filter& addFilter (std::unique_ptr<Filter> filter)
    {
        auto& added = *filter;
        filters.push_back (std::move (filter));
        return added;
    }

    SxGpuTextureSource* filterAtIndex (int index) const { return filters[(size_t) index].get(); }
    virtual void destroyFilters();
    virtual void setSkippedTarget (SxGpuTextureSink*);

    void renderFrame() override;
    void setInputTexture (GLuint texture, int textureIndex) override;
    int freeInputSlot() override { return entryStages.empty() ? 0 : entryStages.front()->freeInputSlot(); }
    void setInputSize (const SxGpuSize&, int textureIndex) override;
    void setInputRotation (int turn, int textureIndex) override;
    void finishFrames() override;
    void setTilePlace (const SxGpuPlace&) override;
    void setRenderSize (const SxGpuSize&) override;
    void releaseOutputs() override;

    void addTargetAtIndex (SxGpuTextureSink*, int textureIndex) override;
    void addTarget (SxGpuTextureSink*) override;
    void removeTarget (SxGpuTextureSink*) override;
    void removeAllTargets() override;

    const uint8* readBackPixels (int* bytesPerRow) override;
    void releaseReadBackPixels() override;
    bool readBackInto (SxImageRgbaBytes* image) override
    {
        return exitStage != nullptr && exitStage->readBackInto (image);
    }

private:
    std::vector<std::unique_ptr<SxGpuTextureSource>> filters;
};
