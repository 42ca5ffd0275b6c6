#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/filters/StreamlineFilters.h"
#include "dormant/effects/cimg/TensorField.h"

namespace
{
struct Walk
{
    float amplitude, stepLength, gaussPrec;
    const SxImageRgbaFloat& tensors;
    const SxImageAlphaByte* mask;

    int getReach() const { return SxGpuStreamlineFilter::reach (amplitude, gaussPrec); }

    const SxImageRgbaFloat& cutTensors (SxGpuTileChain& chain, SxGpuStage& filter) const
    {
        const auto tile = chain.tile.inGuide (tensors.width, tensors.height);
        auto& part = chain.keep (makeRef<SxImageRgbaFloat> (tile.width, tile.height));
        part.copyRegionFrom (tensors, tile.outer, {});
        filter.setGuidePlace (tile.place);
        return part;
    }

    /** With the mask, when there is one, in place of the alpha. */
    SxRef<SxImageRgbaBytes> cutColours (const SxGpuTile& tile, const SxImageRgbaBytes& source) const
    {
        auto colours = SxImageRgbaBytes::createCopy (tile.cut (source).get());

        if (mask != nullptr)
            colours->insertChannel (*tile.cut (*mask), 0);

        return colours;
    }

    void addAllDirections (SxGpuTileChain& chain, const SxImageRgbaBytes& source, float angleStep) const
    {
        auto& filter = chain.add<SxGpuAnisotropic>();
        auto& colours = chain.keep (cutColours (chain.tile, source));
        filter.setup (&cutTensors (chain, filter), amplitude, stepLength, angleStep, gaussPrec);
        filter.setSourceImage (colours.pixels, colours.width, colours.height);
        chain.replaceInput (makeRef<SxImageRgbaBytes> (colours.width, colours.height));
    }
};

SxRef<SxImageRgbaFloat> asFloatImage (const TensorField& field)
{
    auto image = makeRef<SxImageRgbaFloat> (field.getWidth(), field.getHeight());

    for (size_t i = 0; i < image->getNumPixels(); ++i)
        image->pixels[i] = { 0, field.a.pixels[i], field.b.pixels[i], field.c.pixels[i] };

    return image;
}

SxRef<SxImageRgbaFloat> tensorsFor (const SxImageRgbaBytes& image, const TensorField* given)
{
    return given != nullptr ? asFloatImage (*given) : asFloatImage (makeDiffusionTensors (SxImageAlphaByte (image)));
}

int streamlineTileEdge() { return tileEdgeByProcessors (standardTileEdge, 1000); }
}

void SxImageRgbaBytes::anisotropicBlurOnGpu (float amplitude, float stepLength, float angleStep, float gaussPrec,
                                             const TensorField* tensors, const SxImageAlphaByte* mask)
{
    if (amplitude == 0 || getNumPixels() == 0)
        return;

    const auto field = tensorsFor (*this, tensors);
    const Walk walk { amplitude, stepLength, gaussPrec, *field, mask };
    const SxImageRgbaBytes source (*this);

    filterInTiles (source, *this, streamlineTileEdge(), walk.getReach(),
                   [&] (SxGpuTileChain& chain) { walk.addAllDirections (chain, source, angleStep); });
}

void SxImageRgbaBytes::anisotropicBlurSinglePassOnGpu (float amplitude, float stepLength, float gaussPrec,
                                                       float startAngle, const TensorField* tensors,
                                                       const SxImageAlphaByte* mask)
{
    if (getNumPixels() == 0)
        return;

    const auto field = tensorsFor (*this, tensors);
    const Walk walk { amplitude, stepLength, gaussPrec, *field, mask };
    const SxImageRgbaBytes source (*this);

    filterInTiles (source, *this, streamlineTileEdge(), walk.getReach(),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuAnisotropicSinglePass>();
                       filter.setup (&walk.cutTensors (chain, filter), amplitude, stepLength, gaussPrec, startAngle);
                       chain.replaceInput (walk.cutColours (chain.tile, source));
                   });
}

void SxImageRgbaBytes::anisotropicBlurTileOnGpu (float amplitude, float stepLength, float angleStep, float gaussPrec,
                                                 const SxImageRgbaFloat& tensors, const SxImageAlphaByte& mask,
                                                 int column, int row, int tileEdge)
{
    const ScopedGLContext context;
    const Walk walk { amplitude, stepLength, gaussPrec, tensors, &mask };

    if (! context.isCurrent() || tileEdge < 1 || ! isPositiveAndBelow ((int64) column * tileEdge, (int64) width)
        || ! isPositiveAndBelow ((int64) row * tileEdge, (int64) height))
        return;

    SxGpuTileChain chain (tileAt (gpuSize (width, height), tileEdge, column, row, walk.getReach()));
    walk.addAllDirections (chain, *this, angleStep);
    chain.run (*this, *this);
}
