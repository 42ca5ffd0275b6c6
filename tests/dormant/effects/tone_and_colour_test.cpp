#include "Rasters.h"

#include "dormant/effects/blend/FurtherBlends.h"
#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/colour/HslRangeAdjustment.h"
#include "dormant/effects/colour/HueModels.h"
#include "dormant/effects/colour/Palettes.h"
#include "dormant/effects/colour/Tints.h"
#include "dormant/effects/masks/Selections.h"
#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/tone/BrightnessContrast.h"
#include "dormant/effects/tone/CurveSpline.h"
#include "dormant/effects/tone/Levels.h"
#include "dormant/effects/tone/ToneBalance.h"
#include "dormant/effects/tone/ToneCurves.h"

namespace
{
using Pixels = std::vector<SxRgbaPixel>;
const auto red = opaque (255, 0, 0), green = opaque (0, 255, 0), blue = opaque (0, 0, 255);

template <class Convert>
Levels converted (Convert convert, Levels v)
{
    convert (v[0], v[1], v[2]);
    return v;
}

template <class Select>
Levels selected (const Pixels& pixels, Select&& select)
{
    const auto mask = maskOf (Levels (pixels.size(), 7));
    select (*rowOf (pixels), *mask);
    return levelsOf (*mask);
}

template <class Change>
SxRgbaPixel changed (SxRgbaPixel pixel, Change&& change)
{
    change (pixel);
    return pixel;
}
}

TEST (Tone, AgreesWithImageMagick)
{
    const TemporaryFile input (".pgm"), output (".gray");
    const auto across = drawMask (256, 256, [] (int x, int) { return x; });
    input.getFile().appendText ("P5 256 256 255 ");
    input.getFile().appendData (across->pixels, across->getNumPixels());
    const auto turned = greysOf (*across)->rotatedClockwise();

    const std::pair<const char*, std::function<void (SxImageRgbaBytes&)>> cases[] {
        { "-gamma 0.5", [] (auto& p) { p.applyGamma (2); } },
        { "-level 10280,51400", [] (auto& p) { p.applyLevels (40, 200, 0.5f, 1); } },
        { "-solarize 50%", [] (auto& p) { solarize (p, p); } },
        { "( +clone -rotate 90 ) -compose LinearBurn -composite", [&] (auto& p) { blendLinearBurn (p, p, *turned); } },
        { "( +clone -rotate 90 ) -compose Plus -composite", [&] (auto& p) { blendAddByAlpha (p, p, *turned); } },
        { "( +clone -rotate 90 ) -compose Darken -composite", [&] (auto& p) { p.darkenBy (p, *turned, 1); } },
        { "( +clone -rotate 90 ) -compose Overlay -composite",
          [&] (auto& p) { blendOverlayWithStrength (p, p, *turned, 1); } },
        { "( +clone -rotate 90 ) -compose Multiply -composite",
          [&] (auto& p) { multiplyByMask (p, p, SxImageAlphaByte (*turned), 1); } }
    };

    for (auto& [options, filter] : cases)
    {
        ChildProcess convert;
        ASSERT_TRUE (convert.start ("convert " + input.getFile().getFullPathName() + " " + options + " -depth 8 "
                                    + output.getFile().getFullPathName()));
        convert.readAllProcessOutput();

        SxImageAlphaByte expected (256, 256);
        ASSERT_EQ (FileInputStream (output.getFile()).read (expected.pixels, 65536), 65536) << options;
        const auto picture = greysOf (*across);
        filter (*picture);
        EXPECT_LE (largestGap (SxImageAlphaByte (*picture), expected), 1) << options;
    }
}

TEST (Tone, BrightnessAndContrast)
{
    const auto adjusted = [] (float brightness, float contrast) {
        return filtered ({ 0, 64, 192, 255 }, [=] (auto& m) { m.adjustBrightnessContrast (m, brightness, contrast); });
    };

    EXPECT_EQ (adjusted (0, 0), (Levels { 0, 64, 192, 255 }));
    EXPECT_EQ (adjusted (-0.5f, 0), (Levels { 0, 32, 96, 127 }));
    EXPECT_EQ (adjusted (0.5f, 0), (Levels { 127, 159, 223, 255 }));
    EXPECT_EQ (adjusted (0, 0.5f), (Levels { 0, 32, 223, 255 }));
    EXPECT_EQ (adjusted (0, -0.5f), (Levels { 0, 90, 165, 255 }));
    EXPECT_EQ (adjusted (0, 5), (Levels { 0, 0, 255, 255 }));

    const SxRgbaPixel p (9, 30, 64, 192);
    EXPECT_EQ (coloured ({ p }, [] (auto& i) { adjustBrightnessShiftContrast (i, i, -0.505f, 0); })[0],
               SxRgbaPixel (9, 0, 13, 141));
    EXPECT_EQ (coloured ({ p }, [] (auto& i) { i.adjustBrightnessContrastPerPixel (0, 0.5f); })[0],
               SxRgbaPixel (9, 7, 32, 223));
    EXPECT_EQ (coloured ({ p }, [] (auto& i) { i.applyToneCurves (i, 0, 0.5f, red, 0, 0); })[0],
               SxRgbaPixel (9, 7, 32, 223));
    EXPECT_EQ (changed (p, [] (auto& q) { adjustPixelBrightnessContrast (q, 0, 0.5f); }), SxRgbaPixel (9, 7, 32, 223));
    EXPECT_EQ (changed (p, [] (auto& q) { adjustPixelBrightnessContrast (q, -1, 0.5f); }), SxRgbaPixel (9, 0, 0, 0));
    EXPECT_EQ (changed (p, [] (auto& q) { adjustByteBrightnessContrast (q.green, 0, -0.5f); }).green, 90);
    EXPECT_FLOAT_EQ (adjustBrightnessContrastValue (0.5f, 0.5f, 0.5f), 0.875f);
}

TEST (Tone, LevelsPostersAndRanges)
{
    EXPECT_EQ (filtered ({ 0, 84, 85, 169, 170, 255 }, [] (auto& m) { m.posterise (3); }),
               (Levels { 0, 0, 127, 127, 254, 254 }));
    EXPECT_EQ (filtered ({ 127, 128 }, [] (auto& m) { m.posterise (1); }), (Levels { 0, 255 }));
    EXPECT_EQ (filtered ({ 0, 10, 100 }, [] (auto& m) { m.applyLevels (200, 0, 0.5f, 0.5f); }),
               (Levels { 0, 132, 177 }));
    EXPECT_EQ (filtered ({ 64, 230 }, [] (auto& m) { m.applyLevels (0, 255, 1, 1); }), (Levels { 0, 104 }));

    // Black 99 and white 151, so that the gamma is 0.5 + 26 / 255.
    EXPECT_EQ (coloured ({ opaque (100), opaque (150) }, [] (auto& p) { autoLevels (p, 1); }),
               (Pixels { opaque (20), opaque (251) }));
    Pixels nearlyEmpty (20000);
    nearlyEmpty[1] = opaque (90);
    EXPECT_EQ (coloured (nearlyEmpty, [] (auto& p) { autoLevels (p, 1); })[1], opaque (90));
    EXPECT_EQ (histogramPercentile ({ 1, 0, 5, 2 }, 6), 2);
    EXPECT_EQ (histogramPercentile ({ 1, 0, 5, 2 }, 9), 0);

    const Pixels greys { opaque (75), opaque (90), opaque (100), opaque (160), opaque (175) };
    EXPECT_EQ (selected (greys, [] (auto& p, auto& m) { p.toneRangeMaskInto (m, 100, 150, 25); }),
               (Levels { 0, 153, 255, 153, 0 }));
    EXPECT_EQ (selected (greys, [] (auto& p, auto& m) { p.toneRangeMaskUpperInto (m, 100, 150, 25); }),
               (Levels { 0, 0, 255, 153, 0 }));
}

TEST (Tone, GreysSharpeningSplinesAndRandomCurves)
{
    EXPECT_EQ (coloured ({ opaque (200, 100, 0) },
                         [] (auto& p) { p.mixTowardsWeightedGrey (p, 0.25f, 0.5f, 0.25f, 0.5f); })[0],
               opaque (150, 100, 50));

    // The blur is 60, 70, 100, 120; at radius 0.5 it is half-way from the source to that.
    EXPECT_EQ (filtered ({ 60, 60, 90, 150 }, [] (auto& m) { m.sharpenFractionalRadius (m, 2, 1); }),
               (Levels { 60, 40, 70, 210 }));
    EXPECT_EQ (filtered ({ 60, 60, 90, 150 }, [] (auto& m) { m.sharpenFractionalRadius (m, 2, 0.5f); }),
               (Levels { 60, 50, 80, 180 }));

    std::vector<SxPoint> points { { 0, 0 }, { 2, 0 }, { 3, 0 } };
    insertCurvePoint (points, 1, { 1, 1 });
    const auto bends = computeCurveSplineDerivatives (points);
    EXPECT_NEAR (bends.at (1), -3.6f, 1.0e-5f);
    EXPECT_NEAR (bends.at (2), 2.4f, 1.0e-5f);
    EXPECT_EQ (computeCurveSplineDerivatives ({ { 0, 0 }, { 1, 5 } }), std::vector<float> (2));

    // The two random numbers are 0.657 and 0.870.
    ByteTable r, g, b;
    buildRandomToneCurves (0, 1, -1, 0, r, g, b);
    EXPECT_EQ ((Levels { r[0], r[64], r[128], g[128], g[255], b[99] }), (Levels { 0, 71, 142, 94, 255, 99 }));
    EXPECT_EQ (changed (opaque (64, 128, 99), [] (auto& p) { p.applyRandomToneCurves (0, 1, -1, 0); }),
               opaque (71, 94, 99));
}

TEST (Tone, BalancingLiftsShadowsAndSoftensHighlights)
{
    // 40 overlaid twice with 192 is 90, and half of that shows; 200 overlaid with 55 is 169, shown by 200 / 255.
    EXPECT_EQ (shadowLiftPixel (opaque (40), 192, 0, 1, 1), opaque (65));
    EXPECT_EQ (shadowLiftOverlayPixel (opaque (40), 192, 0, 0.5f), opaque (52));
    EXPECT_EQ (shadowLiftPixel (opaque (40, 9, 70), 192, 153, 1, 2), opaque (40, 9, 70));
    EXPECT_EQ (highlightSoftenPixel (opaque (200), 200, 255, 1, 1), opaque (145));
    EXPECT_EQ (highlightSoftenPixel (opaque (200, 3, 9), 200, 127, 1, 1), opaque (200, 3, 9));
    EXPECT_EQ (contrastBoostPixel (opaque (64), 255, 1), opaque (23));
    EXPECT_LE (largestGap (contrastBoostPixel (opaque (64), 128, 1), opaque (64)), 1);

    const auto picture = greysOf (*drawMask (200, 8, [] (int x, int) { return x < 100 ? 63 : 200; }));
    picture->balanceToneFrom (*picture, 1, 1, 1);
    EXPECT_EQ (picture->getPixel (0, 4), opaque (102));
    EXPECT_NEAR (picture->getPixel (199, 4).red, 175, 3);
}

TEST (ColourModels, WholeNumbers)
{
    EXPECT_EQ (converted (rgbToHsvInt, { 0, 0, 255 }), (Levels { 240, 255, 255 }));
    EXPECT_EQ (converted (rgbToHsvInt, { 200, 100, 150 }), (Levels { 330, 128, 200 }));
    EXPECT_EQ (converted (rgbToHsvInt, { 255, 0, 1 }), (Levels { 0, 255, 255 }));
    EXPECT_EQ (converted (hsvToRgbInt, { 360, 255, 200 }), (Levels { 200, 0, 0 }));
    EXPECT_EQ (converted (hsvToRgbInt, { 400, 9, 9 }), (Levels { 400, 9, 9 }));
    EXPECT_EQ (converted (rgbToHslInt, { 255, 0, 0 }), (Levels { 0, 255, 128 }));
    EXPECT_EQ (converted (hslToRgbInt, { 210, 255, 50 }), (Levels { 0, 50, 100 }));
    EXPECT_EQ (changed (blue, [] (auto& p) { p.rgbToHsl(); }), opaque (170, 127, 255));
    EXPECT_EQ (std::pair (rgbLightness (255, 0, 9), pixelLightness (red)), std::pair (128, 127));
    EXPECT_EQ ((Levels { hueToChannel (0, 1, 300), hueToChannel (0, 1, -10), hueToChannelRounded (0, 1, 10.1),
                         hueDegreesToChannel (0, 1, 220) }),
               (Levels { 255, 0, 61, 85 }));

    int c = 128, m = 28, y = 128, k = 100;
    rgbToCmyk (c, m, y, k);
    EXPECT_EQ ((Levels { c, m, y, k }), (Levels { 0, 198, 0, 127 }));
    cmykToRgb (c, m, y, k);
    EXPECT_EQ ((Levels { c, m, y }), (Levels { 128, 29, 128 }));

    EXPECT_LE (largestGap (changed (red, [] (auto& p) { p.rotateHue (0.855f); }), green), 2);
    EXPECT_EQ (changed (red, [] (auto& p) { p.rotateHueAndShiftSaturation (0, -1); }), opaque (127));
    EXPECT_LE (largestGap (changed (red, [] (auto& p) { p.rotateHueAndShiftLightness (0, 1); }), opaque (255)), 1);

    const auto source = rowOf ({ red }), dest = rowOf ({ {} });
    SxImageRgbaBytes::rotateHueInto (*source, *dest, 1);
    EXPECT_EQ (source->pixels[0], red);
}

TEST (ColourModels, FloatsAndLabPictures)
{
    const std::pair<ColourConversion*, std::array<float, 3>> ofRed[] { { rgbToYuv, { 0.299f, -0.147f, 0.615f } },
                                                                       { rgbToYCbCr, { 81.481f, 90.203f, 240 } },
                                                                       { rgbToYDbDr, { 0.299f, -0.45f, -1.333f } },
                                                                       { rgbToYiq, { 0.299f, 0.596f, 0.211f } },
                                                                       { rgbToHsi, { 0, 1, 0.333f } },
                                                                       { rgbToLch, { 53.23f, 104.57f, 40 } },
                                                                       { rgbToCat02Lms, { 0.39f, 0.071f, 0.023f } } };
    float v[3];

    for (auto [convert, expected] : ofRed)
    {
        convert (v, v + 1, v + 2, 1, 0, 0);

        for (size_t i = 0; i < 3; ++i)
            EXPECT_NEAR (v[i], expected[i], 0.002f + expected[i] * 0.001f);
    }

    hsvToRgb (v, v + 1, v + 2, -1.0e-6f, 1, 1);
    EXPECT_EQ (v[0], 1);

    const auto picture = noisePicture (64, 64);
    SxImageRgbaFloat lab (64, 64);
    SxImageRgbaBytes back (64, 64);
    picture->toLabFloatInto (lab);
    back.fromLabFloat (lab);
    EXPECT_LE (largestGap (back, *picture), 1);

    EXPECT_EQ (coloured ({ red }, [] (auto& p) { p.toLabBytesInto (p); })[0], opaque (135, 208, 195));
    EXPECT_EQ (coloured ({ opaque (255, 255, 128) }, [] (auto& p) { p.fromLabBytes (p); })[0].red, 255);
    EXPECT_EQ (coloured ({ opaque (0), opaque (0), opaque (0), opaque (255) },
                         [] (auto& p) { p.colourDistanceMapInto (p, 0); })[0],
               opaque (27));
}

TEST (ColourModels, TheGamutLimit)
{
    float x = 0.64f, y = 0.33f;
    int level = 100;
    EXPECT_EQ (clampChromaticityToGamut (x, y, level, true), 46);
    EXPECT_NEAR ((3.240479 * x - 1.53715 * y - 0.498535 * (1 - x - y)) / y * level, 255, 0.01);
    EXPECT_NEAR (y, 0.329 + 0.001 * (x - 0.3128) / (0.64 - 0.3128), 1.0e-6);

    EXPECT_EQ (clampChromaticityToGamut (x = 0.64f, y = 0.33f, level, false), 0);
    EXPECT_EQ (level, 54);
    EXPECT_EQ (clampChromaticityToGamut (x = 0.3128f, y = 0.329f, level = 255, true), 1);
    EXPECT_EQ (clampChromaticityToGamut (x, y = 0, level = 100, true), 100);
    EXPECT_TRUE (std::isfinite (x + y));
}

TEST (HslRangeAdjustment, ChangesItsRangesAndMixesTheShortWay)
{
    HslRangeAdjustment adjustment;
    adjustment.saturation[3] = -100;
    adjustment.lightness[3] = 100;
    const auto result =
        coloured ({ opaque (200, 0, 0), opaque (0, 200, 0) }, [&] (auto& p) { adjustment.apply (p, p); });
    EXPECT_EQ (result, (Pixels { opaque (200, 0, 0), opaque (177) }));

    // At hue 21 reds stay and yellows turn back by 28, to 248: half-way is 7, not 134.
    adjustment.reset();
    adjustment.overlap = 50;
    adjustment.hue[2] = -40;
    adjustment.buildTables();
    EXPECT_EQ (adjustment.adjusted (opaque (200, 99, 0)), opaque (200, 33, 0));

    EXPECT_EQ (changed (red, [] (auto& p) { adjustPixelSaturation (p, -1); }), opaque (128));
    EXPECT_EQ (changed (opaque (150, 50, 50), [] (auto& p) { adjustPixelSaturation (p, 1); }), opaque (200, 0, 0));
}

TEST (Tints, RunFromBlackOverTheColourToWhite)
{
    const auto colour = opaque (200, 100, 1);
    const Pixels greys { opaque (0), opaque (64), opaque (192), opaque (255) };
    const Pixels tinted { opaque (0), opaque (100, 50, 0), opaque (227, 178, 129), opaque (255) };
    EXPECT_EQ (coloured (greys, [=] (auto& p) { p.tintByLightness (colour, 1); }), tinted);

    for (size_t i = 0; i < greys.size(); ++i)
    {
        EXPECT_LE (
            largestGap (changed (withAlpha (greys[i], 3), [=] (auto& p) { p.tintByLightness (colour); }), tinted[i]),
            2);
        EXPECT_LE (largestGap (changed (greys[i], [=] (auto& p) { tintPixelByLightness (p, colour, 0.5f); }),
                               mixPixels (greys[i], tinted[i], 0.5f)),
                   2);
    }

    EXPECT_EQ (coloured ({ greys[0], greys[3] }, [=] (auto& p) { p.screenTint (colour, 0.3f); }),
               (Pixels { opaque (60, 30, 0), opaque (255) }));
    EXPECT_EQ (coloured ({ greys[0], greys[3] }, [=] (auto& p) { p.duotone (colour, blue); }),
               (Pixels { colour, blue }));
    EXPECT_EQ (coloured ({ opaque (128) }, [=] (auto& p) { p.tintByMask (*maskOf ({ 255 }), colour); })[0],
               opaque (100, 50, 0));
    EXPECT_EQ (changed ({ 9, 1, 2, 3 }, [=] (auto& p) { blendPixelByTables (p, colour); }), withAlpha (colour, 9));
    EXPECT_EQ (changed (opaque (100), [=] (auto& p) { blendPixelByTablesWithOpacity (p, colour, 128); }),
               opaque (149, 99, 50));

    const Pixels five { red, opaque (0), green, opaque (0), blue };
    EXPECT_EQ (coloured ({ opaque (0), opaque (127), opaque (255) }, [&] (auto& p) { p.applyGradientMap (five); }),
               (Pixels { red, green, blue }));
    EXPECT_EQ (coloured ({ opaque (125) }, [&] (auto& p) { p.applySharpenedGradientMap (five); })[0], green);
}

TEST (Palettes, CollectSearchReplaceAndDraw)
{
    Pixels palette { green, { 9, 0, 0, 0 }, red, red };
    EXPECT_EQ (collectUniqueColours (*rowOf ({ red, blue, red, withAlpha (red, 1) })),
               (Pixels { red, blue, withAlpha (red, 1) }));
    EXPECT_EQ ((Levels { findPaletteColour (palette, red), findPaletteColour (palette, opaque (0)),
                         nearestPaletteIndex (palette, opaque (255, 100, 0)) }),
               (Levels { 2, -1, 2 }));
    EXPECT_EQ (coloured ({ blue }, [&] (auto& p) { p.replaceColours (palette, true); })[0], SxRgbaPixel (9, 0, 0, 0));
    EXPECT_EQ (palette, (Pixels { { 9, 0, 0, 0 }, red, red, green }));

    auto pixel = opaque (100, 0, 30);
    EXPECT_EQ (nearestOnPaletteRamp ({ green, opaque (0), opaque (200, 0, 0) }, pixel), 2);
    EXPECT_EQ (pixel, opaque (100, 0, 0));
    EXPECT_EQ (nearestHue ({ 300, 10 }, 350), 10);
    EXPECT_EQ (coloured ({ opaque (200, 0, 150) },
                         [] (auto& p) {
                             p.snapHuesToPalette ({ blue, red });
                         })[0],
               opaque (200, 0, 0));

    for (auto* empty : { &(palette = {}) })
        EXPECT_EQ (coloured ({ red },
                             [=] (auto& p)
                             {
                                 p.replaceColours (*empty, true);
                                 p.snapHues ({});
                                 p.mapToPaletteRamp (*empty);
                             })[0],
                   red);

    for (int i = 1; i <= 12; ++i)
        palette.push_back (opaque (i));

    SxImageRgbaBytes grid (2, 3), swatches (100, 60);
    grid.drawColourGrid ({ palette.begin(), palette.begin() + 5 });
    swatches.drawColourSwatches (palette);
    EXPECT_EQ (levelsOf (SxImageAlphaByte (grid)), (Levels { 1, 2, 3, 4, 5, 0 }));
    EXPECT_EQ ((Pixels { swatches.getPixel (4, 5), swatches.getPixel (5, 0), swatches.getPixel (11, 0) }),
               (Pixels { opaque (2), opaque (12), {} }));
}

TEST (Selections, ByColourHueDistanceAndBrightness)
{
    const Pixels row { red, opaque (255, 9, 0), opaque (255, 220, 220), blue, opaque (255) };
    EXPECT_EQ (selected (row, [] (auto& p, auto& m) { p.selectColourRange (m, red, 9, 200); }),
               (Levels { 200, 55, 55, 55, 55 }));
    EXPECT_EQ (selected (row, [] (auto& p, auto& m) { p.selectHueRange (m, 355, 10, 200); }),
               (Levels { 200, 200, 7, 7, 7 }));
    EXPECT_EQ (selected (row,
                         [] (auto& p, auto& m) {
                             p.selectLabDistance (m, { red, blue }, 5);
                         }),
               (Levels { 255, 255, 7, 255, 7 }));
    EXPECT_EQ (selected (row, [] (auto& p, auto& m) { p.selectHueOfColours (m, { red }, 2, 1, 255); }),
               (Levels { 255, 0, 255, 0, 255 }));
    EXPECT_EQ (selected (row, [] (auto& p, auto& m) { p.selectHueOfColours (m, { red }, 2, 0, 255); }), Levels (5));

    EXPECT_NEAR (pixelBandWeight (opaque (102), 0.2f, 0.6f), 1, 1.0e-5f);
    EXPECT_NEAR (pixelBandWeight (opaque (102), 0.1f, 0.5f), 0.5f, 1.0e-5f);
    EXPECT_NEAR (pixelHighlightWeight (opaque (102), 0.5f, 0.4f), 27.0f / 32, 1.0e-5f);
}
