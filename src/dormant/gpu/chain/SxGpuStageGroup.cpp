#include "dormant/gpu/chain/SxGpuStageGroup.h"

void SxGpuStageGroup::destroyFilters()
{
    const ScopedGLContext context;

    for (auto& filter : filters)
        filter->releaseOutputs();

    entryStages.clear();
    exitStage = skippedEntryStage = nullptr;
    filters.clear();
}

void SxGpuStageGroup::releaseOutputs()
{
    destroyFilters();
    deleteOutputTexture();
}

void SxGpuStageGroup::renderFrame()
{
    for (auto* stage : entryStages)
        if (stage != skippedEntryStage)
            stage->renderFrame();
}

void SxGpuStageGroup::setInputTexture (GLuint texture, int textureIndex)
{
    for (auto* stage : entryStages)
        stage->setInputTexture (texture, textureIndex);
}

void SxGpuStageGroup::setInputSize (const SxGpuSize& size, int textureIndex)
{
    for (auto* stage : entryStages)
        stage->setInputSize (size, textureIndex);
}

void SxGpuStageGroup::setInputRotation (int turn, int textureIndex)
{
    for (auto* stage : entryStages)
        stage->setInputRotation (turn, textureIndex);
}

void SxGpuStageGroup::finishFrames()
{
    for (auto* stage : entryStages)
        stage->finishFrames();
}

void SxGpuStageGroup::setTilePlace (const SxGpuPlace& place)
{
    for (auto* stage : entryStages)
        stage->setTilePlace (place);
}

void SxGpuStageGroup::setRenderSize (const SxGpuSize& size)
{
    for (auto& filter : filters)
        filter->setRenderSize (size);
}

void SxGpuStageGroup::setSkippedTarget (SxGpuTextureSink* target)
{
    if (exitStage != nullptr)
        exitStage->skippedTarget = target;
}

void SxGpuStageGroup::addTargetAtIndex (SxGpuTextureSink* target, int textureIndex)
{
    if (exitStage != nullptr)
        exitStage->addTargetAtIndex (target, textureIndex);
}

void SxGpuStageGroup::addTarget (SxGpuTextureSink* target)
{
    if (exitStage != nullptr)
        exitStage->addTarget (target);
}

void SxGpuStageGroup::removeTarget (SxGpuTextureSink* target)
{
    if (exitStage != nullptr)
        exitStage->removeTarget (target);
}

void SxGpuStageGroup::removeAllTargets()
{
    if (exitStage != nullptr)
        exitStage->removeAllTargets();
}

const uint8* SxGpuStageGroup::readBackPixels (int* bytesPerRow)
{
    return exitStage != nullptr ? exitStage->readBackPixels (bytesPerRow) : nullptr;
}

void SxGpuStageGroup::releaseReadBackPixels()
{
    if (exitStage != nullptr)
        exitStage->releaseReadBackPixels();
}
