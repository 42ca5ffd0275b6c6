#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/watercolor/Watercolor.h"
#include "dormant/effects/noise/SxFractalNoise.h"

namespace
{
using Textures = GlTest;

Mask flatMask (int width, int height, int value)
{
    return makeMask (width, height, [value] (int, int) { return value; });
}

/** Each pixel says where it came from. */
Picture coordinates()
{
    return makePicture (128, 128, [] (int x, int y) { return SxRgbaPixel (255, (uint8) x, (uint8) y, 0); });
}

double meanSquaredMove (const Picture& picture)
{
    double sum = 0;

    for (int y = 8; y < 120; ++y)
        for (int x = 8; x < 120; ++x)
            sum += std::pow (picture->getPixel (x, y).red - x, 2) + std::pow (picture->getPixel (x, y).green - y, 2);

    return sum / (112 * 112);
}

double meanStep (const Mask& mask)
{
    double sum = 0;

    for (size_t i = 1; i < mask->getNumPixels(); ++i)
        sum += std::abs (mask->pixels[i] - mask->pixels[i - 1]);

    return sum / (double) mask->getNumPixels();
}
}

TEST_F (Textures, noiseIsCentredAndRoughensWithThePersistence)
{
    const auto noise = [] (float persistence, float seed)
    {
        auto mask = flatMask (128, 128, 3);
        mask->fractalNoiseOnGpu (3, persistence, seed);
        return mask;
    };

    const auto smooth = noise (-1, 0);
    EXPECT_NEAR (std::accumulate (smooth->pixels, smooth->pixels + 128 * 128, 0.0) / (128 * 128), 127.5, 8);
    EXPECT_GT (meanStep (smooth), 2);
    EXPECT_GT (meanStep (noise (1.5f, 0)), 1.5 * meanStep (smooth));
    EXPECT_NE (std::memcmp (noise (-1, 1)->pixels, smooth->pixels, 128), 0);

    const auto picture = flatPicture (128, 128, { 77, 100, 100, 100 }), coloured = copyOf (picture);
    picture->fractalNoiseOnGpu (3, 0.5f, -1, 0);
    coloured->fractalNoiseVariantOnGpu (3, 0.5f, -1, 0);
    EXPECT_GT (difference (coloured, picture), 20);

    for (int x = 0; x < 128; ++x)
    {
        const auto level = (uint8) (100 + (smooth->pixels[x] - 127.5) / 2 + 0.5);
        EXPECT_LE (difference (picture->getPixel (x, 0), { 77, level, level, level }), 1);
    }
}

TEST_F (Textures, scatteringMovesPixelsAsFarAsTheCpuDoesUnlessEdgesHoldThem)
{
    // Each axis moves by an even share of the radius times a sine: radius^2 / 3 in all, and 1 / 6 for the rounding.
    const auto scattered = [] (auto work)
    {
        auto picture = coordinates();
        work (*picture);
        return picture;
    };

    const auto diffused = scattered ([] (auto& p) { p.diffuseOnGpu (48, 1, 0); });
    EXPECT_NEAR (meanSquaredMove (diffused), 36 / 3.0 + 1 / 6.0, 0.5);
    EXPECT_NEAR (meanSquaredMove (scattered ([] (auto& p) { p.scatterPixels (6, 1); })), meanSquaredMove (diffused), 4);
    EXPECT_EQ (difference (diffused, coordinates()), 6);
    EXPECT_NEAR (
        meanSquaredMove (scattered ([] (auto& p) { p.edgeDiffuseOnGpu (*flatMask (128, 128, 128), 48, 0, 1); })),
        9 / 3.0 + 1 / 6.0, 0.3);
    EXPECT_EQ (
        meanSquaredMove (scattered ([] (auto& p) { p.edgeJitterOnGpu (*flatMask (128, 128, 255), 48, 1, 0, 2); })), 0);

    const auto jittered = scattered (
        [] (auto& p)
        { p.edgeJitterOnGpu (*makeMask (128, 128, [] (int x, int) { return x < 64 ? 0 : 60; }), 48, 0.1f, 0, 1); });
    EXPECT_GT (meanSquaredMove (jittered), 5);

    for (int y = 0; y < 128; ++y)
        EXPECT_LT (jittered->getPixel (63, y).red, 64);
}

TEST_F (Textures, theNoiseMovesAnOutline)
{
    // Sigma 16 in one pass makes a ramp of 17 pixels of a step: a level of noise is 1 / 15 pixel.
    for (auto [first, second, outline] : { std::tuple (128, 128, 32), { 204, 128, 37 }, { 128, 51, 27 } })
    {
        const auto mask = makeMask (64, 4, [] (int x, int) { return x < 32 ? 0 : 255; });
        mask->dualNoiseMapRoughenOnGpu (*flatMask (64, 4, first), *flatMask (64, 4, second), 0, 16, 16);
        EXPECT_NEAR (std::count_if (mask->pixels, mask->pixels + 64, [] (int v) { return v < 128; }), outline, 1);
    }

    for (bool hard : { false, true })
    {
        const auto mask = makeMask (64, 4, [] (int x, int) { return x < 32 ? 0 : 255; });
        mask->noiseMapRoughenOnGpu (*flatMask (64, 4, 128), 0, 16, hard);
        EXPECT_EQ (std::count (mask->pixels, mask->pixels + 64, 0) + std::count (mask->pixels, mask->pixels + 64, 255)
                       == 64,
                   hard);
    }
}

TEST (RoughenImage, isTheFractalNoiseOfItsSettings)
{
    SxFractalNoise noise (5);
    noise.setDivisor (5);
    noise.setPeriod (20);
    noise.setGain (0.75f);

    for (int height : { 1, 21 })
    {
        SxImageAlphaByte mask (40, height);
        mask.generateRoughenImage (30, 2, 5);

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < 40; ++x)
                ASSERT_NEAR (mask.getRowPointer (y)[x], 255 * noise.sample ((float) x / 4, (float) y / 4), 1.5)
                    << x << " " << y;
    }
}

TEST_F (Textures, watercolorTintsEachRegionAndLeavesBarePaperWhite)
{
    const std::vector<SxRgbaPixel> palette { { 255, 255, 102, 102 }, { 255, 51, 51, 204 } };
    const auto indices = makePicture (120, 24, [] (int x, int) { return SxRgbaPixel ((uint8) (x / 40), 0, 0, 0); });
    const auto flow = flatPicture (2, 2, { 0, 255, 0, 0 }), painting = copyOf (indices);
    const auto at = [] (const Mask& mask, int x) { return (int) mask->getRowPointer (12)[x]; };

    for (float band : { 1.0f, 0.0f })
    {
        const auto regions = watercolorRegionsOnGpu (*indices, palette, 4, band, 0, false, 4);

        for (auto [x, brightness, id] : { std::tuple (20, 255, 0), { 60, 153, 1 }, { 100, 72, 2 } })
        {
            EXPECT_NEAR (at (regions.brightness, x), brightness, 1);
            EXPECT_NEAR (at (regions.secondBrightness, x), id == 0 ? 0 : brightness, 1);
            EXPECT_EQ (at (regions.colourIds, x), id);
        }

        painting->watercolorWetRenderOnGpu (*flow, *regions.brightness, *regions.colourIds, *regions.secondBrightness,
                                            palette, 0, 0, 1, 0, 1);
    }

    // A wash is its colour to some power, the density, which lies around 0.8.
    const auto densityOf = [] (int painted, int colour)
    { return std::log (painted / 255.0) / std::log (colour / 255.0); };
    const auto pink = painting->getPixel (60, 12), blue = painting->getPixel (100, 12);
    EXPECT_EQ (painting->getPixel (20, 12), grey (255));
    EXPECT_EQ (pink, SxRgbaPixel (255, 255, pink.green, pink.green));
    EXPECT_NEAR (densityOf (pink.green, 102), 0.8, 0.4);
    EXPECT_NEAR (densityOf (blue.red, 51), 0.8, 0.4);
    EXPECT_NEAR (densityOf (blue.blue, 204), densityOf (blue.red, 51), 0.05);

    const auto bare = watercolorRegionsOnGpu (*indices, {}, 4, 0, 0, false, 4);
    painting->watercolorWetRenderOnGpu (*flow, *bare.brightness, *bare.colourIds, *bare.secondBrightness, {}, 1, 0, 1,
                                        1, 1);
    EXPECT_EQ (at (bare.brightness, 60), 255);
    EXPECT_EQ (difference (painting, flatPicture (120, 24, grey (255))), 0);
}
