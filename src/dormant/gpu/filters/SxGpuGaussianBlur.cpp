#include "dormant/gpu/filters/SxGpuGaussianBlur.h"

#include "dormant/gpu/filters/BoxBlurs.h"
#include "dormant/gpu/tiles/Tiles.h"

namespace
{
// In halves of a sigma.
constexpr float largestForThreeTaps = 1.5f, largestForCallersPasses = 87.5f;

/** Beyond one box's reach: a box of radius 8 with spread taps, and a second box that fills its gaps. */
struct WideBlur
{
    float spread;
    int spreadPasses, fillPasses;
    bool fillsWithRadius12;
};

WideBlur wideBlurFor (float halfSigma, int passes)
{
    return halfSigma <= largestForCallersPasses ? WideBlur { halfSigma / 10, passes, passes, false }
                                                : WideBlur { 0.7f * (halfSigma / 10), 4, 3, true };
}
}

void SxGpuGaussianBlur::initWithSigma (float sigma, int passes, bool alphaAware)
{
    isAlphaAware = alphaAware;
    setSigma (sigma, passes);
}

void SxGpuGaussianBlur::setSigma (float sigma, int passes)
{
    const ScopedGLContext context;
    const auto links = exitStage != nullptr ? exitStage->getTargets() : std::vector<Target>();
    auto* const skipped = exitStage != nullptr ? exitStage->skippedTarget : nullptr;

    destroyFilters();
    addBlurs (0.5f * sigma, passes);
    setInputTexture (inputTexture, 0);
    setSkippedTarget (skipped);

    for (auto& link : links)
        addTargetAtIndex (link.sink, link.textureIndex);
}

void SxGpuGaussianBlur::setInputTexture (GLuint texture, int textureIndex)
{
    inputTexture = texture;
    SxGpuStageGroup::setInputTexture (texture, textureIndex);
}

void SxGpuGaussianBlur::append (SxGpuTextureSource& blur)
{
    if (exitStage == nullptr)
        entryStages = { &blur };
    else
        exitStage->addTarget (&blur);

    exitStage = &blur;
}

template <class Blur>
Blur& SxGpuGaussianBlur::appendFixedBlur (int passes)
{
    auto& blur = addFilter (std::make_unique<Blur>());
    blur.useProgramCache = true;
    blur.init (isAlphaAware);
    blur.setPassCount (passes);
    append (blur);
    return blur;
}

void SxGpuGaussianBlur::addBlurs (float halfSigma, int passes)
{
    if (halfSigma <= largestForThreeTaps)
        return appendFixedBlur<SxGpuFractionalBoxBlurFilter> (passes).setBlurSize (halfSigma);

    if (halfSigma <= SxGpuBoxBlur::largestRadius)
    {
        auto& box = addFilter (std::make_unique<SxGpuBoxBlur>());
        box.useProgramCache = programKeyPrefix.isNotEmpty();
        box.checkCachedProgramSource = true;
        box.programKey = programKeyPrefix + "SxGpuBoxBlur";
        box.init (halfSigma, 1, passes, isAlphaAware);
        return append (box);
    }

    const auto wide = wideBlurFor (halfSigma, passes);
    appendFixedBlur<SxGpuBox8BlurFilter> (wide.spreadPasses).setBlurSpread (wide.spread);

    if (wide.fillsWithRadius12)
        appendFixedBlur<SxGpuBox12BlurFilter> (wide.fillPasses);
    else
        appendFixedBlur<SxGpuBox8BlurFilter> (wide.fillPasses);
}

int SxGpuGaussianBlur::reach (float sigma, int passes)
{
    const float halfSigma = 0.5f * sigma;

    if (halfSigma <= largestForThreeTaps)
        return reachInPixels (halfSigma, passes);

    if (halfSigma <= SxGpuBoxBlur::largestRadius)
        return SxGpuBoxBlur::reach (halfSigma, 1, passes);

    const auto wide = wideBlurFor (halfSigma, passes);
    return SxGpuBoxBlur::reach (8, wide.spread, wide.spreadPasses)
           + SxGpuBoxBlur::reach (wide.fillsWithRadius12 ? 12 : 8, 1, wide.fillPasses);
}
