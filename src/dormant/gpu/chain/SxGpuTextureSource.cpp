#include "dormant/gpu/chain/SxGpuTextureSource.h"

void SxGpuTextureSource::init()
{
    if (! outputTexture)
        createOutputTexture();
}

void SxGpuTextureSource::releaseOutputs()
{
    removeAllTargets();
    deleteOutputTexture();
}

void SxGpuTextureSource::createOutputTexture()
{
    const ScopedGLContext context;
    glActiveTexture (GL_TEXTURE0);
    outputTexture = makeTexture();
}

void SxGpuTextureSource::passTextureToTarget (SxGpuTextureSink* target, int textureIndex)
{
    target->setInputTexture (outputTexture.get(), textureIndex);
}

void SxGpuTextureSource::addTargetAtIndex (SxGpuTextureSink* target, int textureIndex)
{
    if (findTarget (target) != targets.end())
        return;

    passTextureToTarget (target, textureIndex);
    targets.push_back ({ target, textureIndex });
}

void SxGpuTextureSource::addTarget (SxGpuTextureSink* target)
{
    addTargetAtIndex (target, target->freeInputSlot());

    if (auto* stage = dynamic_cast<SxGpuTextureSource*> (target); stage != nullptr && stage->ignoresUpdatesFlag)
        skippedTarget = target;
}

void SxGpuTextureSource::removeTarget (SxGpuTextureSink* target)
{
    const auto found = findTarget (target);

    if (found == targets.end())
        return;

    const std::unique_ptr<SxGpuTextureSink> removed (target);

    if (skippedTarget == target)
        skippedTarget = nullptr;

    target->setInputSize ({}, found->textureIndex);
    target->setInputTexture (0, found->textureIndex);
    targets.erase (found);

    if (auto* stage = dynamic_cast<SxGpuTextureSource*> (target))
        stage->releaseOutputs();
}

void SxGpuTextureSource::setTilePlace (const SxGpuPlace& place)
{
    for (auto& target : targets)
        target.sink->setTilePlace (place);
}

std::vector<SxGpuTextureSource::Target>::iterator SxGpuTextureSource::findTarget (const SxGpuTextureSink* sink)
{
    return std::find_if (targets.begin(), targets.end(), [sink] (auto& target) { return target.sink == sink; });
}
