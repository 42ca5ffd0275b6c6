#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/filters/Composites.h"
#include "dormant/gpu/filters/ToneFilters.h"
#include "dormant/effects/support/Bytes.h"

namespace
{
int largeTileEdge() { return tileEdgeByProcessors (4000, standardTileEdge); }

template <class Conversion>
bool convert (SxImageRgbaBytes& image)
{
    return filterInTiles (image, largeTileEdge(), 0, [] (SxGpuTileChain& chain) { chain.add<Conversion>().init(); });
}

/** The filter has been added to the chain, and is made ready by prepare (filter, chain). */
template <class Filter, class Prepare>
void composite (SxImageRgbaBytes& image, const SxImageRgbaBytes& other, float strength, int edge, Prepare prepare)
{
    if (other.getNumPixels() == 0)
        return;

    // A picture that is its own source is not to be read after tiles have been written.
    const auto copy = &other == &image ? SxImageRgbaBytes::createCopy (&other) : nullptr;

    filterInTiles (image, edge, 0,
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<Filter>();
                       prepare (filter, chain);
                       filter.setSourceImage (&chain.cutGuide (filter, copy ? *copy : other));
                       filter.setStrength (strength);
                   });
}

template <class Filter>
void composite (SxImageRgbaBytes& image, const SxImageRgbaBytes& other, float strength, int edge)
{
    composite<Filter> (image, other, strength, edge, [] (Filter& filter, SxGpuTileChain&) { filter.init(); });
}

enum ToneKind
{
    darkTones,
    middleTones,
    brightTones
};

/** From 0 to 1, for the byte of a lightness. */
float toneShare (float level, float range, int kind)
{
    if (kind == darkTones)
    {
        const float end = (0.35f * range + 0.1f) * 255;
        return level < end ? 1 - squared (level / end) : 0;
    }

    if (kind == middleTones)
    {
        const float halfWidth = std::ceil ((0.5f * range + 0.1f) * 255), distance = std::abs (level - 128);
        return distance > halfWidth ? 0 : squared (1 - distance / halfWidth);
    }

    const float start = (1 - (0.25f * range + 0.1f)) * 255;
    return level < start ? 0 : 1 - squared (1 - (level - start) / (255 - start));
}
}

void SxImageRgbaBytes::saturateContrastGammaOnGpu (float saturation, float contrast, float gamma,
                                                   const SxRgbaFloatPixel& weights)
{
    filterInTiles (*this, standardTileEdge, 0,
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuSaturateContrastGamma>();
                       filter.init();
                       filter.setConversionWeights (weights);
                       filter.setSaturation (saturation);
                       filter.setContrast (contrast);
                       filter.setGamma (gamma);
                   });
}

void SxImageRgbaBytes::applyLookupTableOnGpu (const SxImageRgbaBytes& lookup, float strength)
{
    SxGpuWindowStage filter;
    filter.initWithFragmentShader (fragmentShader (sxGpuLookupText));
    filter.setStrength (strength);
    filter.setSideImage ("u_source2", 3, lookup);
    runGpuFilterTiled (this, &filter, &filter, 0, standardTileEdge);
}

void SxImageRgbaBytes::convertToLabOnGpu() { convert<SxGpuRGBToLabColorConversion> (*this); }

void SxImageRgbaBytes::convertFromLabOnGpu() { convert<SxGpuLabToRGBColorConversion> (*this); }

void SxImageRgbaBytes::toneRangeMaskOnGpu (SxImageAlphaByte& mask, float range, int kind) const
{
    SxImageRgbaBytes lab (*this);

    if (kind < darkTones || kind > brightTones || ! convert<SxGpuRGBToLabColorConversion> (lab))
        return;

    const auto table = makeByteTable ([&] (int level) { return toneShare ((float) level, range, kind) * 255; });

    for (int y = 0; y < jmin (height, mask.height); ++y)
        for (int x = 0; x < jmin (width, mask.width); ++x)
            mask.getRowPointer (y)[x] = table[lab.getRowPointer (y)[x].red];
}

void SxImageRgbaBytes::maskBlendOnGpu (const SxImageRgbaBytes& other, const SxImageAlphaByte& mask, float strength)
{
    composite<SxGpuMaskBlend> (*this, other, strength, standardTileEdge,
                               [&] (SxGpuMaskBlend& filter, SxGpuTileChain&)
                               {
                                   filter.init();
                                   filter.setMask (&mask);
                               });
}

void SxImageRgbaBytes::overlayOnGpu (const SxImageRgbaBytes* other, float strength)
{
    if (other != nullptr)
        composite<SxGpuOverlay> (*this, *other, strength, standardTileEdge);
}

void SxImageRgbaBytes::overlayMultiplyOnGpu (const SxImageRgbaBytes& other, float strength)
{
    composite<SxGpuOverlayMultiply> (*this, other, strength, getMaxTextureSize());
}

void SxImageRgbaBytes::lightenOnGpu (const SxImageRgbaBytes& other, float strength)
{
    composite<SxGpuLightenMode> (*this, other, strength, usualTileEdge());
}

void SxImageRgbaBytes::vividLightColorBurnOnGpu (const SxImageRgbaBytes& other, float strength)
{
    composite<SxGpuVividLightColorBurn> (*this, other, strength, largeTileEdge());
}

void SxImageRgbaBytes::ravelleCompositeOnGpu (const SxImageRgbaBytes& source, int mode, float strength)
{
    if (mode == 0)
        composite<SxGpuRavelleComposite> (*this, source, strength, getMaxTextureSize(),
                                          [mode] (SxGpuRavelleComposite& filter, SxGpuTileChain&)
                                          { filter.initWithMode (mode); });
}
