#include "dormant/shading/paper/PaintLooks.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/textures/GreyTextures.h"
#include "framework/image/Compositing.h"
#include "framework/image/ResampleMode.h"

#include <mutex>

namespace
{
using Mask = SxRef<SxImageAlphaByte>;

/** Two of a family's textures, each fitted to the picture, inverted and mixed; null when one is missing. */
template <class Fit>
Mask mixTexturePair (int seed, const String& packGroup, const String& namePrefix, Fit&& fitted)
{
    setNoiseSeed (seed);
    const auto drawNumber = [] { return (int) (noiseRandomFloat() * 4 + 1); };
    int numbers[] = { drawNumber(), drawNumber() };

    if (numbers[0] == numbers[1])
        numbers[1] = drawNumber();

    const float amount = noiseRandomFloat();
    std::vector<Mask> pair;

    for (int number : numbers)
    {
        const auto texture = loadGreyTexture (packGroup, namePrefix + String (number));

        if (texture == nullptr)
            return nullptr;

        pair.emplace_back (fitted (texture))->invert();
    }

    pair[0]->mixWith (*pair[1], amount);
    return pair[0];
}

auto zoomedOnto (const SxImageRgbaBytes& image, float zoom)
{
    return [&image, share = toUnit (zoom)] (const Mask& texture)
    {
        const auto lastOf = [share] (int size) { return jmax (0.0f, (float) size * share - 1); };
        auto fitted = makeRef<SxImageAlphaByte> (image.width, image.height);
        fitted->drawFrom (*texture, { 0, 0, lastOf (texture->width), lastOf (texture->height) },
                          wholeRect (image.width, image.height), ResampleMode::automatic);
        return fitted;
    };
}

void lightFromTopLeft (SxImageRgbaBytes& image, const SxImageAlphaByte& bump, float depth, float highlight)
{
    image.applyBumpLight (bump, nullptr, 1, -45, 55, depth, 0, highlight);
}

void stretchOver (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source)
{
    dest.resampleFrom (source, wholeRect (source.width, source.height), wholeRect (dest.width, dest.height),
                       ResampleMode::bilinear);
}

Mask drawPaperGrain (int width, int height, int seed, float scale)
{
    SxImageAlphaByte pits (width, height);
    pits.fillValueNoise (6, scale, seed);
    pits.adjustBrightnessContrast (pits, -0.06f, 1);

    auto grain = makeRef<SxImageAlphaByte> (width, height);
    grain->generateGrain (60, scale, seed);
    grain->adjustBrightnessContrast (*grain, -0.06f, 0.45f);
    pixelsOf (*grain, pits).forEach ([] (uint8& value, uint8 pit) { value = toByte (value - pit); });
    grain->adjustBrightnessContrast (*grain, 0.04f, 0);
    return grain;
}

constexpr float paintGloss = 0.35f;
}

void applyReliefTextures (SxImageRgbaBytes& image, int seed, float depth, const String& packGroup,
                          const String& namePrefix, float zoom)
{
    if (const auto relief = mixTexturePair (seed, packGroup, namePrefix, zoomedOnto (image, zoom)))
        lightFromTopLeft (image, *relief, depth * 45 + 10, 0);
}

void applyGouacheLook (SxImageRgbaBytes& image, int seed, float depth, float depthFactor, const String& packGroup,
                       bool lightMarks, float zoom)
{
    const auto marks = mixTexturePair (seed, packGroup, "Gouche", zoomedOnto (image, zoom));

    if (marks == nullptr)
        return;

    SxImageAlphaByte paint (image);
    paint.invert();
    paint.sharpenFractionalRadius (paint, 2.2f, sizeScale (image) * 0.8f);
    paint.mixWith (*marks, lightMarks ? 0.35f : 0.65f);
    lightFromTopLeft (image, paint, (depth * 45 + 15) * depthFactor, paintGloss);
}

void applyRealismLook (SxImageRgbaBytes& image, int seed, float depth, float depthFactor, const String& packGroup)
{
    const auto resized = [&] (const Mask& texture)
    {
        texture->resizeInPlace (image.width, image.height, ResampleMode::bilinear);
        return texture;
    };

    if (const auto paper = mixTexturePair (seed, packGroup, "Realism-", resized))
        lightFromTopLeft (image, *paper, depth * 50 * depthFactor, paintGloss);
}

SxRef<SxImageAlphaByte> applyWatercolorWash (SxImageRgbaBytes& image, const SxImageAlphaByte& kernel,
                                             float edgeSoftness, float wetness, float edgeWidth, float scatter,
                                             bool limitSize)
{
    if (image.getNumPixels() == 0)
        return makeRef<SxImageAlphaByte> (image.width, image.height);

    const int64 side = limitSize ? 1500 : image.width;
    const auto workingWidth =
        (image.height * side / image.width <= side ? side : image.width * side / image.height) + 1;
    SxImageRgbaBytes scaled ((int) workingWidth, (int) jmax<int64> (1, image.height * workingWidth / image.width));
    stretchOver (scaled, image);

    SxImageRgbaBytes wash (scaled.width, scaled.height);
    wash.fill (greyPixel (255, 127));
    compositeOver (wash, scaled);

    const float scale = (float) jmax (wash.width, wash.height) / (float) side, looseness = 1 - edgeWidth;
    wash.applyWeightedMask (kernel, (looseness * 10 + 9) * scale);

    SxImageAlphaByte grey (wash);
    auto edges = SxImageAlphaByte::createCopy (&grey);
    grey.buildEdgeMask (*edges, wetness * 0.45f + 0.1f, (1 - edgeSoftness) * 0.9f + 0.1f, 0, true, scale);
    edges->resizeInPlace (image.width, image.height, ResampleMode::bilinear);
    edges->scatterPixels (looseness * scatter, 0);

    stretchOver (image, wash);
    return edges;
}

void makePaperGrain (SxImageAlphaByte& mask, int seed, float scale)
{
    static std::mutex lock;
    static Mask kept;
    std::unique_lock locked (lock);
    auto grain = kept;
    locked.unlock();

    if (grain == nullptr || grain->width != mask.width || grain->height != mask.height)
    {
        grain = drawPaperGrain (mask.width, mask.height, seed, scale);
        locked.lock();
        kept = grain;
    }

    mask.copyFrom (*grain);
}

void applyGrainTexture (SxImageAlphaByte& mask, int offsetCount, float scale)
{
    if (const auto grain = loadGreyTexture ("General_Pellora_Studio_Content", "GrainF_t"))
        mask.tileTexture (*grain, 4500 / (float) grain->width * 0.15f * scale,
                          { (float) offsetCount * (float) grain->width, (float) offsetCount * (float) grain->height });
}
