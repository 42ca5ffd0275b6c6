#include "dormant/gpu/AllPipelines.h"

#include "dormant/gpu/watercolor/Watercolor.h"
#include "dormant/shading/relief/SxShading.h"
#include "framework/image/SxImageRgbaFloat.h"

namespace
{
using Rgba = SxImageRgbaBytes;

/** Smaller than the picture, and not in proportion to it. */
Picture reduced (const Rgba& picture)
{
    auto small = Rgba::createCopy (&picture);
    small->resize (picture.width * 3 / 7, picture.height * 2 / 3, 1);
    return small;
}

Picture tensorsOf (const Rgba& picture)
{
    auto tensors = reduced (picture);
    tensors->computeTensorsOnGpu (2, 10, true);
    return tensors;
}

Picture other (const Rgba& picture) { return reduced (picture)->rotated180(); }

Mask greens (const Rgba& picture)
{
    return makeMask (picture.width, picture.height, [&] (int x, int y) { return picture.getPixel (x, y).green; });
}

Mask noise (const Rgba& picture, float size)
{
    auto mask = makeRef<SxImageAlphaByte> (picture.width, picture.height);
    mask->generateRoughenImage (size, 1, 3);
    return mask;
}

/** Terraces that rise to the right, so that tiles have ranges of their own. */
SxFloatPlane terraces (const Rgba& picture, float lift = 0)
{
    SxFloatPlane plane (picture.width, picture.height);

    for (int y = 0; y < plane.height; ++y)
        for (int x = 0; x < plane.width; ++x)
            plane.getRowPointer (y)[x] =
                (picture.getPixel (x, y).green > 128 ? lift + 1.0f : 0.0f) + (float) (3 * x / plane.width);

    return plane;
}

float per1024 (const Rgba& picture, float pixels)
{
    return pixels * 1024 / (float) jmax (picture.width, picture.height);
}

Pipeline onMask (std::string name, std::function<void (SxImageAlphaByte&, const Rgba&)> work)
{
    return { "mask_" + name, [work] (Rgba& p)
             {
                 const auto mask = greens (p);
                 work (*mask, p);
                 p.insertChannel (*mask, 2);
             } };
}

void watercolor (Rgba& picture)
{
    constexpr int levels = 3;
    std::map<int, std::array<int, 4>> sums;
    const auto cellOf = [] (SxRgbaPixel p)
    { return ((p.green * levels / 256) * levels + p.red * levels / 256) * levels + p.blue * levels / 256; };

    for (size_t i = 0; i < picture.getNumPixels(); ++i)
    {
        const auto p = picture.pixels[i];
        auto& sum = sums[cellOf (p)];
        sum = { sum[0] + 1, sum[1] + p.red, sum[2] + p.green, sum[3] + p.blue };
    }

    std::vector<SxRgbaPixel> palette;

    for (auto& [cell, sum] : sums)
        palette.emplace_back (255, sum[1] / sum[0], sum[2] / sum[0], sum[3] / sum[0]);

    const auto indices = makePicture (
        picture.width, picture.height,
        [&] (int x, int y)
        {
            return SxRgbaPixel (
                (uint8) (1 + std::distance (sums.begin(), sums.find (cellOf (picture.getPixel (x, y))))), 0, 0, 0);
        });

    if (const auto regions = watercolorRegionsOnGpu (*indices, palette, 6, 0.3f, 0, true, 1); regions.brightness)
        picture.watercolorWetRenderOnGpu (*tensorsOf (picture), *regions.brightness, *regions.colourIds,
                                          *regions.secondBrightness, palette, 0.5f, 0.5f, 1, 0, 1);
}
}

std::vector<Pipeline> allPipelines()
{
    return {
        { "tensors", [] (Rgba& p) { p.computeTensorsOnGpu (3, 25, true); } },
        { "anisotropicSmooth", [] (Rgba& p) { p.anisotropicSmoothOnGpu (*tensorsOf (p), 5, 1.3f, 3); } },
        { "edgeFlow", [] (Rgba& p) { p.edgeFlowOnGpu (*tensorsOf (p), 6, 2, 1); } },
        { "edgeAwareEdgeFlow",
          [] (Rgba& p) { p.edgeAwareEdgeFlowOnGpu (*tensorsOf (p), *noise (p, 9), 6, 0.2f, 1, 2); } },
        { "flowSmoothAndSharpen",
          [] (Rgba& p) { p.flowSmoothAndSharpenOnGpu (p, *tensorsOf (p), 4, 2, 0, 4, 1, 8, 0.5f, 1); } },
        { "tensorFlow", [] (Rgba& p) { p.tensorFlowOnGpu (*tensorsOf (p), 5, 0.3f, 1.5f, 0, 2); } },
        { "anisotropicBlur", [] (Rgba& p) { p.anisotropicBlurOnGpu (16, 0.8f, 90, 2, nullptr, greens (p).get()); } },
        { "anisotropicSinglePass",
          [] (Rgba& p) { p.anisotropicBlurSinglePassOnGpu (16, 0.8f, 2, 0.3f, nullptr, nullptr); } },
        { "bilateral", [] (Rgba& p) { p.bilateralOnGpu (5, 2, 2); } },
        { "singlePassBilateral", [] (Rgba& p) { p.singlePassBilateralOnGpu (1, 2, 0.5f, 2); } },
        { "bilateralEdge", [] (Rgba& p) { p.bilateralEdgeOnGpu (1, 2, 1, 1); } },
        { "gaussianSmall", [] (Rgba& p) { p.gaussianBlurOnGpu (2.5f, true); } },
        { "gaussian", [] (Rgba& p) { p.gaussianBlurOnGpu (5, false); } },
        { "gaussianWide", [] (Rgba& p) { p.gaussianBlurOnGpu (26, false); } },
        { "boxBlur", [] (Rgba& p) { p.boxBlurOnGpu (3, 2, 3); } },
        { "motionBlur", [] (Rgba& p) { p.motionBlurOnGpu (9, 0.6f, 3); } },
        { "shrink",
          [] (Rgba& p) {
              p.resizeOnGpu ({ (float) p.width * 0.63f, (float) p.height * 0.9f }, 1);
          } },
        { "enlarge",
          [] (Rgba& p) {
              p.resizeOnGpu ({ (float) p.width * 1.25f, (float) p.height * 1.5f }, 2);
          } },
        { "unsharpMask", [] (Rgba& p) { p.unsharpMaskOnGpu (5, 1); } },
        { "unsharpMaskLab", [] (Rgba& p) { p.unsharpMaskLabOnGpu (5, 1, 0.5f, 0.5f); } },
        { "localContrast", [] (Rgba& p) { p.localContrastOnGpu (12, 1); } },
        { "saturateContrastGamma",
          [] (Rgba& p) {
              p.saturateContrastGammaOnGpu (0.5f, 0.2f, 0.3f, { 0, 0.3f, 0.6f, 0.1f });
          } },
        { "lookup", [] (Rgba& p) { p.applyLookupTableOnGpu (*scenePicture (64, 64), 0.3f); } },
        { "toLab", [] (Rgba& p) { p.convertToLabOnGpu(); } },
        { "fromLab", [] (Rgba& p) { p.convertFromLabOnGpu(); } },
        { "maskBlend", [] (Rgba& p) { p.maskBlendOnGpu (*other (p), *greens (p), 1); } },
        { "overlay", [] (Rgba& p) { p.overlayOnGpu (other (p).get(), 0.8f); } },
        { "overlayMultiply", [] (Rgba& p) { p.overlayMultiplyOnGpu (*other (p), 0.6f); } },
        { "lighten", [] (Rgba& p) { p.lightenOnGpu (*other (p), 0.9f); } },
        { "vividLightColorBurn", [] (Rgba& p) { p.vividLightColorBurnOnGpu (*other (p), 0.2f); } },
        { "ravelle", [] (Rgba& p) { p.ravelleCompositeOnGpu (*other (p), 0, 1); } },
        { "bumpLighting", [] (Rgba& p) { p.bumpMapLightingDefaultOnGpu (*greens (p), 1, 20, 1, 1); } },
        { "bumpLightingRepeated",
          [] (Rgba& p) { p.bumpMapLightingOnGpu (*greens (*scenePicture (31, 23)), 1.5f, 30, 80, 10, 1, 1); } },
        { "shadowPaper", [] (Rgba& p) { p.shadowPaperOnGpu (terraces (p), SxShading(), 7, 2); } },
        { "shadowPaperDual", [] (Rgba& p)
          { p.shadowPaperDualDepthOnGpu (terraces (p), terraces (p, 0.5f), SxShading(), 0, per1024 (p, 2)); } },
        { "dropShadow",
          [] (Rgba& p)
          {
              // Through a stencil; the shadows alone come back, as darkening.
              const auto stencil = makePicture (
                  p.width, p.height,
                  [&] (int x, int y) { return SxRgbaPixel (p.getPixel (x, y).green > 128 ? 255 : 0, 0, 0, 0); });
              const auto before = copyOf (stencil);
              stencil->dropShadowOnGpu (terraces (p), SxShading(), per1024 (p, 1), 0.3f);

              for (size_t i = 0; i < p.getNumPixels(); ++i)
                  p.pixels[i].paintOver (stencil->pixels[i], before->pixels[i].alpha == 0 ? 1.0f : 0.0f);
          } },
        { "noise", [] (Rgba& p) { p.fractalNoiseOnGpu (5, 0.7f, 0.5f, 1); } },
        { "noiseVariant", [] (Rgba& p) { p.fractalNoiseVariantOnGpu (5, 0.7f, 0.5f, 1); } },
        { "diffuse", [] (Rgba& p) { p.diffuseOnGpu (per1024 (p, 3), 2, 1); } },
        { "neighbourhood", [] (Rgba& p) { p.neighbourhoodPassesOnGpu (4); } },
        { "repeated", [] (Rgba& p) { p.repeatedPassesOnGpu (4); } },
        { "edgeJitter", [] (Rgba& p) { p.edgeJitterOnGpu (*greens (p), per1024 (p, 6), 0.2f, 0, 2); } },
        { "edgeDiffuse", [] (Rgba& p) { p.edgeDiffuseOnGpu (*greens (p), per1024 (p, 6), 0, 2); } },
        onMask ("gaussian", [] (auto& m, auto&) { m.gaussianBlurOnGpu (4, true); }),
        onMask ("noise", [] (auto& m, auto&) { m.fractalNoiseOnGpu (3, 0.5f, 2); }),
        onMask ("diffuse", [] (auto& m, auto& p) { m.diffuseOnGpu (per1024 (p, 3), 1, 1); }),
        onMask ("neighbourhood", [] (auto& m, auto&) { m.neighbourhoodPassesOnGpu (2); }),
        onMask ("repeated", [] (auto& m, auto&) { m.repeatedPassesOnGpu (2); }),
        onMask ("edgeJitter", [] (auto& m, auto& p) { m.edgeJitterOnGpu (*noise (p, 9), per1024 (p, 6), 1, 0, 1); }),
        onMask ("edgeDiffuse", [] (auto& m, auto& p) { m.edgeDiffuseOnGpu (*noise (p, 9), per1024 (p, 6), 0, 1); }),
        onMask ("roughen", [] (auto& m, auto& p) { m.noiseMapRoughenOnGpu (*noise (p, 9), 0, 4, false); }),
        onMask ("roughenHard", [] (auto& m, auto& p) { m.noiseMapRoughenOnGpu (*noise (p, 9), 0, 4, true); }),
        onMask ("roughenTwice",
                [] (auto& m, auto& p) { m.dualNoiseMapRoughenOnGpu (*noise (p, 20), *noise (p, 4), 0, 6, 4); }),
        onMask ("toneRange", [] (auto& m, auto& p) { p.toneRangeMaskOnGpu (m, 0.5f, 1); }),
        { "watercolor", watercolor },
    };
}
