#include "dormant/gpu/watercolor/Watercolor.h"

#include "dormant/gpu/chain/SxGpuPixelSource.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"
#include "dormant/gpu/filters/SxGpuRoughen.h"
#include "dormant/gpu/gl/ProgramCache.h"
#include "dormant/gpu/pipelines/Pipelines.h"
#include "dormant/gpu/watercolor/PaintAccumulator.h"
#include "dormant/effects/support/Bytes.h"
#include "dormant/shading/superpixels/LabelTools.h"

namespace
{
/** Coarse, fine, and a second coarse one. They are kept for as long as the size stays, whatever the scale. */
const std::array<SxRef<SxImageAlphaByte>, 3>& getNoiseMasks (int width, int height, float scale)
{
    static std::array<SxRef<SxImageAlphaByte>, 3> masks;

    const auto make = [&] (float size, int seed, float contrast)
    {
        auto mask = makeRef<SxImageAlphaByte> (width, height);
        mask->generateRoughenImage (size, scale, seed);
        mask->adjustBrightnessContrast (*mask, 0, contrast);
        return mask;
    };

    if (! masks[0] || masks[0]->width != width || masks[0]->height != height)
        masks = { make (30, 0, 0.25f), make (1.75f, 0, 0.2f), make (30, 5, 0.25f) };

    return masks;
}

/** From a tile of indices to the pixels of one colour, as they are and with two rough outlines. */
struct RegionMarker
{
    RegionMarker (float blurSigma, float fraySigma, float seed)
    {
        infuse.useProgramCache = true;
        infuse.programKey = "sxGpuWatercolorInfuseText";
        infuse.initWithFragmentShader (fragmentShader (sxGpuWatercolorInfuseText));
        blur.programKeyPrefix = "GaussianBlurFilter2";
        blur.initWithSigma (blurSigma, 1, false);
        roughen.setup (sxGpuWatercolorRoughenEdgeText, seed);
        secondBlur.programKeyPrefix = "GaussianBlurFilter4";
        secondBlur.initWithSigma (fraySigma, 1, false);
        fray.setup (sxGpuWatercolorRoughenEdge2Text, seed);

        indices.init();
        indices.addTarget (&infuse);
        infuse.addTarget (&blur);
        blur.addTarget (&roughen);
        roughen.addTarget (&secondBlur);
        secondBlur.addTarget (&fray);
    }

    void load (const SxGpuTile& tile, const SxImageRgbaBytes& indexTile, const SxImageRgbaBytes& noiseTile)
    {
        indices.uploadBytes (indexTile.pixels, gpuSize (tile.width, tile.height));
        indices.setTilePlace (tile.place);
        noise = makeTexture (noiseTile);

        for (auto* filter : { &roughen, &fray })
            filter->getUniforms().setTexture (SxGpuRoughen::noiseSampler, SxGpuRoughen::noiseUnit, noise.get());
    }

    void mark (float colorID)
    {
        infuse.setFloatUniform (colorID, "colorID");
        indices.pushFrame();
    }

    SxGpuPixelSource indices;
    SxGpuWindowStage infuse;
    SxGpuGaussianBlur blur, secondBlur;
    SxGpuRoughen roughen, fray;
    GlTexture noise;
};

void accumulateColour (PaintAccumulator& regions, RegionMarker& marker, float colorID, float darkness, float band)
{
    const auto draw = [&] (const char* key, const char* shader, const SxGpuStage& marks)
    {
        SxGpuUniforms uniforms;
        uniforms.setFloat ("perceivedColor", 1 - darkness);
        uniforms.setFloat ("colorID", colorID);
        uniforms.setTexture ("u_source", 0, marks.outputTexture.get());
        uniforms.setTexture ("accumulateTexture", 4, regions.getTexture());
        regions.draw (
            *ProgramCache::getInstance().acquireForQuads (key, sxGpuDefaultVertexText, fragmentShader (shader)),
            uniforms);
    };

    marker.mark (colorID);

    if (darkness <= 0.575f - 0.575f * band || darkness > 0.43f * band + 0.57f)
        draw ("WatercolorAccumulate", sxGpuWatercolorAccumulateText, marker.infuse);
    else
        draw ("WatercolorAccumulateBlue", sxGpuWatercolorAccumulateBlueText, marker.infuse);

    draw ("WatercolorAccumulateEdge", sxGpuWatercolorAccumulateEdgeText, marker.fray);
}

SxRef<SxImageAlphaByte> channelOf (const SxImageRgbaBytes& image, int channel)
{
    auto mask = makeRef<SxImageAlphaByte> (image.width, image.height);
    image.extractChannel (*mask, channel);
    return mask;
}
}

float perceivedDarkness (SxRgbaPixel colour) { return 1 - perceivedBrightness (colour); }

std::vector<SxGpuTile> watercolorTiles (int width, int height, int reach)
{
    constexpr int leastMargin = 150;
    const auto edge = (int) jmin (3000.0f, (float) (getMaxTextureSize() - 2 * leastMargin) * 0.95f);
    return tilesOf (width, height, edge, jmax (leastMargin, reach));
}

WatercolorRegions watercolorRegionsOnGpu (const SxImageRgbaBytes& indexImage, const std::vector<SxRgbaPixel>& palette,
                                          float blurSigma, float band, float seed, bool soft, float scaleFactor)
{
    const ScopedGLContext context;

    if (! context.isCurrent())
        return {};

    const float scale = sizeScale (indexImage) * scaleFactor, fraySigma = (soft ? 1.75f : 2.75f) * scale;
    const int reach = SxGpuGaussianBlur::reach (blurSigma, 1) + SxGpuGaussianBlur::reach (fraySigma, 1);
    const auto& noise = getNoiseMasks (indexImage.width, indexImage.height, scale);
    RegionMarker marker (blurSigma, fraySigma, seed);
    SxImageRgbaBytes result (indexImage.width, indexImage.height);

    for (auto& tile : watercolorTiles (result.width, result.height, reach))
    {
        PaintAccumulator regions (tile, { 0, 1, 0, 0 });
        marker.load (tile, *tile.cut (indexImage),
                     *tile.cutAsChannels ({ noise[0].get(), noise[1].get(), noise[2].get() }));

        for (size_t i = 0; i < palette.size(); ++i)
            accumulateColour (regions, marker, (float) (i + 1) / 255, perceivedDarkness (palette[i]), band);

        if (! regions.pasteInto (result))
            return {};
    }

    return { channelOf (result, 1), channelOf (result, 2), channelOf (result, 3) };
}
