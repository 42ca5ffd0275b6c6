#include "dormant/gpu/GlTest.h"

#include "dormant/shading/relief/SxShading.h"

namespace
{
using Relief = GlTest;

/** 128 x 8, and 8 high from column 100 on. */
SxFloatPlane step()
{
    SxFloatPlane plane (128, 8);

    for (int y = 0; y < 8; ++y)
        std::fill_n (plane.getRowPointer (y) + 100, 28, 8.0f);

    return plane;
}

/** From the right, at 45 degrees, with hard black shadows. */
SxShading lightFromRight()
{
    SxShading shading;
    auto& light = *shading.lights[0];
    light.lightDirection = { 0, 0 };
    light.lightElevationLowerModifier = 0.5f;
    light.shadowStrength = 1;
    light.shadowRadius = 0;
    return shading;
}

/** The black columns of a white picture after the work. */
template <class Work>
Range<int> shadowOf (Work work, int width = 128)
{
    const auto picture = flatPicture (width, 8, grey (255));
    work (*picture);
    Range<int> columns;

    for (int x = 0; x < width; ++x)
        if (picture->getPixel (x, 4).red < 128)
            columns = columns.isEmpty() ? Range<int> (x, x + 1) : columns.withEnd (x + 1);

    return columns;
}

void expectColumns (Range<int> found, Range<int> expected)
{
    EXPECT_NEAR (found.getStart(), expected.getStart(), 1);
    EXPECT_EQ (found.getEnd(), expected.getEnd());
}
}

TEST_F (Relief, bumpLightingAgreesWithTheCpu)
{
    const auto source = scenePicture (60, 44);

    for (auto [width, height, scale] : { std::tuple (60, 44, 1.0f),
                                         { 60, 44, 2.0f },
                                         { 17, 13, 1.0f },
                                         { 17, 13, 2.0f },
                                         { getMaxTextureSize() + 1, 3, 2.0f } })
    {
        const auto bump =
            makeMask (width, height,
                      [] (int x, int y) { return 128 + roundToInt (90 * std::sin (0.7 * x) * std::cos (0.4 * y)); });
        const auto picture = copyOf (source), expected = copyOf (source);
        picture->bumpMapLightingDefaultOnGpu (*bump, scale, 10, 1, 1);
        expected->applyBumpLight (*bump, nullptr, scale, -45, 55, 10, 0, 0);
        EXPECT_GT (difference (expected, source), 20);
        EXPECT_LE (difference (picture, expected), 2) << width << " " << scale;
    }

    const auto ridge = makeMask (60, 44, [] (int x, int) { return 255 - 8 * std::abs (x - 30); });
    const auto picture = flatPicture (60, 44, grey (128));
    picture->bumpMapLightingOnGpu (*ridge, 1, -90, 55, 30, 1, 0);
    EXPECT_GT (picture->getPixel (10, 20).red, 140);
    EXPECT_EQ (picture->getPixel (50, 20), grey (128));
}

TEST_F (Relief, aStepsShadowHasTheLengthOfTheCpuMarch)
{
    const auto shading = lightFromRight();

    // 100 steps of 8 * 0.1 * 0.375 pixels, and 50 steps of 8 * 0.15 * 4 / 8.
    expectColumns (shadowOf ([&] (auto& p) { p.shadowPaperOnGpu (step(), shading, 5, 0.375f); }), { 70, 100 });
    expectColumns (shadowOf ([&] (auto& p) { shading.castReliefShadowsBlurred (p, nullptr, step(), 4); }), { 70, 100 });
    expectColumns (shadowOf ([&] (auto& p) { p.shadowPaperOnGpu (step(), shading, 0, 0.375f); }, 256), { 141, 200 });

    const auto onCpu = shadowOf ([&] (auto& p) { shading.renderShadowPaper (p, nullptr, step(), step(), 4); });
    expectColumns (onCpu, { 78, 100 });
    const auto onGpu = shadowOf ([&] (auto& p) { p.shadowPaperDualDepthOnGpu (step(), step(), shading, 0, 4); });
    expectColumns (onGpu, onCpu);

    // A second sheet alone, half as high, ends its shadow half as far away.
    auto low = step(), ground = step();
    std::transform (low.pixels, low.pixels + low.getNumPixels(), low.pixels, [] (float h) { return h / 2; });
    ground.fill (0);
    ground.pixels[0] = 8;
    EXPECT_NEAR (shadowOf ([&] (auto& p) { p.shadowPaperDualDepthOnGpu (ground, low, shading, 0, 4); }).getStart(), 89,
                 1);
}

TEST_F (Relief, aMirroredReliefCastsTheMirroredShadow)
{
    using Work = std::function<void (SxImageRgbaBytes&, const SxFloatPlane&, const SxShading&)>;
    const Work casts[] = { [] (auto& p, auto& h, auto& s) { p.shadowPaperOnGpu (h, s, 0, 0.4f); },
                           [] (auto& p, auto& h, auto& s) { p.shadowPaperDualDepthOnGpu (h, h, s, 0, 20); },
                           [] (auto& p, auto& h, auto& s) { p.dropShadowOnGpu (h, s, 9, 0); },
                           [] (auto& p, auto& h, auto& s) { s.castReliefShadowsBlurred (p, nullptr, h, 8); },
                           [] (auto& p, auto& h, auto& s) { s.castReliefShadowsTolerant (p, nullptr, h, 20); },
                           [] (auto& p, auto& h, auto& s) { s.renderShadowPaper (p, nullptr, h, h, 20); } };

    const auto hills = [] (int x, int y)
    { return (float) (2 + std::sin (x * 0.11) + std::cos (y * 0.2) + (x > 60 && x < 75 && y > 20 ? 4 : 0)); };
    const auto ground = [] (int x, int) { return x > 40 && x < 55 ? SxRgbaPixel() : grey (255); };

    for (size_t cast = 0; cast < std::size (casts); ++cast)
    {
        for (float azimuth : { 0.0f, 0.1f, 0.5f })
        {
            auto shading = lightFromRight();
            const auto shadowed = [&] (const auto& place, float lightAzimuth)
            {
                SxFloatPlane heights (96, 40);
                const auto picture = makePicture (96, 40,
                                                  [&] (int x, int y)
                                                  {
                                                      const auto from = place (x, y);
                                                      heights.getRowPointer (y)[x] = hills (from.x, from.y);
                                                      return ground (from.x, from.y);
                                                  });
                shading.lights[0]->lightDirection.azimuth = lightAzimuth;
                casts[cast](*picture, heights, shading);
                return picture;
            };

            const auto plain = shadowed ([] (int x, int y) { return Point<int> (x, y); }, azimuth);
            const auto across = shadowed ([] (int x, int y) { return Point<int> (95 - x, y); }, 0.5f - azimuth);
            const auto down = shadowed ([] (int x, int y) { return Point<int> (x, 39 - y); }, -azimuth);
            EXPECT_GT (difference (plain, makePicture (96, 40, ground)), 200) << cast;
            across->flip (true);
            EXPECT_EQ (difference (plain, across), 0) << cast << " " << azimuth;
            down->flip (false);
            EXPECT_EQ (difference (plain, down), 0) << cast << " " << azimuth;
        }
    }
}

TEST_F (Relief, noReliefOrNoLightCastsNoShadow)
{
    auto dark = lightFromRight();
    dark.clearLights();

    for (auto& [heights, shading] : { std::pair (SxFloatPlane (128, 8, 3.0f), lightFromRight()), { step(), dark } })
    {
        const auto picture = flatPicture (128, 8, grey (255));
        picture->shadowPaperOnGpu (heights, shading, 0, 1);
        picture->shadowPaperDualDepthOnGpu (heights, heights, shading, 0, 1);
        picture->dropShadowOnGpu (heights, shading, 1, 1);
        shading.castReliefShadowsBlurred (*picture, nullptr, heights, 1);
        EXPECT_EQ (difference (picture, flatPicture (128, 8, grey (255))), 0);
    }
}

TEST_F (Relief, dropShadowsLieBehindThePictureInTheOrderOfTheLights)
{
    auto shading = lightFromRight();
    shading.lights.push_back (std::make_unique<SxLight> (*shading.lights[0]));
    shading.lights[0]->shadowColor = { 255, 255, 0, 0 };
    shading.lights[0]->shadowStrength = 0.4f;
    shading.lights[0]->shadowHeight = 15; // lifts by 3.5: 100 steps of 3.5 * 0.1 * 4 / 8 pixels
    shading.lights[1]->shadowHeight = 30;
    shading.lights[1]->shadowColor = { 255, 0, 0, 255 };

    for (int planeWidth : { 128, 64 })
    {
        const auto picture = makePicture (128, 8, [] (int x, int) { return x >= 100 ? grey (9) : SxRgbaPixel(); });
        picture->dropShadowOnGpu (SxFloatPlane (planeWidth, 8), shading, 4, 0);
        EXPECT_EQ (picture->getPixel (105, 4), grey (9));
        EXPECT_LE (difference (picture->getPixel (86, 4), { 255, 102, 0, 153 }), 1);
        EXPECT_EQ (picture->getPixel (70, 4), SxRgbaPixel (255, 0, 0, 255));
        EXPECT_EQ (picture->getPixel (62, 4).alpha, 0);
    }
}
