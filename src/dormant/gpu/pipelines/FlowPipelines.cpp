#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/filters/DirectionalBlurs.h"
#include "dormant/gpu/filters/FlowFilters.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"
#include "dormant/gpu/filters/TensorFilters.h"
#include "dormant/gpu/filters/ToneFilters.h"
#include "dormant/gpu/filters/UnsharpMasks.h"
#include "dormant/effects/support/Bytes.h"
#include "framework/core/RectangleFitting.h"
#include "framework/image/PixelArea.h"
#include "framework/image/ResampleMode.h"

namespace
{
constexpr int tensorFieldSide = 1000;

void fitIntoTensorField (SxImageRgbaBytes& image)
{
    const auto fitted = [] (int side, int otherSide) { return (int64) side * (tensorFieldSide - 1) / otherSide + 1; };

    if (const auto height = fitted (image.height, image.width); height <= tensorFieldSide)
        image.resize (tensorFieldSide, (int) height, ResampleMode::bilinear);
    else
        image.resize ((int) fitted (image.width, image.height), tensorFieldSide, ResampleMode::bilinear);
}
}

void SxImageRgbaBytes::computeTensorsOnGpu (float preBlurSigma, float tensorBlur, bool keepSize)
{
    const ScopedGLContext context;

    if (getNumPixels() == 0 || ! context.isCurrent())
        return;

    if (! keepSize)
        fitIntoTensorField (*this);

    constexpr int preBlurPasses = 2;
    const bool isWide = tensorBlur > 12;
    const float spread = isWide ? tensorBlur / 20 : tensorBlur * 0.125f;
    const int passes = isWide ? loopSteps (tensorBlur / 10 + 1) : 1;
    const int reach = SxGpuGaussianBlur::reach (preBlurSigma, preBlurPasses) + 1 + reachInPixels (3 * spread, passes);

    filterInTiles (*this, usualTileEdge(), reach,
                   [&] (SxGpuTileChain& chain)
                   {
                       if (preBlurSigma > 0)
                           chain.add<SxGpuGaussianBlur>().initWithSigma (preBlurSigma, preBlurPasses, false);

                       chain.add<SxGpuGetTensors>().init();
                       auto& blur = chain.add<SxGpuBlurTensors>();
                       blur.init();
                       blur.setBlurSpread (spread);
                       blur.setPassCount (passes);
                       chain.add<SxGpuGetTensorsAngle>().init();
                   });
}

void SxImageRgbaBytes::anisotropicSmoothOnGpu (const SxImageRgbaBytes& tensors, float length, float docScale,
                                               int passes)
{
    filterInTiles (*this, usualTileEdge(), SxGpuFlowFilter::reach (length, docScale, passes),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuAnisotropicSmooth>();
                       filter.setup (&chain.cutGuide (filter, tensors), length, docScale);
                       filter.setPassCount (passes);
                   });
}

void SxImageRgbaBytes::edgeFlowOnGpu (const SxImageRgbaBytes& tensors, float length, int passes, float docScale)
{
    filterInTiles (*this, usualTileEdge(), SxGpuFlowFilter::reach (length, docScale, passes),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuEdgeFlow>();
                       filter.setup (&chain.cutGuide (filter, tensors), length, passes, docScale);
                   });
}

void SxImageRgbaBytes::edgeAwareEdgeFlowOnGpu (const SxImageRgbaBytes& tensors, const SxImageAlphaByte& mask,
                                               float length, float sigma, float docScale, int passes)
{
    filterInTiles (*this, usualTileEdge(), SxGpuFlowFilter::reach (length, docScale, passes),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuEdgeFlowEdgeAware>();
                       filter.setup (&chain.cutGuide (filter, tensors), &mask, length, sigma, docScale);
                       filter.setPassCount (passes);
                   });
}

void SxImageRgbaBytes::flowSmoothAndSharpenOnGpu (const SxImageRgbaBytes& source, const SxImageRgbaBytes& tensors,
                                                  float length, float blurLength, float blurAngle, float sharpenRadius,
                                                  float sharpenAmount, float labRadius, float labAmount, float docScale)
{
    const int reach = SxGpuFlowFilter::reach (length, docScale, 1) + SxGpuMotionBlur::reach (blurLength)
                      + SxGpuUnsharpMaskGroup::reach (sharpenRadius) + SxGpuUnsharpMaskGroup::reach (labRadius);

    filterInTiles (source, *this, usualTileEdge(), reach,
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& smooth = chain.add<SxGpuAnisotropicSmooth>();
                       smooth.setup (&chain.cutGuide (smooth, tensors), length, docScale);

                       auto& blur = chain.add<SxGpuMotionBlur>();
                       blur.init (blurLength, 0);
                       blur.setAngle (blurAngle);

                       auto& sharpen = chain.add<SxGpuUnsharpMaskFilter>();
                       sharpen.programKeyPrefix = "unSharpMaskFilter1";
                       sharpen.init (sharpenRadius, sharpenAmount);

                       chain.add<SxGpuRGBToLabColorConversion>().init();
                       auto& sharpenLightness = chain.add<SxGpuUnsharpMaskChannelFilter>();
                       sharpenLightness.programKeyPrefix = "unSharpMaskFilter2";
                       sharpenLightness.init (labRadius, labAmount, 0, 0);
                       chain.add<SxGpuLabToRGBColorConversion>().init();
                   });
}

void SxImageRgbaBytes::tensorFlowOnGpu (const SxImageRgbaBytes& tensors, float length, float sigma, float scale,
                                        float seed, int passes)
{
    const auto text = withLoopLength (fragmentShader (sxGpuTensorFlowText), String (loopSteps (length)));

    filterInTiles (*this, usualTileEdge(), SxGpuFlowFilter::reach (length, scale, passes),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuRepeatWindowStage>();
                       filter.initWithShadersAndPassCount (sxGpuDefaultVertexText, text, passes);
                       filter.setGuideImage ("tensors", 3, chain.cutGuide (filter, tensors));
                       filter.setFloatUniform (seed + 1, "seed");
                       filter.setFloatUniform (sigma, "SIGMA");
                       filter.setFloatUniform (scale, "Scale");
                   });
}

void SxImageAlphaByte::flowLineDrawing (float smoothing, float thresholdRadius, float tensorBlur)
{
    const ScopedGLContext context;

    if (getNumPixels() == 0 || ! context.isCurrent())
        return;

    SxRect fitted (0, 0, (float) width, (float) height);
    aspectFitRectangle (fitted, wholeRect (tensorFieldSide, tensorFieldSide));
    SxImageAlphaByte small ((int) (fitted.right - fitted.left + 1), (int) (fitted.bottom - fitted.top + 1));
    small.drawFrom (*this, wholeRect (width, height), wholeRect (small.width, small.height), ResampleMode::bilinear);
    const auto tensors = greysOf (small);
    tensors->computeTensorsOnGpu (0, tensorBlur, false);

    const float scale = sizeScale (*this);
    filterAsGreys (*this, [&] (SxImageRgbaBytes& greys)
                   { greys.anisotropicSmoothOnGpu (*tensors, 7.5f, scale, toInt (5 * smoothing + 1)); });

    constexpr float darkerBy = 10.2f;
    SxImageAlphaByte surround (width, height);
    fractionalBoxBlurInto (*this, surround, scale * thresholdRadius);

    for (size_t i = 0; i < getNumPixels(); ++i)
        pixels[i] = surround.pixels[i] - darkerBy > pixels[i] ? 255 : 0;

    filterAsGreys (*this,
                   [&] (SxImageRgbaBytes& greys) { greys.anisotropicSmoothOnGpu (*tensors, 3.5f, scale / 2, 1); });
}
