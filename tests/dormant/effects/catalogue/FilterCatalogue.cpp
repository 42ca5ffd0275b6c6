#include "FilterCatalogue.h"

#include "dormant/effects/blend/FurtherBlends.h"
#include "dormant/effects/blur/RecursiveGaussian.h"
#include "dormant/effects/colour/HslRangeAdjustment.h"
#include "dormant/effects/mosaic/Mosaic.h"
#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/quantiser/MedianCut.h"
#include "dormant/effects/quantiser/PlaneFilters.h"
#include "dormant/effects/quantiser/QuantColorHash.h"
#include "dormant/effects/quantiser/QuantKmeans.h"
#include "dormant/effects/quantiser/QuantNearestIndex.h"
#include "dormant/effects/records/MaskTracing.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/records/SxStroke.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/support/SxFloatPlane.h"
#include "dormant/effects/support/SxShortPlane.h"
#include "dormant/effects/textures/Halftone.h"
#include "dormant/effects/textures/SxDisplacementField.h"
#include "dormant/effects/tone/BrightnessContrast.h"
#include "dormant/effects/tone/Levels.h"
#include "dormant/effects/tone/ToneBalance.h"
#include "framework/image/BlendModes.h"
#include "framework/image/SxImageRgbaFloat.h"

namespace
{
template <class Raster>
struct Job
{
    const Raster& in;
    Raster& out; // starts as the input, or is it
    const SxRect* rect;
    const SxImageRgbaBytes& other; // the picture, mirrored
    const SxImageAlphaByte& ramp;  // from 0 at the left to 255 at the right
};

using Colour = Job<SxImageRgbaBytes>;
using Mask = Job<SxImageAlphaByte>;

template <class Raster>
struct Filter
{
    const char* name;
    void (*apply) (Job<Raster>&);
    CatalogueEntry::Kind kind = CatalogueEntry::plain;
};

constexpr auto limited = CatalogueEntry::limited, varies = CatalogueEntry::varies, slow = CatalogueEntry::slow;
constexpr SxRgbaPixel orange (255, 230, 120, 40);
const std::vector<SxRgbaPixel> palette {
    { 255, 10, 10, 30 }, { 255, 40, 60, 150 }, { 255, 200, 70, 60 }, { 255, 250, 200, 90 }, { 255, 255, 255, 240 }
};

template <class Raster>
SxPoint middleOf (const Raster& raster)
{
    return { (float) raster.width / 2, (float) raster.height / 2 };
}

SxImageAlphaByte& cleared (SxImageAlphaByte& mask)
{
    mask.fade (1);
    return mask;
}

SxImageAlphaByte& shapesIn (SxImageAlphaByte& mask)
{
    SxImageAlphaByte::boxBlurInto (mask, mask, 3);
    mask.thresholdBand (150, 256, 255);
    return mask;
}

SxRef<SxImageRgbaFloat> labOf (const SxImageRgbaBytes& picture)
{
    auto lab = makeRef<SxImageRgbaFloat> (picture.width, picture.height);
    picture.toLabFloatInto (*lab);
    return lab;
}

/** One short stroke in each mode. */
SxDisplacementField warpFor (const SxImageRgbaBytes& picture)
{
    std::vector<SxDisplacementStroke> strokes;

    for (int mode = 5; mode >= 0; --mode)
    {
        const SxPoint start ((float) (picture.width * (1 + mode % 3) / 4),
                             (float) (picture.height * (1 + mode / 3) / 3));
        strokes.push_back ({ { start, { start.x + 30, start.y } }, 90, mode, 1 });
    }

    SxDisplacementField field (picture.width, picture.height);
    field.stampStrokes (strokes);
    return field;
}

void bevelledMosaic (SxImageRgbaBytes& picture, MosaicSettings::Tiling tiling, bool averageColour)
{
    MosaicSettings settings;
    settings.tiling = tiling;
    settings.tileSize = 20;
    settings.regularity = 0.85f;
    settings.averageColour = averageColour;
    settings.bevelJitter = ! averageColour;

    SxImageRgbaBytes source (picture);
    picture.fill ({ 255, 0, 0, 0 });
    renderMosaicTiles (source, nullptr, settings, &picture);
}

void quantise (SxImageRgbaBytes& picture, uint32 numColours)
{
    constexpr double straightGamma = 0.5499;
    constexpr uint32 droppedBits = 3;
    picture.convertArgbToRgbaOrder();

    const auto* words = (const uint32*) picture.pixels;
    QuantColorHash hash (100000, (uint32) picture.getNumPixels(), droppedBits);
    hash.addRows (&words, (int) picture.getNumPixels(), 1, nullptr);
    auto histogram = hash.toHistogram (straightGamma);
    auto colours = medianCutPalette (histogram, 1, numColours, 0, 1);
    QuantKmeans::iterate (histogram, colours, 1);

    pixelsOf (picture).forEach (
        [&, index = QuantNearestIndex::create (colours), table = buildQuantGammaTable (straightGamma)] (SxRgbaPixel& p)
        {
            const auto c = colours.entries[index.findNearest (table.convert (p.getPacked()), 1)].colour;
            p = { toByte (c.a * 255), toByte (c.r * 255), toByte (c.g * 255), toByte (c.b * 255) };
        });
}

/** Calls filter (in, out) on planes of the masks' values. */
template <class ValuePlane, class PlaneFilter>
void onPlanes (Mask& j, PlaneFilter filter)
{
    ValuePlane in (j.in.width, j.in.height);
    std::copy_n (j.in.pixels, in.getNumPixels(), in.pixels);
    auto other = in;
    auto& out = &j.in == &j.out ? in : other;
    filter (in, out);
    pixelsOf (j.out, out).forEach ([] (uint8& level, auto value) { level = toByte (value); });
}

/** For the filters whose planes must not overlap. */
template <class PlaneFilter>
void onSeparateFloats (Mask& j, PlaneFilter filter)
{
    onPlanes<SxFloatPlane> (j, [=] (SxFloatPlane in, SxFloatPlane& out)
                            { filter (in.pixels, out.pixels, in.width, in.height); });
}

void labelShapes (Mask& j)
{
    SxShortPlane labels (j.in.width, j.in.height);
    std::vector<SxRect> bounds;
    std::vector<SxPoint> seeds;
    shapesIn (j.out).labelRegions (&labels, bounds, seeds, 128, true);
    pixelsOf (j.out, labels).forEach ([] (uint8& level, uint16 label) { level = (uint8) (label * 97); });
}

template <class T>
std::vector<Filter<T>> getCommonFilters()
{
    return {
        { "fractionalBoxBlurInto", [] (Job<T>& j) { T::fractionalBoxBlurInto (j.in, j.out, 2.5f); } },
        { "smoothBoxBlurInto", [] (Job<T>& j) { T::smoothBoxBlurInto (j.in, j.out, 6.3f); } },
        { "medianFilterThreaded", [] (Job<T>& j) { j.out.medianFilterThreaded (4); } },
        { "applyGamma", [] (Job<T>& j) { j.out.applyGamma (2); } },
        { "applyLevels", [] (Job<T>& j) { j.out.applyLevels (40, 200, 0.5f, 1, j.rect); }, limited },
        { "posterise", [] (Job<T>& j) { j.out.posterise (3); } },
        { "sharpenFractionalRadius", [] (Job<T>& j) { j.out.sharpenFractionalRadius (j.in, 2, 2.5f); } },
        { "sobelEdgesInto", [] (Job<T>& j) { j.in.sobelEdgesInto (j.out); } },
        { "adaptiveThresholdInto", [] (Job<T>& j) { j.in.adaptiveThresholdInto (j.out, 6, 0.5f); } },
        { "localContrastInto", [] (Job<T>& j) { T::localContrastInto (j.in, j.out, 20, 1, 0.8f); } },
        { "scatterInto", [] (Job<T>& j) { T::scatterInto (j.in, j.out, 8, 1); }, varies },
        { "scatterPixels", [] (Job<T>& j) { j.out.scatterPixels (5, 1); } },
        { "gradientMagnitudeCImg", [] (Job<T>& j) { j.out.gradientMagnitudeCImg (1, 0.7f, true); } },
        { "watershedSmoothCImg", [] (Job<T>& j) { j.out.watershedSmoothCImg (10, 2); } },
        { "tensorDiffusion", [] (Job<T>& j) { j.out.tensorDiffusion (6); }, slow },
    };
}

std::vector<Filter<SxImageRgbaBytes>> getColourFilters()
{
    return {
        { "boxBlurInto", [] (Colour& j) { SxImageRgbaBytes::boxBlurInto (j.in, j.out, 4); } },
        { "alphaWeightedBoxBlurInto", [] (Colour& j) { SxImageRgbaBytes::alphaWeightedBoxBlurInto (j.in, j.out, 4); } },
        { "stackBlurInto", [] (Colour& j) { SxImageRgbaBytes::stackBlurInto (j.in, j.out, 6); } },
        { "motionBlurInto", [] (Colour& j) { SxImageRgbaBytes::motionBlurInto (j.in, j.out, 12, 0.5f, true); } },
        { "medianFilterHistogramInto",
          [] (Colour& j) { SxImageRgbaBytes::medianFilterHistogramInto (j.in, j.out, 2); } },
        { "medianFilterKeepAlphaInto",
          [] (Colour& j) { SxImageRgbaBytes::medianFilterKeepAlphaInto (j.in, j.out, 0.6f); } },
        { "oilPaint", [] (Colour& j) { j.out.oilPaint (9); } },
        { "applyWeightedMask", [] (Colour& j) { j.out.applyWeightedMask (j.ramp, 9); } },
        { "applyHalftone", [] (Colour& j) { applyHalftone (j.in, j.out, 6, 3, 1, 0, 0); } },
        { "applyHalftone, lines", [] (Colour& j) { applyHalftone (j.in, j.out, 6, 3, 0, 1, 30); } },
        { "thresholdDither", [] (Colour& j) { thresholdDither (j.in, j.out, j.ramp); } },
        { "adjustBrightnessContrast", [] (Colour& j) { adjustBrightnessContrast (j.out, j.in, 0.2f, 0.5f, j.rect); },
          limited },
        { "adjustBrightnessShiftContrast",
          [] (Colour& j) { adjustBrightnessShiftContrast (j.out, j.in, -0.3f, -0.4f, j.rect); }, limited },
        { "adjustBrightnessContrastPerPixel",
          [] (Colour& j) { j.out.adjustBrightnessContrastPerPixel (-0.2f, 0.5f); } },
        { "solarize", [] (Colour& j) { solarize (j.out, j.in); } },
        { "autoLevels", [] (Colour& j) { autoLevels (j.out, 1, j.rect); }, limited },
        { "applyToneCurves", [] (Colour& j) { j.out.applyToneCurves (j.in, 0.1f, 0.3f, orange, 0.4f, 0.3f); } },
        { "applyRandomToneCurves", [] (Colour& j) { j.out.applyRandomToneCurves (j.in, 3, 1, 1, 1); } },
        { "mixTowardsWeightedGrey",
          [] (Colour& j) { j.out.mixTowardsWeightedGrey (j.in, 0.3f, 0.6f, 0.1f, 0.8f, j.rect); }, limited },
        { "balanceToneFrom", [] (Colour& j) { j.out.balanceToneFrom (j.in, 1, 1, 1.1f); } },
        { "balanceToneSharpened", [] (Colour& j) { j.out.balanceToneSharpened (j.in, 1, 1, 0.6f, 0.8f); } },
        { "softenHighlightsFrom", [] (Colour& j) { j.out.softenHighlightsFrom (j.in, 1); } },
        { "liftShadowsFrom", [] (Colour& j) { j.out.liftShadowsFrom (j.in, 1); } },
        { "balanceToneWithLevels", [] (Colour& j) { balanceToneWithLevels (j.out, j.in, 0.8f, 0.8f, 1); } },
        { "balanceToneWithMaskedLight", [] (Colour& j) { balanceToneWithMaskedLight (j.out, j.in, 1, 1, 1); } },
        { "glowBySoftLight", [] (Colour& j) { glowBySoftLight (j.out, j.in); } },
        { "equalizeHistogramLocal", [] (Colour& j) { j.out.equalizeHistogramLocal (j.in, 3, 1, 2, 0.1f, 1); } },
        { "equalizeHistogramLocalDefault", [] (Colour& j) { j.out.equalizeHistogramLocalDefault(); } },
        { "toLabBytesInto", [] (Colour& j) { j.in.toLabBytesInto (j.out); } },
        { "fromLabBytes",
          [] (Colour& j)
          {
              j.in.toLabBytesInto (j.out);
              j.out.fromLabBytes (j.out);
          } },
        { "fromLabFloat",
          [] (Colour& j)
          {
              auto lab = labOf (j.in);
              lab->lightnessFromMask (j.ramp);
              j.out.fromLabFloat (*lab);
          } },
        { "colourDistanceMapInto", [] (Colour& j) { j.in.colourDistanceMapInto (j.out, 2); } },
        { "shiftHue", [] (Colour& j) { j.out.shiftHue (0.85f); } },
        { "rotateHueInto", [] (Colour& j) { SxImageRgbaBytes::rotateHueInto (j.in, j.out, -0.85f); } },
        { "adjustSaturation", [] (Colour& j) { adjustSaturation (j.in, j.out, 0.8f); } },
        { "tintByLightness", [] (Colour& j) { j.out.tintByLightness (orange, 0.9f, j.rect); }, limited },
        { "tintByMask", [] (Colour& j) { j.out.tintByMask (j.ramp, orange); } },
        { "screenTint", [] (Colour& j) { j.out.screenTint (orange, 0.9f); } },
        { "duotone", [] (Colour& j) { j.out.duotone (palette[1], palette[3]); } },
        { "applyGradientMap", [] (Colour& j) { j.out.applyGradientMap (palette); } },
        { "applySharpenedGradientMap", [] (Colour& j) { j.out.applySharpenedGradientMap (palette); } },
        { "replaceColoursThreaded",
          [] (Colour& j)
          {
              auto sorted = palette;
              j.out.replaceColoursThreaded (sorted, true);
          } },
        { "mapToPaletteRamp", [] (Colour& j) { j.out.mapToPaletteRamp (palette); }, varies },
        { "snapHuesToPalette",
          [] (Colour& j) {
              j.out.snapHuesToPalette ({ palette[1], palette[3] });
          } },
        { "drawColourSwatches", [] (Colour& j) { j.out.drawColourSwatches (palette); } },
        { "drawColourGrid", [] (Colour& j) { j.out.drawColourGrid (palette); } },
        { "quantiser, 20 colours", [] (Colour& j) { quantise (j.out, 20); } },
        { "blendDarken", [] (Colour& j) { blendDarken (j.out, j.in, j.other); } },
        { "blendMultiply", [] (Colour& j) { blendMultiply (j.out, j.in, j.other, j.rect); }, limited },
        { "blendColorBurn", [] (Colour& j) { blendColorBurn (j.out, j.in, j.other, 1); } },
        { "blendLighten", [] (Colour& j) { blendLighten (j.out, j.in, j.other, 1); } },
        { "blendScreen", [] (Colour& j) { blendScreen (j.out, j.in, j.other); } },
        { "blendColorDodge", [] (Colour& j) { blendColorDodge (j.out, j.in, j.other); } },
        { "blendOverlay", [] (Colour& j) { blendOverlay (j.out, j.in, j.other, j.rect); }, limited },
        { "blendSoftLight", [] (Colour& j) { blendSoftLight (j.out, j.in, j.other, j.rect); }, limited },
        { "blendHardLight", [] (Colour& j) { blendHardLight (j.out, j.in, j.other, 1); } },
        { "blendLinearLight", [] (Colour& j) { blendLinearLight (j.out, j.in, j.other); } },
        { "blendHslColorOnBase", [] (Colour& j) { blendHslColorOnBase (j.out, j.other, j.in); } },
        { "blendHslColor", [] (Colour& j) { blendHslColor (j.out, j.other, j.in); } },
        { "blendHslHue", [] (Colour& j) { blendHslHue (j.out, j.other, j.in); } },
        { "blendScreenColour", [] (Colour& j) { blendScreenColour (j.out, j.in, palette[1]); } },
        { "blendAddByAlpha", [] (Colour& j) { blendAddByAlpha (j.out, j.in, j.other); } },
        { "blendLinearBurn", [] (Colour& j) { blendLinearBurn (j.out, j.in, j.other); } },
        { "blendSoftDodge", [] (Colour& j) { blendSoftDodge (j.out, j.other, j.in); } },
        { "blendReflect", [] (Colour& j) { blendReflect (j.out, j.other, j.in); } },
        { "blendGreyLight", [] (Colour& j) { blendGreyLight (j.out, j.in, j.other, 0.8f); } },
        { "blendLightMap", [] (Colour& j) { blendLightMap (j.out, j.in, j.other, 0.5f); } },
        { "colorBurnThroughMask", [] (Colour& j) { colorBurnThroughMask (j.out, j.in, j.ramp, 1, j.rect); }, limited },
        { "multiplyByMask", [] (Colour& j) { multiplyByMask (j.out, j.in, j.ramp, 0.9f); } },
        { "multiplyByMaskWeighted", [] (Colour& j) { multiplyByMaskWeighted (j.out, j.in, j.ramp, &j.ramp, 1); } },
        { "multiplyColourThroughMask", [] (Colour& j) { multiplyColourThroughMask (j.out, j.in, j.ramp, orange); } },
        { "multiplyThroughMask", [] (Colour& j) { j.out.multiplyThroughMask (j.other, j.ramp, 1); } },
        { "multiplyThroughMaskWithStrength",
          [] (Colour& j) { multiplyThroughMaskWithStrength (j.out, j.in, j.other, j.ramp, 1, j.rect); }, limited },
        { "multiplySquaredThroughMask",
          [] (Colour& j) { j.out.multiplySquaredThroughMask (j.in, j.other, j.ramp, 1, j.rect); }, limited },
        { "darkenBy", [] (Colour& j) { j.out.darkenBy (j.in, j.other, 1); } },
        { "blendOverlayWithStrength", [] (Colour& j) { blendOverlayWithStrength (j.out, j.in, j.other, 0.9f, j.rect); },
          limited },
        { "blendOverlayThroughMask", [] (Colour& j) { blendOverlayThroughMask (j.out, j.in, j.other, j.ramp, j.rect); },
          limited },
        { "blendOverlayColourThroughMask",
          [] (Colour& j) { blendOverlayColourThroughMask (j.out, j.in, j.ramp, orange, j.rect); }, limited },
        { "blendOverlayByGreyDistance", [] (Colour& j) { j.out.blendOverlayByGreyDistance (j.in, j.other, 1, 128); } },
        { "blendOverlayByLuminanceThroughMask",
          [] (Colour& j) { blendOverlayByLuminanceThroughMask (j.out, j.in, j.other, j.ramp, j.rect); }, limited },
        { "blendLinearLightThroughMask",
          [] (Colour& j) { blendLinearLightThroughMask (j.out, j.in, j.other, j.ramp); } },
        { "blendGreyLinearLightThroughMask",
          [] (Colour& j) { j.out.blendGreyLinearLightThroughMask (j.in, j.other, j.ramp, 0.9f); } },
        { "blendGreyLinearLightLuminosityThroughMask",
          [] (Colour& j) { blendGreyLinearLightLuminosityThroughMask (j.out, j.in, j.other, j.ramp); } },
        { "blendGreyBurnThroughMask", [] (Colour& j) { blendGreyBurnThroughMask (j.out, j.in, j.other, j.ramp); } },
        { "blendGreyDodgeThroughMask", [] (Colour& j) { blendGreyDodgeThroughMask (j.out, j.in, j.other, j.ramp); } },
        { "softLightInto", [] (Colour& j) { j.out.softLightInto (j.in, j.other); } },
        { "softLightColourByMaskInto", [] (Colour& j) { j.out.softLightColourByMaskInto (j.in, j.ramp, orange); } },
        { "softLightDuotoneMix",
          [] (Colour& j)
          {
              SxImageRgbaBytes base (j.in);
              j.out.softLightDuotoneMix (&j.in == &j.out ? j.out : base, 0.2f, orange, 0.4f);
          } },
        { "applySoftGlowDuotone", [] (Colour& j) { j.out.applySoftGlowDuotone (orange, 0.4f, 5, 1, 0.4f); } },
        { "addGlow", [] (Colour& j) { j.out.addGlow (orange, 0.25f, 8, 0.8f); } },
        { "blendFourByMask", [] (Colour& j) { j.out.blendFourByMask (j.other, j.in, j.other, j.ramp); } },
        { "drawImageAt",
          [] (Colour& j) {
              j.out.drawImageAt (j.other, j.in.width / 2 + 1, j.in.height / 2 + 1, -0.5f, (float) j.in.height * 0.6f);
          } },
        { "drawMaskAt",
          [] (Colour& j) {
              j.out.drawMaskAt (j.ramp, orange, j.in.width / 2 + 1, j.in.height / 2 + 1, (float) j.in.width * 0.6f,
                                -0.5f);
          } },
        { "addColourGrain", [] (Colour& j) { j.out.addColourGrain (15, 1, 2, 1); } },
        { "applyGrain", [] (Colour& j) { j.out.applyGrain (nullptr, 15, 1, 2, 1, j.rect); }, limited },
        { "displaceByTexture", [] (Colour& j) { SxImageRgbaBytes::displaceByTexture (j.in, j.out, j.ramp, 0.2f, 8); } },
        { "applyCanvasTexture", [] (Colour& j) { SxImageRgbaBytes::applyCanvasTexture (j.in, j.out, 5); } },
        { "applyDisplacementField", [] (Colour& j) { j.out.applyDisplacementField (j.in, warpFor (j.in), 1, j.rect); },
          limited },
        { "paintDab",
          [] (Colour& j)
          {
              SxBrush brush (90);
              j.out.paintDab (&j.ramp, middleOf (j.in), orange, brush, 1.5f);
          } },
        { "cloneDab",
          [] (Colour& j)
          {
              SxBrush brush (120);
              j.out.cloneDab (j.other, nullptr, middleOf (j.in), brush, j.rect, 1);
          },
          limited },
        { "eraseDab",
          [] (Colour& j)
          {
              SxBrush brush (120);
              j.out.eraseDab (nullptr, middleOf (j.in), brush);
          } },
        { "fillRegionsWithMeanColour", [] (Colour& j) { j.out.fillRegionsWithMeanColour (0.8f, 200, 40); } },
        { "fillRegionsFromPalette",
          [] (Colour& j)
          {
              setNoiseSeed (1);
              j.out.fillRegionsFromPalette (0.8f, 200, 40, palette);
          } },
        { "regionsByWatershed", [] (Colour& j) { j.out.regionsByWatershed (1); } },
        { "separableDerivative", [] (Colour& j) { j.in.separableDerivative (j.out, 0, 1, j.rect); }, limited },
        { "renderMosaicTiles",
          [] (Colour& j)
          {
              SxImageAlphaByte mask (j.in.width, j.in.height);
              renderMosaicTiles (j.out, &mask, 14, 2, 0.7f, false);
          },
          varies },
        { "renderMosaicTiles, hexagons",
          [] (Colour& j) { bevelledMosaic (j.out, MosaicSettings::Tiling::hexagons, true); }, varies },
        { "renderMosaicTiles, octagons",
          [] (Colour& j) { bevelledMosaic (j.out, MosaicSettings::Tiling::octagons, true); }, varies },
        { "renderMosaicTiles, triangles",
          [] (Colour& j) { bevelledMosaic (j.out, MosaicSettings::Tiling::triangles, false); }, varies },
        { "blurCImg", [] (Colour& j) { j.out.blurCImg (3); } },
        { "quantizeCImg", [] (Colour& j) { j.out.quantizeCImg (3); } },
        { "bilateralBlurCImg", [] (Colour& j) { j.out.bilateralBlurCImg (5, 25, 33, 2); } },
        { "resizeCImg",
          [] (Colour& j)
          {
              j.out.resizeCImg (-30, -30);
              j.out.resizeCImg ((float) j.other.width, (float) j.other.height);
          } },
        { "anisotropicSmoothCImg", [] (Colour& j) { j.out.anisotropicSmoothCImg (4, 1, 2); }, slow },
        { "anisotropicBlurCImg", [] (Colour& j) { j.out.anisotropicBlurCImg (20, 0.8f, 45, 1, nullptr, &j.ramp); } },
    };
}

std::vector<Filter<SxImageAlphaByte>> getMaskFilters()
{
    return {
        { "boxBlurInto", [] (Mask& j) { SxImageAlphaByte::boxBlurInto (j.in, j.out, 4, j.rect); }, limited },
        { "boxBlurInto, 16 bits",
          [] (Mask& j) {
              onPlanes<SxShortPlane> (j, [&] (auto& in, auto& out) { SxShortPlane::boxBlurInto (in, out, 4, j.rect); });
          },
          limited },
        { "boxBlurInto, floats",
          [] (Mask& j) {
              onPlanes<SxFloatPlane> (j, [&] (auto& in, auto& out) { SxFloatPlane::boxBlurInto (in, out, 4, j.rect); });
          },
          limited },
        { "cosineWindowBlurInto",
          [] (Mask& j) {
              onPlanes<SxFloatPlane> (j, [&] (auto& in, auto& out)
                                      { SxFloatPlane::cosineWindowBlurInto (in, out, 6, j.rect); });
          },
          limited },
        { "boxBlurFloatPlane",
          [] (Mask& j)
          {
              onSeparateFloats (j,
                                [] (float* in, float* out, int width, int height) {
                                    boxBlurFloatPlane (in, SxFloatPlane (width, height).pixels, out, width, height, 3);
                                });
          } },
        { "maxFilterCross", [] (Mask& j) { onSeparateFloats (j, maxFilterCross); } },
        { "minFilterCross", [] (Mask& j) { onSeparateFloats (j, minFilterCross); } },
        { "gaussianBlur", [] (Mask& j) { j.out.gaussianBlur (8); } },
        { "recursiveGaussianBlur", [] (Mask& j) { recursiveGaussianBlur (j.out, 3); } },
        { "adjustBrightnessContrast", [] (Mask& j) { j.out.adjustBrightnessContrast (j.in, 0.1f, 0.6f); } },
        { "setFromWeightedGrey", [] (Mask& j) { j.out.setFromWeightedGrey (j.other, 1, 0, 0, j.rect); }, limited },
        { "mixWith", [] (Mask& j) { j.out.mixWith (j.ramp, 0.5f); } },
        { "multiplyByMask", [] (Mask& j) { j.out.multiplyByMask (j.ramp, j.rect); }, limited },
        { "lightenBy", [] (Mask& j) { j.out.lightenBy (j.in, j.ramp, 0.8f); } },
        { "screenMask", [] (Mask& j) { screenMask (j.out, j.in, j.ramp); } },
        { "hardLightMask", [] (Mask& j) { hardLightMask (j.out, j.in, j.ramp); } },
        { "multiplyMask", [] (Mask& j) { multiplyMask (j.out, j.in, j.ramp); } },
        { "overlayMask", [] (Mask& j) { overlayMask (j.out, j.in, j.ramp, j.rect); }, limited },
        { "fade", [] (Mask& j) { j.out.fade (0.5f); } },
        { "otsuThreshold", [] (Mask& j) { j.out.otsuThreshold(); } },
        { "thresholdBand", [] (Mask& j) { j.out.thresholdBand (100, 160, 255); } },
        { "ditherFalloff", [] (Mask& j) { j.out.ditherFalloff (0, 255); }, varies },
        { "localMeanRatio", [] (Mask& j) { j.in.localMeanRatio (j.out, 8, 1); } },
        { "buildEdgeMask",
          [] (Mask& j) { SxImageAlphaByte::createCopy (&j.in)->buildEdgeMask (j.out, 0.3f, 0.1f, 1, false, 0.5f); } },
        { "buildEdgeMaskAtSize", [] (Mask& j) { j.out.buildEdgeMaskAtSize (0.3f, 1, 200); } },
        { "scaledEdgeMaskInto", [] (Mask& j) { j.in.scaledEdgeMaskInto (j.out, 0.3f, 200); } },
        { "differenceOfGaussiansInto", [] (Mask& j) { SxImageAlphaByte::differenceOfGaussiansInto (j.in, j.out, 2); } },
        { "localContrastPresetInto", [] (Mask& j) { SxImageAlphaByte::localContrastPresetInto (j.in, j.out, 20); } },
        { "localContrastMaskInto",
          [] (Mask& j) { SxImageRgbaBytes::localContrastMaskInto (j.other, j.out, 20, 0.7f, 0.9f); } },
        { "susanEdgeLines", [] (Mask& j) { j.out.susanEdgeLines(); } },
        { "thinToSkeleton", [] (Mask& j) { shapesIn (j.out).thinToSkeleton(); } },
        { "discFilterInto",
          [] (Mask& j) { SxImageAlphaByte::discFilterInto (shapesIn (j.out), j.out, 10, true, nullptr); } },
        { "outerDiscFilterInto",
          [] (Mask& j) { SxImageAlphaByte::outerDiscFilterInto (shapesIn (j.out), j.out, 10, true, nullptr); } },
        { "growInto", [] (Mask& j) { SxImageAlphaByte::growInto (shapesIn (j.out), j.out, 4, nullptr); } },
        { "distanceProfileInto",
          [] (Mask& j) { SxImageAlphaByte::distanceProfileInto (shapesIn (j.out), j.out, 12, false, nullptr, 127); } },
        { "erodeEdgesWithNoise",
          [] (Mask& j) { SxImageAlphaByte::erodeEdgesWithNoise (shapesIn (j.out), j.out, 4, 1, 16); } },
        { "smoothMaskByTracing",
          [] (Mask& j)
          {
              const auto shapes = SxImageAlphaByte::createCopy (&shapesIn (j.out));
              smoothMaskByTracing (*shapes, cleared (j.out), 4, 128, 256, 0.3f);
          } },
        { "labelRegions", labelShapes },
        { "fillPolygon",
          [] (Mask& j)
          {
              std::vector<SxPoint> corners { { -20, 10 }, middleOf (j.in), { 90, 900 } };
              j.out.fillPolygon (corners, 1);
          } },
        { "drawStrokes",
          [] (Mask& j)
          {
              SxStroke painted ({ middleOf (j.in), { 0, 0 } }, orange, 1), erased ({ middleOf (j.in) }, orange, 1);
              painted.setDiameter (120);
              erased.setDiameter (40);
              erased.strokeStyle = SxStroke::eraseStyle;
              j.out.drawStrokes ({ painted, erased });
          } },
        { "binariseIfFewRegions", [] (Mask& j) { j.out.binariseIfFewRegions (900); } },
        { "floodGradedInto",
          [] (Mask& j)
          {
              SxRect bounds;
              SxImageAlphaByte::floodGradedInto (j.ramp, cleared (j.out), 90, bounds, j.in.width - 1, 0);
          } },
        { "selectColourRange", [] (Mask& j) { j.other.selectColourRange (j.out, orange, 70, 255); } },
        { "selectHueRange", [] (Mask& j) { j.other.selectHueRange (cleared (j.out), 20, 12, 255); } },
        { "selectHueOfColours", [] (Mask& j) { j.other.selectHueOfColours (j.out, { orange }, 12, 1, 255); } },
        { "selectLabDistance", [] (Mask& j) { j.other.selectLabDistance (cleared (j.out), { orange }, 35); } },
        { "selectLabDistance, floats",
          [] (Mask& j) { labOf (j.other)->selectLabDistance (cleared (j.out), { orange }, 35); } },
        { "lightnessToMask", [] (Mask& j) { labOf (j.other)->lightnessToMask (j.out); } },
        { "toneRangeMaskInto", [] (Mask& j) { j.other.toneRangeMaskInto (j.out, 100, 150, 25); } },
        { "toneRangeMaskUpperInto", [] (Mask& j) { j.other.toneRangeMaskUpperInto (j.out, 0, 60, 40); } },
        { "floodSelectSoft",
          [] (Mask& j) { j.other.floodSelectSoft (cleared (j.out), middleOf (j.in), 120, 120, 120, 255); } },
        { "strongestChannelPlane",
          [] (Mask& j)
          {
              SxImageRgbaBytes change (j.other);
              change.separableDerivative (change, 1, 1);
              change.strongestChannelPlane (j.out);
          } },
        { "generateGrain", [] (Mask& j) { j.out.generateGrain (60, 1, 1); } },
        { "fillValueNoise", [] (Mask& j) { j.out.fillValueNoise (60, 1, 1); } },
        { "fillGrainOctaves", [] (Mask& j) { j.out.fillGrainOctaves (15, 1, 3, 0.5f, 1); } },
        { "fillFractalNoise", [] (Mask& j) { j.out.fillFractalNoise (1, 20, 200, 4, 2); } },
        { "applyGrain", [] (Mask& j) { j.out.applyGrain (nullptr, 30, 1, 1, 1); } },
        { "applyFibres", [] (Mask& j) { j.out.applyFibres ("Papers", 1.2f); } },
        { "anisotropicSmoothCImg", [] (Mask& j) { j.out.anisotropicSmoothCImg (3, 60, true, 2, 2); } },
        { "anisotropicSmoothSharpenCImg", [] (Mask& j) { j.out.anisotropicSmoothSharpenCImg (3, true); }, slow },
        { "anisotropicSmoothPassesCImg", [] (Mask& j) { j.out.anisotropicSmoothPassesCImg (4, 1, 2); }, slow },
    };
}

template <class Raster>
SxRef<SxImageRgbaBytes> run (const Filter<Raster>& filter, const SxImageRgbaBytes& picture, bool inPlace,
                             const SxRect* rect)
{
    SxImageRgbaBytes other (picture);
    other.flip (true);
    SxImageAlphaByte ramp (picture.width, picture.height);
    forEachPosition (areaOf (nullptr, ramp),
                     [&] (int x, int y) { pixelAt (ramp, x, y) = (uint8) ((x + 1) * 255 / ramp.width); });

    Raster in (picture), out (picture);
    Job<Raster> job { inPlace ? out : in, out, rect, other, ramp };
    filter.apply (job);

    auto result = makeRef<SxImageRgbaBytes> (out.width, out.height);

    if constexpr (std::is_same_v<Raster, SxImageAlphaByte>)
        result->copyFromAlpha (out);
    else
        result->copyPixelsFrom (out);

    return result;
}
}

const std::vector<CatalogueEntry>& getFilterCatalogue()
{
    static const auto catalogue = []
    {
        std::vector<CatalogueEntry> entries;

        const auto add = [&entries] (const auto& filters, const String& prefix)
        {
            for (auto& filter : filters)
                entries.push_back ({ [filter] (auto&&... arguments) { return run (filter, arguments...); },
                                     prefix + filter.name, filter.kind });
        };

        add (getCommonFilters<SxImageRgbaBytes>(), "");
        add (getColourFilters(), "");
        add (getCommonFilters<SxImageAlphaByte>(), "mask ");
        add (getMaskFilters(), "mask ");
        return entries;
    }();

    return catalogue;
}
