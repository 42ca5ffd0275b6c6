#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/filters/Composites.h"
#include "dormant/gpu/filters/FlowFilters.h"
#include "dormant/gpu/filters/ToneFilters.h"

using Tones = GlTest;

TEST_F (Tones, compositesFollowTheirFormulas)
{
    using Blend = std::function<void (SxImageRgbaBytes&, const SxImageRgbaBytes&, float)>;
    const Blend overlay = [] (auto& p, auto& o, float s) { p.overlayOnGpu (&o, s); };
    const Blend multiply = &SxImageRgbaBytes::overlayMultiplyOnGpu, lighten = &SxImageRgbaBytes::lightenOnGpu,
                burn = &SxImageRgbaBytes::vividLightColorBurnOnGpu;
    const Blend tint = [] (auto& p, auto& o, float s) { p.ravelleCompositeOnGpu (o, 0, s); };
    const Blend unknownTint = [] (auto& p, auto& o, float s) { p.ravelleCompositeOnGpu (o, 1, s); };
    const Blend masked = [] (auto& p, auto& o, float s)
    { p.maskBlendOnGpu (o, *makeMask (5, 4, [] (int, int) { return 204; }), s); };

    const SxRgbaPixel base (255, 51, 153, 204), other (255, 102, 51, 204); // 0.2, 0.6, 0.8 and 0.4, 0.2, 0.8

    const std::tuple<Blend, SxRgbaPixel, SxRgbaPixel, float, SxRgbaPixel> cases[] = {
        { overlay, base, other, 1, { 255, 41, 92, 235 } },
        { overlay, base, other, 0, base },
        { multiply, base, other, 0.5f, { 255, 35, 89, 190 } },
        { lighten, base, other, 0.75f, { 255, 77, 153, 204 } },
        { lighten, base, { 0, 1, 2, 3 }, 1, { 0, 1, 2, 3 } },
        { burn, base, other, 0.2f, { 255, 0, 41, 217 } },
        { burn, base, { 0, 0, 255, 0 }, 0, base },
        { tint, grey (51), other, 1, { 255, 41, 20, 82 } },
        { tint, grey (204), other, 0.5f, { 255, 199, 189, 219 } },
        { tint, { 51, 255, 255, 255 }, { 204, 9, 9, 9 }, 1, { 102, 255, 255, 255 } },
        { unknownTint, base, other, 1, base },
        { masked, base, other, 0.5f, { 255, 82, 92, 204 } },
    };

    for (auto& [blend, below, above, strength, expected] : cases)
    {
        const auto picture = flatPicture (5, 4, below);
        blend (*picture, *flatPicture (2, 3, above), strength);
        EXPECT_LE (difference (picture->getPixel (4, 3), expected), 1)
            << testing::PrintToString (picture->getPixel (4, 3)) << testing::PrintToString (expected);
    }

    const auto picture = flatPicture (2, 2, base);
    picture->overlayOnGpu (nullptr, 1);
    EXPECT_EQ (picture->getPixel (0, 0), base);

    SxGpuComposite plain;
    plain.init();
    EXPECT_EQ (filtered (picture, plain)->getPixel (0, 0), SxRgbaPixel (255, 0, 0, 255));
}

TEST_F (Tones, toneAmountsAreNeutralAtZero)
{
    const SxRgbaPixel colour (90, 51, 102, 204);

    for (auto [saturation, contrast, gamma, expected] : { std::tuple (0.0f, 0.0f, 0.0f, colour),
                                                          { -1, 0, 0, { 90, 102, 102, 102 } },
                                                          { 0, -0.5f, 0, { 90, 89, 115, 166 } },
                                                          { 0, 0, 1, { 90, 114, 161, 228 } } })
    {
        const auto picture = flatPicture (1, 1, colour);
        picture->saturateContrastGammaOnGpu (saturation, contrast, gamma, { 0, 0.5f, 0.25f, 0.25f });
        EXPECT_EQ (picture->getPixel (0, 0), expected);
    }

    SxGpuContrastFilter doubling;
    doubling.init();
    EXPECT_LE (difference (filtered (flatPicture (1, 1, colour), doubling)->getPixel (0, 0), { 90, 0, 77, 255 }), 1);
}

TEST_F (Tones, aLookupMapsEachColour)
{
    const auto level = [] (int index) { return (uint8) roundToInt (index * 255 / 63.0); };
    const auto rotation = makePicture (
        512, 512,
        [&] (int x, int y) { return SxRgbaPixel (255, level (y % 64), level (y / 64 * 8 + x / 64), level (x % 64)); });
    const auto source = randomPicture (32, 32, false), picture = copyOf (source);

    picture->applyLookupTableOnGpu (*rotation, 0);
    EXPECT_EQ (difference (picture, source), 0);
    picture->applyLookupTableOnGpu (*rotation, 1);
    EXPECT_LE (difference (picture, makePicture (32, 32,
                                                 [&] (int x, int y)
                                                 {
                                                     const auto p = source->getPixel (x, y);
                                                     return SxRgbaPixel (p.alpha, p.green, p.blue, p.red);
                                                 })),
               1);
}

TEST_F (Tones, labAgreesWithTheCpuConversions)
{
    const auto picture = randomPicture (128, 128, false), expected = copyOf (picture);
    picture->toLabBytesInto (*expected);
    picture->convertToLabOnGpu();
    EXPECT_LE (difference (picture, expected), 1);

    expected->fromLabBytes (*picture);
    picture->convertFromLabOnGpu();
    EXPECT_LE (difference (picture, expected), 1);
}

TEST_F (Tones, toneRangesSelectByLightness)
{
    // The greys whose lightness bytes are 0, 25, 26, 115, 128, 154, 229, 230 and 255.
    const int greys[] = { 0, 27, 28, 107, 119, 146, 226, 227, 255 };
    const auto picture = makePicture (9, 1, [&] (int x, int) { return grey (greys[x]); });
    const std::vector<int> expected[] = { { 255, 9, 0, 0, 0, 0, 0, 0, 0 },
                                          { 0, 0, 0, 63, 255, 0, 0, 0, 0 },
                                          { 0, 0, 0, 0, 0, 0, 0, 9, 255 },
                                          std::vector<int> (9, 7) };

    for (int kind = 0; kind < 4; ++kind)
    {
        const auto mask = makeMask (9, 1, [] (int, int) { return 7; });
        picture->toneRangeMaskOnGpu (*mask, 0, kind);
        EXPECT_EQ (std::vector<int> (mask->pixels, mask->pixels + 9), expected[kind]);
    }
}

TEST_F (Tones, aSecondPictureMayBeLongerThanATexture)
{
    const auto ramp = [] (int width)
    {
        return makePicture (width, 3,
                            [=] (int x, int)
                            {
                                const auto level = (uint8) ((int64) x * 255 / width);
                                return SxRgbaPixel (200, level, 90, (uint8) (255 - level));
                            });
    };
    const auto longRamp = ramp (getMaxTextureSize() + 1), shortRamp = ramp (1000), source = scenePicture (100, 5);
    const auto noMask = makeMask (100, 5, [] (int, int) { return 0; });

    const std::function<void (SxImageRgbaBytes&, const SxImageRgbaBytes&)> operations[] = {
        [&] (auto& p, auto& other) { p.maskBlendOnGpu (other, *noMask, 1); },
        [] (auto& p, auto& other) { p.overlayOnGpu (&other, 1); },
        [] (auto& p, auto& other) { p.lightenOnGpu (other, 1); },
        [] (auto& p, auto& other) { p.ravelleCompositeOnGpu (other, 0, 1); },
        [] (auto& p, auto& other) { p.anisotropicSmoothOnGpu (other, 5, 1, 1); },
    };

    for (auto& operation : operations)
    {
        const auto result = copyOf (source), expected = copyOf (source);
        operation (*result, *longRamp);
        operation (*expected, *shortRamp);
        EXPECT_GT (difference (expected, source), 20) << &operation - operations;
        EXPECT_LE (difference (result, expected), 3) << &operation - operations;
    }
}

TEST_F (Tones, masksLieWhereTheyBelongInWhicheverTile)
{
    const auto source = scenePicture (60, 44), other = randomPicture (9, 7),
               flow = flatPicture (2, 2, { 0, 255, 0, 0 });

    for (int width : { 60, 15 })
    {
        const auto mask = makeMask (width, 44, [=] (int x, int y) { return x * 120 / width + y * 3; });

        SxGpuMaskBlend blend;
        blend.init();
        blend.setSourceImage (other.get());
        blend.setMask (mask.get());
        blend.setStrength (1);
        SxGpuEdgeFlowEdgeAware smooth;
        smooth.setup (flow.get(), mask.get(), 4, 1, 1);

        const auto blended = copyOf (source), smoothed = copyOf (source), tiled = copyOf (source);
        blended->maskBlendOnGpu (*other, *mask, 1);
        EXPECT_TRUE (runGpuFilterTiled (tiled.get(), &blend, &blend, 0, 20));
        EXPECT_LE (difference (tiled, blended), 1) << width;

        tiled->copyPixelsFrom (*source);
        smoothed->edgeAwareEdgeFlowOnGpu (*flow, *mask, 4, 1, 1, 1);
        EXPECT_TRUE (runGpuFilterTiled (tiled.get(), &smooth, &smooth, 5, 20));
        EXPECT_LE (difference (tiled, smoothed), 1) << width;
    }
}
