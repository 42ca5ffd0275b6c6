#include "Rasters.h"

#include "dormant/effects/blend/FurtherBlends.h"
#include "dormant/effects/colour/HueModels.h"

namespace
{
/** One pixel each. */
struct Operands
{
    SxImageRgbaBytes& d;
    const SxImageRgbaBytes &base, &source;
    const SxImageAlphaByte& mask;
};

struct Case
{
    void (*blend) (Operands);
    SxRgbaPixel expected;
};

void check (const std::vector<Case>& cases, SxRgbaPixel dest, SxRgbaPixel base, SxRgbaPixel source, int mask)
{
    for (auto& c : cases)
        EXPECT_EQ (coloured ({ dest },
                             [&] (auto& d) {
                                 c.blend ({ d, *rowOf ({ base }), *rowOf ({ source }), *maskOf ({ mask }) });
                             })[0],
                   c.expected)
            << "case " << &c - cases.data();
}
}

TEST (FurtherBlends, OfOpaquePixelsThroughAFullMask)
{
    // The source's grey is 128.
    check (
        { { [] (Operands o) { blendSoftDodge (o.d, o.source, o.base); }, opaque (133, 100, 81) },
          { [] (Operands o) { blendReflect (o.d, o.source, o.base); }, opaque (209, 78, 25) },
          { [] (Operands o) { blendScreenColour (o.d, o.base, opaque (128)); }, opaque (227, 177, 147) },
          { [] (Operands o) { blendOverlayThroughMask (o.d, o.base, o.source, o.mask); }, opaque (173, 100, 60) },
          { [] (Operands o) { blendOverlayColourThroughMask (o.d, o.base, o.mask, opaque (64)); },
            opaque (173, 50, 20) },
          { [] (Operands o)
            { blendOverlayByLuminanceThroughMask (o.d, o.base, *rowOf ({ opaque (0, 92, 0) }), o.mask); },
            opaque (173, 50, 20) },
          { [] (Operands o) { o.d.blendOverlayByGreyDistance (o.base, o.source, 1, 128); }, opaque (10) },
          { [] (Operands o) { o.d.blendOverlayByGreyDistance (o.base, o.source, 1, 383); }, opaque (173, 100, 60) },
          { [] (Operands o) { blendGreyDodgeThroughMask (o.d, o.base, o.source, o.mask); }, opaque (255, 200, 80) },
          { [] (Operands o) { blendGreyBurnThroughMask (o.d, o.base, o.source, o.mask); }, opaque (172, 22, 0) },
          { [] (Operands o) { o.d.blendGreyLinearLightThroughMask (o.base, o.source, o.mask, 1); },
            opaque (213, 111, 40) },
          { [] (Operands o) { blendGreyLinearLightLuminosityThroughMask (o.d, o.base, o.source, o.mask); },
            opaque (186, 95, 35) },
          { [] (Operands o) { blendLinearLightThroughMask (o.d, o.base, o.source, o.mask); }, opaque (182, 111, 120) },
          { [] (Operands o) { blendGreyLight (o.d, o.base, o.source, 1); }, opaque (231, 180, 147) },
          { [] (Operands o) { blendLightMap (o.d, o.base, o.source, 0); }, opaque (172, 100, 52) },
          { [] (Operands o) { blendLightMap (o.d, o.base, o.source, 1); }, opaque (130, 100, 65) },
          { [] (Operands o) { multiplyThroughMaskWithStrength (o.d, o.base, o.source, o.mask, 1); },
            opaque (49, 49, 29) },
          { [] (Operands o) { o.d.multiplySquaredThroughMask (o.base, o.source, o.mask, 1); }, opaque (9, 9, 3) },
          { [] (Operands o) { o.d.multiplyThroughMask (o.base, o.mask, 1); }, opaque (8, 4, 2) },
          { [] (Operands o) { multiplyColourThroughMask (o.d, o.base, o.mask, opaque (128)); }, opaque (100, 50, 20) },
          { [] (Operands o) { colorBurnThroughMask (o.d, o.base, *maskOf ({ 200 }), 1); }, opaque (184, 57, 0) },
          { [] (Operands o) {
               o.d.softLightInto (*rowOf ({ opaque (128) }), *rowOf ({ { 9, 0, 0, 255 } }));
           },
            { 9, 1, 1, 254 } },
          { [] (Operands o) { o.d.softLightColourByMaskInto (*rowOf ({ opaque (128) }), o.mask, opaque (0)); },
            opaque (1) } },
        opaque (10), opaque (200, 100, 40), opaque (64, 128, 192), 255);
}

TEST (FurtherBlends, StrengthsAreMixedInSinglePrecision)
{
    SxImageRgbaBytes result (256, 256), base (256, 256);
    const SxImageAlphaByte mask (256, 256);

    for (int i = 0; i < 65536; ++i)
    {
        base.pixels[i] = result.pixels[i] = opaque (i / 256);
        mask.pixels[i] = (uint8) (i % 256);
    }

    const float strength = 0.37f;
    const SxImageAlphaByte whole (256, 256);
    std::fill_n (whole.pixels, whole.getNumPixels(), 255);
    multiplyByMaskWeighted (result, base, mask, &whole, strength);

    for (int i = 0; i < 65536; ++i)
    {
        const int b = i / 256, darkened = (2 * b * (i % 256) + 255) / 510;
        const float mixed = (float) b * (1 - strength) + (float) darkened * strength;
        ASSERT_EQ (result.pixels[i].red, b == darkened ? b : (int) mixed) << i;
    }
}

TEST (FurtherBlends, TheVectorCodeGivesTheWholeNumberFormulasForAllPairs)
{
    SxImageRgbaBytes first (256, 256), second (256, 256), result (256, 256);
    const SxImageAlphaByte mask (256, 256);
    std::fill_n (mask.pixels, mask.getNumPixels(), 255);

    for (int i = 0; i < 65536; ++i)
    {
        first.pixels[i] = opaque (i / 256);
        second.pixels[i] = opaque (i % 256);
    }

    const auto expectEverywhere = [&] (const char* name, int (*formula) (int, int))
    {
        for (int i = 0; i < 65536; ++i)
            ASSERT_EQ (result.pixels[i], opaque (jlimit (0, 255, formula (i / 256, i % 256)))) << name << " at " << i;
    };

    blendReflect (result, first, second);
    expectEverywhere ("reflect", [] (int a, int c) { return a == 255 ? 255 : c * c / (255 - a); });

    blendSoftDodge (result, first, second);
    expectEverywhere ("soft dodge", [] (int a, int c)
                      { return a + c >= 256 ? (a * 128 - 32640) / c + 255 : (a == 255 ? 255 : c * 128 / (255 - a)); });

    blendLinearLightThroughMask (result, first, second, mask);
    expectEverywhere ("linear light",
                      [] (int b, int s)
                      {
                          const int burnt = jmax (0, 255 * b - (255 - b) * (255 - s)) / 255;
                          return ((255 - s) * burnt + s * jmin (255, b * 256 / (256 - s))) / 255;
                      });

    result.copyPixelsFrom (second);
    SxImageRgbaBytes base (first);
    result.softLightDuotoneMix (base, 0, {}, 0);
    expectEverywhere ("duotone",
                      [] (int b, int s)
                      {
                          const auto lit = [] (int h, int g) {
                              return jlimit (0, 255,
                                             g > 127 ? h + h * (2 * g - 255) / 510
                                                     : (255 * h - (255 - h) * (255 - 2 * g)) / 255);
                          };
                          return (b + lit (lit (b, s), lit (b, s))) / 2;
                      });

    result.softLightInto (first, second);
    expectEverywhere ("soft light",
                      [] (int b, int s)
                      {
                          const auto times = [] (int x, int y) { return (int) std::lround (x * y / 255.0); };

                          for (int pass = 0; pass < 3; ++pass)
                              b = times (times (b, s), 255 - b) + times (255 - times (255 - b, 255 - s), b);

                          return b;
                      });
}

TEST (FurtherBlends, AnEmptyMaskLeavesTheDestinationOrGivesTheBase)
{
    check (
        { { [] (Operands o) { blendOverlayThroughMask (o.d, o.base, o.source, o.mask); }, opaque (10) },
          { [] (Operands o) { multiplyByMaskWeighted (o.d, o.base, o.mask, &o.mask, 1); }, opaque (10) },
          { [] (Operands o) { o.d.multiplySquaredThroughMask (o.base, o.source, o.mask, 1); }, opaque (10) },
          { [] (Operands o) { multiplyByMaskWeighted (o.d, o.base, o.mask, nullptr, 0.25f); }, opaque (150) },
          { [] (Operands o) { blendGreyLinearLightLuminosityThroughMask (o.d, o.base, o.source, o.mask); },
            opaque (200) },
          { [] (Operands o) { blendOverlayByLuminanceThroughMask (o.d, o.base, o.source, o.mask); }, opaque (200) } },
        opaque (10), opaque (200), opaque (64), 0);
}

TEST (FurtherBlends, AHalfTransparentSourceCountsHalf)
{
    check ({ { [] (Operands o) { blendLinearLightThroughMask (o.d, o.base, o.source, o.mask); }, opaque (206) },
             { [] (Operands o) { blendGreyDodgeThroughMask (o.d, o.base, o.source, o.mask); }, opaque (227) },
             { [] (Operands o) { blendGreyLight (o.d, o.base, o.source, 1); }, opaque (215) },
             { [] (Operands o) { blendLinearBurn (o.d, o.base, o.source); }, opaque (136) },
             { [] (Operands o) { blendAddByAlpha (o.d, *rowOf ({ opaque (20) }), o.source); }, opaque (84) },
             { [] (Operands o) { o.d.drawImageAt (o.source, 3, 3, -1, -1); }, opaque (163) },
             { [] (Operands o) {
                  o.d.drawMaskAt (o.mask, { 128, 128, 128, 128 }, 1, 1, 0, 0);
              },
               opaque (163) },
             { [] (Operands o) { o.d.drawImageAt (o.source, 1, 1, 1, 0); }, opaque (200) } },
           opaque (200), opaque (200), { 128, 128, 128, 128 }, 255);
}

TEST (FurtherBlends, HueAndSaturationComeFromTheFirstPicture)
{
    const auto hues = rowOf ({ opaque (0, 0, 200) }), base = rowOf ({ opaque (90, 30, 30) });
    EXPECT_LE (
        largestGap (coloured ({ {} }, [&] (auto& d) { blendHslColor (d, *hues, *base); })[0], opaque (0, 0, 120)), 1);
    EXPECT_LE (
        largestGap (coloured ({ {} }, [&] (auto& d) { blendHslColorOnBase (d, *hues, *base); })[0], opaque (0, 0, 120)),
        1);
    EXPECT_LE (largestGap (coloured ({ {} }, [&] (auto& d) { blendHslHue (d, *hues, *base); })[0], opaque (30, 30, 90)),
               1);
}

TEST (PixelHsl, FollowsTheFormulasThereAndBack)
{
    for (uint32 colour = 0; colour < 1 << 24; colour += 7)
    {
        SxRgbaPixel pixel (9, (uint8) (colour >> 16), (uint8) (colour >> 8), (uint8) colour);
        const int r = pixel.red, g = pixel.green, b = pixel.blue;
        const int high = jmax (r, g, b), low = jmin (r, g, b), l = (high + low) / 2;
        const auto chroma = (float) jmax (1, high - low);
        const float angle = 42.5f
                            * (high == r   ? (g - b) / chroma
                               : high == g ? (b - r) / chroma + 2
                                           : (r - g) / chroma + 4);
        const int h = (int) (angle < 0 ? angle + 255 : angle);
        const int s = (high - low) * 255 / jmax (1, l < 128 ? high + low : 511 - high - low);

        pixel.rgbToHsl();
        ASSERT_EQ (pixel, SxRgbaPixel (9, (uint8) h, (uint8) l, (uint8) s)) << colour;

        // Where the true value is a whole level, the doubles may fall just below it.
        const double top = l < 128 ? (s + 255.0) * l / 65025 : (l + s - l * s / 255.0) / 255;
        const auto channel = [&] (int hue) { return (uint8) hueToChannel (l / 127.5 - top, top, hue); };
        pixel.hslToRgb();
        ASSERT_LE (largestGap (pixel, { 9, channel (h + 85), channel (h), channel (h - 85) }), 1) << colour;
    }
}

TEST (FurtherBlends, OfSinglePixelsAndMasks)
{
    SxRgbaPixel p;
    hardLightPixelOver (p, opaque (64, 200, 0), { 51, 100, 100, 100 });
    EXPECT_LE (largestGap (p, { 51, 50, 189, 0 }), 1);
    dodgePixelByValue (p, { 9, 100, 200, 0 }, 128);
    EXPECT_EQ (p, SxRgbaPixel (9, 200, 255, 0));

    const auto source = maskOf ({ 200, 64 });
    EXPECT_EQ (filtered ({ 100, 200 }, [&] (auto& m) { screenMask (m, m, *source); }), (Levels { 221, 213 }));
    EXPECT_EQ (filtered ({ 100, 200 }, [&] (auto& m) { hardLightMask (m, m, *source); }), (Levels { 189, 100 }));
    EXPECT_EQ (filtered ({ 100, 200 }, [&] (auto& m) { overlayMask (m, m, *source); }), (Levels { 156, 173 }));
    EXPECT_EQ (filtered ({ 100, 200 }, [&] (auto& m) { multiplyMask (m, m, *source); }), (Levels { 78, 50 }));
    EXPECT_EQ (filtered ({ 100, 200 }, [&] (auto& m) { m.lightenBy (m, *source, 1); }), (Levels { 178, 200 }));
}

TEST (FurtherBlends, FourPicturesGlowAndDuotone)
{
    const auto flat = [] (int grey) { return rowOf (std::vector (5, opaque (grey))); };
    const auto result = flat (0);
    result->blendFourByMask (*flat (30), *flat (200), *flat (100), *maskOf ({ 0, 64, 128, 255, 32 }));
    EXPECT_EQ (levelsOf (SxImageAlphaByte (*result)),
               (Levels { 0, 100, 199, 30, 50 })); // 128 is one step past the middle

    const auto glowing = [] (int grey)
    { return coloured ({ opaque (grey) }, [] (auto& p) { p.addGlow (opaque (9, 8, 7), 0.25f, 2, 1); })[0]; };
    EXPECT_EQ (glowing (127), opaque (127));
    EXPECT_EQ (glowing (192), opaque (9, 8, 7));

    // White makes 100 into 150, that against itself into 163, and half of the change shows.
    const auto base = rowOf ({ opaque (100) });
    EXPECT_EQ (coloured ({ opaque (255) }, [&] (auto& p) { p.softLightDuotoneMix (*base, 0.5f, opaque (0), 0); })[0],
               opaque (115));
    EXPECT_EQ (base->pixels[0], opaque (131));
}

TEST (Stamping, APlaceBetweenPixelsRepeatsTheFirstColumn)
{
    const auto stamped = [] (float left)
    {
        return filtered ({ 10, 20, 30, 40, 50 },
                         [left] (auto& mask)
                         {
                             const auto picture = greysOf (mask);
                             picture->drawImageAt (*greysOf (*maskOf ({ 1, 2, 3 })), 3, 1, left, 0);
                             mask.assignGreyFromRgba (*picture);
                         });
    };

    EXPECT_EQ (stamped (1), (Levels { 10, 1, 2, 3, 50 }));
    EXPECT_EQ (stamped (0.5f), (Levels { 1, 1, 2, 3, 50 }));
    EXPECT_EQ (stamped (-1.5f), (Levels { 2, 3, 30, 40, 50 }));
    EXPECT_EQ (stamped (4.5f), (Levels { 10, 20, 30, 40, 1 }));
    EXPECT_EQ (stamped (1.0e30f), (Levels { 10, 20, 30, 40, 50 }));

    const auto own = greysOf (*maskOf ({ 10, 20, 30 }));
    own->drawImageAt (*own, 3, 1, 1, 0);
    EXPECT_EQ (levelsOf (SxImageAlphaByte (*own)), (Levels { 10, 10, 20 }));
}
