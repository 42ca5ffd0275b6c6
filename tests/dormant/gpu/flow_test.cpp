#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/filters/StreamlineFilters.h"
#include "dormant/effects/cimg/TensorField.h"

namespace
{
using Flows = GlTest;

Picture dot()
{
    return makePicture (31, 31, [] (int x, int y) { return grey (x == 15 && y == 15 ? 252 : 0); });
}
Picture horizontalFlow() { return flatPicture (3, 2, { 0, 255, 0, 0 }); }

std::vector<int> reds (const Picture& picture, Point<int> from, Point<int> step, int count)
{
    std::vector<int> values;

    for (int i = 0; i < count; ++i)
        values.push_back (picture->getPixel (from.x + i * step.x, from.y + i * step.y).red);

    return values;
}

TensorField evenField (float a, float c)
{
    return { Plane<float> (4, 4, a), Plane<float> (4, 4), Plane<float> (4, 4, c) };
}
}

TEST_F (Flows, tensorsPointAlongStripes)
{
    for (double degrees : { 0, 20, 45, 90, 127, 160 })
    {
        const double alongX = std::cos (degreesToRadians (degrees)), alongY = std::sin (degreesToRadians (degrees));
        const auto picture = makePicture (
            48, 40,
            [&] (int x, int y) { return grey (128 + roundToInt (30 * std::sin (0.5 * (y * alongX - x * alongY)))); });
        picture->computeTensorsOnGpu (0, 8, true);

        for (int x = 10; x < 38; ++x)
        {
            const auto p = picture->getPixel (x, 20);
            EXPECT_NEAR (std::abs ((p.red - p.blue) * alongX + (p.green - p.alpha) * alongY), 255, 2) << degrees;
        }
    }

    const auto flat = flatPicture (30, 15, grey (90));
    flat->computeTensorsOnGpu (1, 4, false);
    EXPECT_EQ (difference (flat, flatPicture (1000, 500, {})), 0);
}

TEST_F (Flows, aDotSpreadsAlongTheFlowAlone)
{
    auto picture = dot();
    picture->anisotropicSmoothOnGpu (*horizontalFlow(), 3.9f, 1, 1);
    EXPECT_EQ (reds (picture, { 11, 15 }, { 1, 0 }, 9), std::vector<int> ({ 0, 36, 36, 36, 36, 36, 36, 36, 0 }));
    EXPECT_EQ (picture->getPixel (15, 14), grey (0));

    picture = dot();
    picture->edgeFlowOnGpu (*flatPicture (2, 2, { 255, 0, 0, 0 }), 0.4f, 1, 2);
    EXPECT_EQ (reds (picture, { 15, 12 }, { 0, 1 }, 7), std::vector<int> ({ 0, 84, 0, 84, 0, 84, 0 }));

    picture = dot();
    picture->anisotropicSmoothOnGpu (*flatPicture (2, 2, {}), 5, 1, 2);
    EXPECT_EQ (difference (picture, dot()), 0);
}

TEST_F (Flows, severalPassesLeaveNoComb)
{
    const auto line = makePicture (80, 5, [] (int x, int) { return grey (x == 40 ? 10 : 200); });
    const auto flow = horizontalFlow();
    const auto noEdges = makeMask (80, 5, [] (int, int) { return 0; });

    for (float scale : { 2.0f, 3.0f, 4.0f })
    {
        const auto smooth = copyOf (line), edgeFlow = copyOf (line), edgeAware = copyOf (line);
        smooth->anisotropicSmoothOnGpu (*flow, 5, scale, 3);
        edgeFlow->edgeFlowOnGpu (*flow, 5, 3, scale);
        edgeAware->edgeAwareEdgeFlowOnGpu (*flow, *noEdges, 5, 100, scale, 3);

        for (auto& picture : { smooth, edgeFlow, edgeAware })
            for (int x = 1; x < 80; ++x)
                EXPECT_NEAR (picture->getPixel (x, 2).red, picture->getPixel (x - 1, 2).red, 3) << scale << " " << x;
    }
}

TEST_F (Flows, edgesAndUnlikeColoursAreLeftOut)
{
    const auto spread = [] (int edgeAtDot, float sigma)
    {
        const auto picture = dot();
        picture->edgeAwareEdgeFlowOnGpu (*horizontalFlow(),
                                         *makeMask (31, 31, [=] (int x, int) { return x == 15 ? edgeAtDot : 0; }), 1,
                                         sigma, 1, 1);
        return picture->getPixel (16, 15).red;
    };

    EXPECT_EQ (spread (0, 100), 84);
    EXPECT_EQ (spread (255, 100), 0);
    EXPECT_EQ (spread (0, 0.1f), 0);

    for (auto [sigma, isSpread] : { std::pair (100.0f, true), { 0.02f, false } })
    {
        const auto picture = dot();
        picture->tensorFlowOnGpu (*horizontalFlow(), 3, sigma, 1, 0, 1);
        EXPECT_EQ (picture->getPixel (17, 15).red > 30, isSpread);
        EXPECT_EQ (picture->getPixel (15, 16), grey (0));
    }
}

TEST_F (Flows, streamlinesWalkWhereTheTensorSendsThem)
{
    // Two steps of 70 / 64 pixels on a ramp of 8 for each: the mean lies half a step on.
    const auto field = evenField (1, 0);
    const auto walked = [&] (float amplitude, float startAngle, int maskValue)
    {
        const auto ramps =
            makePicture (20, 20, [] (int x, int y) { return SxRgbaPixel (255, (uint8) (8 * x), (uint8) (8 * y), 0); });
        ramps->anisotropicBlurSinglePassOnGpu (amplitude, 0.8f, 1, startAngle, &field,
                                               makeMask (20, 20, [=] (int, int) { return maskValue; }).get());
        return ramps->getPixel (10, 10);
    };

    EXPECT_LE (difference (walked (2, 0, 255), { 255, 84, 80, 0 }), 1);
    EXPECT_LE (difference (walked (2, MathConstants<float>::halfPi, 255), { 255, 80, 76, 0 }), 1);
    EXPECT_EQ (walked (2, 0, 0), SxRgbaPixel (255, 80, 80, 0));
    EXPECT_EQ (walked (0, 0, 255), SxRgbaPixel (255, 80, 80, 0));
}

TEST_F (Flows, allDirectionsAverageWithinTheTensorsLine)
{
    const auto stripes =
        makePicture (32, 32, [] (int x, int y) { return SxRgbaPixel (255, x % 2 * 200, y % 8 < 4 ? 200 : 40, 120); });
    const auto field = evenField (1, 0);
    const auto whole = copyOf (stripes), oneTile = copyOf (stripes);
    whole->anisotropicBlurOnGpu (0, 0.8f, 30, 2, &field, nullptr);
    EXPECT_EQ (difference (whole, stripes), 0);

    whole->anisotropicBlurOnGpu (8, 0.8f, 180, 2, &field, nullptr);
    EXPECT_NEAR (whole->getPixel (16, 9).red, 100, 15);
    EXPECT_NEAR (whole->getPixel (16, 9).green, 200, 1);
    EXPECT_NEAR (whole->getPixel (16, 9).blue, 120, 1);

    SxImageRgbaFloat tensors (4, 4);
    std::fill_n (tensors.pixels, 16, SxRgbaFloatPixel { 0, 1, 0, 0 });

    for (int column : { 1, 2 }) // the second lies outside
        oneTile->anisotropicBlurTileOnGpu (8, 0.8f, 180, 2, tensors, *makeMask (32, 32, [] (int, int) { return 255; }),
                                           column, 0, 16);

    EXPECT_EQ (difference (oneTile, makePicture (32, 32,
                                                 [&] (int x, int y)
                                                 { return (x >= 16 && y < 16 ? whole : stripes)->getPixel (x, y); })),
               0);

    SxGpuAnisotropic filter;
    filter.setup (&tensors, 8, 0.8f, 45.5f, 2);
    EXPECT_EQ (filter.passCount, 7);
    EXPECT_EQ (filter.makeDirectionImage (180)->getPixel (0, 0).alpha, 57);
}

TEST_F (Flows, evenColoursOutlastAnyNumberOfDirections)
{
    // Every level there is; the tensors lead down the columns.
    const auto columns = makePicture (
        256, 8, [] (int x, int) { return SxRgbaPixel (255, (uint8) x, (uint8) (255 - x), (uint8) (x / 2)); });
    const auto field = evenField (0, 1);

    for (float angleStep : { 180.0f, 30.0f, 10.0f, 1.0f })
    {
        const auto picture = copyOf (columns);
        picture->anisotropicBlurOnGpu (20, 0.8f, angleStep, 2, &field, nullptr);
        EXPECT_EQ (difference (picture, columns), 0) << angleStep;
    }
}

TEST_F (Flows, aLineDrawingKeepsDarkLinesOnly)
{
    const auto mask = makeMask (128, 96, [] (int x, int y) { return y == 30 ? 20 : y == 60 ? 250 : 150 + x / 4; });
    mask->flowLineDrawing (0.2f, 20, 4);
    EXPECT_GT (mask->getRowPointer (30)[64], 240);

    for (int y : { 10, 28, 45, 60, 90 })
        EXPECT_EQ (mask->getRowPointer (y)[64], 0) << y;
}
