#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/filters/BilateralFilters.h"
#include "dormant/gpu/filters/BoxBlurs.h"
#include "dormant/gpu/filters/DirectionalBlurs.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"
#include "dormant/gpu/filters/SxGpuResize.h"
#include "dormant/gpu/filters/ToneFilters.h"
#include "dormant/gpu/filters/UnsharpMasks.h"
#include "dormant/effects/support/Bytes.h"

namespace
{
constexpr int slowFilterTileEdge = 1000, oneProcessorTileEdge = 768;

template <class Filter>
void bilateralOverSquares (SxImageRgbaBytes& image, float radius, float rangeSigma, float blurMultiply, int passes)
{
    filterInTiles (image, slowFilterTileEdge, reachInPixels (Filter::outermostTap * blurMultiply, passes),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<Filter>();
                       filter.init();
                       filter.setRadius (radius);
                       filter.setRangeSigma (rangeSigma);
                       filter.setBlurMultiply (blurMultiply);
                       filter.setPassCount (passes);
                   });
}
}

void SxImageRgbaBytes::bilateralOnGpu (float radius, float rangeSigma, float scale)
{
    const float taps = radius * jmin (scale, 1.0f), spread = jmax (scale, 1.0f);

    filterInTiles (*this, tileEdgeByProcessors (slowFilterTileEdge, oneProcessorTileEdge),
                   reachInPixels (taps * spread),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuBilateralFilter>();
                       filter.init();
                       filter.setRadius (taps);
                       filter.setRangeSigma (rangeSigma);
                       filter.setBlurMultiply (spread);
                   });
}

void SxImageRgbaBytes::singlePassBilateralOnGpu (float radius, float rangeSigma, float blurMultiply, int passes)
{
    bilateralOverSquares<SxGpuSinglePassBilateralFilter> (*this, radius, rangeSigma, blurMultiply, passes);
}

void SxImageRgbaBytes::bilateralEdgeOnGpu (float radius, float rangeSigma, float blurMultiply, int passes)
{
    bilateralOverSquares<SxGpuBilateralEdgeFilter> (*this, radius, rangeSigma, blurMultiply, passes);
}

void SxImageRgbaBytes::gaussianBlurOnGpu (float sigma, bool alphaAware)
{
    constexpr int passes = 2;

    filterInTiles (
        *this, tileEdgeByProcessors (standardTileEdge, oneProcessorTileEdge), SxGpuGaussianBlur::reach (sigma, passes),
        [&] (SxGpuTileChain& chain) { chain.add<SxGpuGaussianBlur>().initWithSigma (sigma, passes, alphaAware); });
}

void SxImageAlphaByte::gaussianBlurOnGpu (float sigma, bool alphaAware)
{
    filterAsGreys (*this, [&] (SxImageRgbaBytes& greys) { greys.gaussianBlurOnGpu (sigma, alphaAware); });
}

void SxImageRgbaBytes::boxBlurOnGpu (float radius, float spread, int passes)
{
    const float boxRadius = radius < 1 ? radius * spread : radius;

    filterInTiles (*this, tileEdgeByProcessors (4096, oneProcessorTileEdge),
                   SxGpuBoxBlur::reach (boxRadius, spread, passes),
                   [&] (SxGpuTileChain& chain) { chain.add<SxGpuBoxBlur>().init (boxRadius, spread, passes, false); });
}

void SxImageRgbaBytes::motionBlurOnGpu (float length, float angleRadians, int mode)
{
    filterInTiles (*this, tileEdgeByProcessors (usualTileEdge(), slowFilterTileEdge), SxGpuMotionBlur::reach (length),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& blur = chain.add<SxGpuMotionBlur>();
                       blur.init (length, mode);
                       blur.setAngle (angleRadians);
                   });
}

void SxImageRgbaBytes::resizeOnGpu (const SxPoint& targetSize, int mode)
{
    if (! (targetSize.x >= 1 && targetSize.y >= 1) || getNumPixels() == 0)
        return;

    // Neither a tile of the result nor the source under it is to pass the standard edge.
    SxImageRgbaBytes result (toInt (targetSize.x), toInt (targetSize.y));
    const double scale = jmin (1.0, result.width / (double) width, result.height / (double) height);

    const auto stretch = [&] (SxGpuTileChain& chain)
    {
        auto& filter = chain.add<SxGpuResize>();
        auto& source = chain.cutGuide (filter, *this);
        filter.init();
        filter.setSource (source.pixels, source.width, source.height, mode);
    };

    if (filterInTiles (result, (int) (standardTileEdge * scale), 0, stretch))
        takePixelsOf (result);
}

void SxImageRgbaBytes::unsharpMaskOnGpu (float radius, float intensity)
{
    filterInTiles (*this, usualTileEdge(), SxGpuUnsharpMaskFilter::reach (radius),
                   [&] (SxGpuTileChain& chain) { chain.add<SxGpuUnsharpMaskFilter>().init (radius, intensity); });
}

void SxImageRgbaBytes::unsharpMaskLabOnGpu (float radius, float lightnessIntensity, float aIntensity, float bIntensity)
{
    filterInTiles (*this, usualTileEdge(), SxGpuUnsharpMaskChannelFilter::reach (radius),
                   [&] (SxGpuTileChain& chain)
                   {
                       chain.add<SxGpuRGBToLabColorConversion>().init();
                       chain.add<SxGpuUnsharpMaskChannelFilter>().init (radius, lightnessIntensity, aIntensity,
                                                                        bIntensity);
                       chain.add<SxGpuLabToRGBColorConversion>().init();
                   });
}

void SxImageRgbaBytes::localContrastOnGpu (float blurBase, float intensity)
{
    constexpr int shrink = 8;
    SxImageRgbaBytes blurred (*this);
    blurred.resizeOnGpu (gpuSize (jmax (1, width / shrink), jmax (1, height / shrink)), 1);
    blurred.gaussianBlurOnGpu (blurBase / shrink * 2.5f, false);

    filterInTiles (*this, tileEdgeByProcessors (usualTileEdge(), slowFilterTileEdge), 0,
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuContrast>();
                       auto& source = chain.cutGuide (filter, blurred);
                       filter.init();
                       filter.setSourceImage (source.pixels, source.width, source.height);
                       filter.setIntensity (intensity);
                   });
}
