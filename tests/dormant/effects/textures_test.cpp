#include "Rasters.h"

#include "dormant/effects/mosaic/MosaicLattice.h"
#include "dormant/effects/neighbourhood/OilPaint.h"
#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/noise/SxFractalNoise.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/textures/Emboss.h"
#include "dormant/effects/textures/GreyTextures.h"
#include "dormant/effects/textures/Halftone.h"
#include "dormant/effects/textures/SxDisplacementField.h"
#include "support/TestPack.h"

#include <numeric>

namespace
{
double meanOf (const SxImageAlphaByte& mask)
{
    return std::accumulate (mask.pixels, mask.pixels + mask.getNumPixels(), 0.0) / (double) mask.getNumPixels();
}

SxRef<SxImageRgbaBytes> flatPicture (int side, int grey)
{
    return greysOf (*drawMask (side, side, [=] (int, int) { return grey; }));
}
}

TEST (Grain, IsValueNoiseWhileCellsAreLargerThanPixels)
{
    SxFractalNoise noise (4);
    noise.setDivisor (20);
    noise.setOctaveCount (3);
    SxImageAlphaByte grain (70, 40), lower (70, 10);
    grain.fillGrainOctaves (30, 1, 3, 0.5f, 4);
    EXPECT_LE (largestGap (grain, *drawMask (70, 40,
                                             [&] (int x, int y)
                                             { return 255 * noise.sample ((float) x / 2, (float) y / 2); })),
               1);

    grain.generateGrain (15, 1, 4);
    lower.fillGrain (15, 1, 4, { 0, 30 });
    EXPECT_TRUE (std::equal (lower.pixels, lower.pixels + 700, grain.getRowPointer (30)));

    // Each colour has the grain of a seed of its own.
    const auto picture = greysOf (*drawMask (70, 10, [] (int, int) { return 127; }));
    picture->addColourGrain (15, 1, 4, 1);

    for (int channel = 1; channel <= 3; ++channel)
    {
        SxImageAlphaByte own (70, 10);
        picture->extractChannel (own, channel);
        lower.fillValueNoise (15, 1, 3 + channel);
        EXPECT_EQ (largestGap (own, lower), 0);
    }
}

TEST (Grain, IsAddedAround127)
{
    const auto grain = maskOf ({ 127, 167, 0 });
    EXPECT_EQ (filtered ({ 100, 100, 100 }, [&] (auto& m) { m.applyGrain (grain.get(), 0, 0, 0, 0.5f); }),
               (Levels { 100, 120, 50 }));
    EXPECT_EQ (coloured (std::vector (3, opaque (100)), [&] (auto& p) { p.applyGrain (grain.get(), 0, 0, 0, 0.5f); }),
               (std::vector { opaque (100), opaque (120), opaque (36) }));
    EXPECT_EQ (opaque (100).addGrainPerChannel (127, 167, 0, 0.5f), opaque (100, 120, 50));
    EXPECT_EQ (opaque (100).addGrain (167, 1), opaque (140));
}

TEST (Textures, ComeFromThePackOrAreDrawnWithoutASeam)
{
    for (auto* name : { "Canvas", "Fibers", "GrainF_t", "Gouche1", "Gouche4", "Realism-1", "Realism-4" })
    {
        const auto texture = loadGreyTexture ("Any", name);
        const auto stepAt = [&] (int x)
        {
            return meanOf (*drawMask (
                1, 512,
                [&] (int, int y) { return std::abs (pixelAt (*texture, x % 512, y) - pixelAt (*texture, x - 1, y)); }));
        };
        EXPECT_NEAR (meanOf (*texture), 128, 30) << name;
        EXPECT_GT (stepAt (256), 1) << name;
        EXPECT_LT (stepAt (512), 2 * stepAt (256)) << name;
    }

    EXPECT_EQ (loadGreyTexture ("Any", "Gouche5"), nullptr);

    const TestPack pack ({ { "Papers", { { "Fibers.png", toPng (plainImage (2, 2, Colour (128, 128, 128))) } } } });
    EXPECT_EQ (filtered ({ 19, 20, 49, 50 }, [] (auto& m) { m.applyFibreToneCurve(); }),
               (Levels { 183, 193, 130, 128 }));
    EXPECT_EQ (filtered ({ 10, 20, 200 }, [] (auto& m) { m.applyFibres ("Papers", 0.5f); }), (Levels { 24, 96, 64 }));
}

TEST (Textures, DisplaceScatterAndErode)
{
    // Level 64 is a quarter turn, and a quarter of the strength.
    const auto row = greysOf (*maskOf ({ 1, 2, 3, 4 }));
    SxImageRgbaBytes::displaceByTexture (*row, *row, *maskOf ({ 64 }), 1, 9);
    EXPECT_EQ (levelsOf (SxImageAlphaByte (*row)), (Levels { 1, 2, 1, 2 }));

    const auto columns = drawMask (60, 20, [] (int x, int) { return x; });
    SxImageAlphaByte scattered (60, 20), again (60, 20);
    SxImageAlphaByte::scatterInto (*columns, scattered, 6, 1);
    SxImageAlphaByte::scatterInto (*columns, again, 6, 1);
    EXPECT_EQ (largestGap (scattered, *columns), 3);
    EXPECT_EQ (largestGap (scattered, again), 0);
    again.scatterPixels (0, 1);
    EXPECT_EQ (largestGap (scattered, again), 0);

    const auto bar = drawMask (60, 1, [] (int x, int) { return x >= 10 && x < 40 ? 255 : 0; });
    const auto eaten = [] (float x) { return (int) std::ceil (SxFractalNoise (2).sample (x / 4, 0) * 16 / 2); };
    SxImageAlphaByte::erodeEdgesWithNoise (*bar, *bar, 4, 2, 16);
    EXPECT_EQ (bar->getBoundsAboveThreshold (0), SxRect ((float) (10 + eaten (10)), 0, (float) (39 - eaten (39)), 0));
}

TEST (Textures, EmbossHelpers)
{
    EmbossLight light;
    initEmbossLight (light, 180, 45, 0.2f);
    EXPECT_EQ ((Levels { light.lx, light.ly, light.lz, light.nz2, light.nzLz }),
               (Levels { -180, 0, 180, 2340900, 275400 }));

    uint8 colours[] { 255, 0, 0, 255, 255, 255, 255, 51 }, greys[] { 100, 255, 100, 51 };
    convertRowToHeights (colours, 2, 3, true, light.heightTable);
    convertRowToHeights (greys, 2, 1, true, light.heightTable);
    EXPECT_EQ ((Levels { colours[0], colours[1], greys[0], greys[1] }), (Levels { 54, 51, 100, 20 }));
}

TEST (Halftone, CoversAsMuchAsTheLevelSays)
{
    for (int spot = 0; spot < 5; ++spot)
    {
        for (int level : { 0, 64, 200, 255 })
        {
            const auto picture = flatPicture (96, level);
            applyHalftone (*picture, *picture, -8, 3, 1, spot, 0);
            EXPECT_NEAR (meanOf (SxImageAlphaByte (*picture)), level, level % 255 == 0 ? 0 : (spot == 2 ? 20 : 4))
                << spot;
        }
    }

    EXPECT_EQ (buildSpotCell (0, 3)[4], 8 * 255 / 9);
    EXPECT_EQ (buildSpotCell (2, 3), (std::vector<uint8> { 254, 127, 254, 127, 0, 127, 254, 127, 254 }));
    EXPECT_EQ (coloured ({ { 9, 127, 128, 0 } }, [] (auto& p) { thresholdDither (p, p, *maskOf ({ 127 })); })[0],
               SxRgbaPixel (9, 0, 255, 0));
}

TEST (OilPaint, TheCommonestIntensityWins)
{
    // In the middle 200 counts twice and 50 once, which gives it the weight 1 / 256.
    const std::vector row { opaque (200), SxRgbaPixel (9, 50, 50, 50), opaque (200) };
    EXPECT_EQ (coloured (row, [] (auto& p) { p.oilPaint (2); })[1], SxRgbaPixel (9, 199, 199, 199));

    const auto leftOnly = maskOf ({ 255, 0, 0, 255, 0, 0, 255, 0, 0 }, 3);
    EXPECT_LE (largestGap (coloured (row, [&] (auto& p) { p.applyWeightedMask (*leftOnly, 2); })[2], opaque (50)), 1);

    IntensityBins bins;
    bins.counts = { 4, 1 };
    bins.sums[1] = { 91, 0, 0 };
    SxRgbaPixel pixel;
    pickWeightedIntensityColour (bins, 0.5f, pixel);
    EXPECT_EQ (pixel.red, 30);
}

TEST (WarpBrush, EachModeMovesTheVectorsItsWay)
{
    const auto after = [] (int mode)
    {
        SxDisplacementField field (20, 20, { 2, 0 });
        SxBrush brush (16, 0);
        field.stampDab ({ 10, 10 }, { 10, 4 }, 1, brush, mode);
        return pixelAt (field, 14, 10);
    };

    // The twirls turn by 0.1 * 1.5 ^ 2.
    const Point<float> expected[] { { 1, 0 },           { 2, -3 },           { 1.6f, 0 }, { 2.4f, 0 },
                                    { 1.899f, 0.892f }, { 1.899f, -0.892f }, { 2, 0 } };

    for (int mode = 0; mode < 7; ++mode)
        EXPECT_LT (after (mode).getDistanceFrom (expected[mode]), 0.001f) << mode;
}

TEST (Mosaic, GradientsSpansAndBevels)
{
    EXPECT_EQ (buildSmoothingKernel (1, 3), (Levels { 2, 34, 154, 255, 154, 34, 2 }));
    EXPECT_EQ (buildDerivativeKernel (1, 3), (Levels { -8, -69, -154, 0, 154, 69, 8 }));

    const auto picture = greysOf (*drawMask (10, 3, [] (int x, int) { return x < 5 ? 0 : 200; }));
    MosaicFrame frame { {}, *picture, nullptr, nullptr, 1, 0 };
    picture->computeEdgeGradientPlanes (1, nullptr, frame.gradients);
    const auto* strengths = frame.gradients.edgeStrength.getRowPointer (1);
    EXPECT_EQ (Levels (strengths, strengths + 10), (Levels { 5, 0, 3, 33, 100, 100, 33, 3, 0, 5 }));
    EXPECT_EQ (std::pair (frame.gradients.gradientX.pixels[4], frame.gradients.gradientY.pixels[4]),
               (std::pair<uint8, uint8> (228, 128)));

    const MosaicPolygon triangle { { 3, 0 }, { 9, 0 }, { 3, 3 } };
    averageTileColour (triangle, -10, frame);
    EXPECT_EQ (frame.tileColour, SxRgbaPixel (245, 78, 78, 78)); // four of nine pixels are light

    const std::vector edges { makeBevelEdge ({ 0, 5 }, { 0, 0 }, frame), makeBevelEdge ({ 9, 9 }, { 9, 9 }, frame) };
    EXPECT_EQ (
        (std::array { bevelShade (edges, 0.5f, 2, {}), bevelShade (edges, 3, 2, {}), bevelShade (edges, 5, 2, {}) }),
        (std::array { 0.25f, 0.0625f, 0.0f }));
}

TEST (Mosaic, TilesWithoutGroutCoverThePictureOnce)
{
    for (auto build : { buildSquareLattice, buildHexLattice, buildOctagonLattice, buildTriangleLattice })
    {
        const auto lattice = build (70, 50, 12);
        Plane<int> covers (70, 50);

        forEachPositionInOrder ({ -1, -1, lattice.latticeCols - 1, lattice.latticeRows - 1 },
                                [&] (int column, int row)
                                {
                                    for (auto& tile : lattice.tiles)
                                        MosaicSpans (lattice.getPolygon (tile, row, column))
                                            .forEachPixel (covers, [&] (int x, int y) { ++pixelAt (covers, x, y); });
                                });

        EXPECT_EQ (levelsOf (covers), Levels (70 * 50, 1));
    }
}

TEST (Mosaic, GroutShowsThePictureAndEdgesSplitTiles)
{
    const auto flat = flatPicture (200, 90);
    SxImageAlphaByte mask (200, 200);
    renderMosaicTiles (*flat, &mask, 20, 4, 1, true);
    EXPECT_NEAR (meanOf (SxImageAlphaByte (*flat)), 90 * (1 - 0.8 * 0.8), 1);
    pixelsOf (*flat, mask).inOrder ([] (SxRgbaPixel p, uint8 m) { ASSERT_TRUE (m == 0 || p == opaque (0)); });
    EXPECT_NEAR (meanOf (mask), 255 * 16 * 15 / 400, 3);

    // The step runs through the middle of a column of tiles.
    const auto step = greysOf (*drawMask (80, 80, [] (int x, int) { return x < 40 ? 20 : 220; }));
    renderMosaicTiles (*step, nullptr, 20, 2, 1, false);
    EXPECT_EQ (std::pair (step->getPixel (35, 40), step->getPixel (45, 40)), std::pair (opaque (20), opaque (220)));

    MosaicSettings unlit;
    unlit.lightAngle = INFINITY; // any shade, but no cast of a NaN
    renderMosaicTiles (*step, nullptr, unlit, flat.get());
}
