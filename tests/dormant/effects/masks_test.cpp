#include "Rasters.h"

#include "dormant/effects/masks/SusanEdges.h"
#include "dormant/effects/records/SxBevelCallback.h"
#include "dormant/effects/support/SxShortPlane.h"

namespace
{
struct ConstantProfile : SxBevelCallback
{
    float profile (float, float x, float, float) override { return x == 0 ? 2 : 0.5f; }
};

/** Edge states from rows of text, in the middle of an empty plane; a "+" has a response but is no edge point. */
String thinned (const StringArray& rows)
{
    constexpr int margin = 5;
    Plane<uint8> states (rows[0].length() + 2 * margin, rows.size() + 2 * margin, susanNoEdge);
    Plane<int> responses (states.width, states.height);
    const auto area = PixelArea::whole (rows[0].length(), rows.size());

    forEachPositionInOrder (area,
                            [&] (int x, int y)
                            {
                                pixelAt (states, x + margin, y + margin) =
                                    rows[y][x] == '#' ? susanByGradient : susanNoEdge;
                                pixelAt (responses, x + margin, y + margin) = rows[y][x] == '.' ? 0 : 100;
                            });

    susanThin (responses, states);
    String result;
    forEachPositionInOrder (
        area, [&] (int x, int y)
        { result << (x == 0 && y > 0 ? " " : "") << (pixelAt (states, x + margin, y + margin) < 8 ? "#" : "."); });
    return result;
}
}

TEST (Masks, FractionalBlursMixTheWholeRadii)
{
    const auto blurred = [] (auto blur, float radius) {
        return filtered ({ 0, 0, 0, 0, 240, 0, 0, 0, 0 }, [=] (auto& m) { blur (m, m, radius); });
    };

    EXPECT_EQ (blurred (SxImageAlphaByte::fractionalBoxBlurInto, 0.3f), (Levels { 0, 0, 0, 24, 192, 24, 0, 0, 0 }));
    EXPECT_EQ (blurred (SxImageAlphaByte::fractionalBoxBlurInto, 1.5f), (Levels { 0, 0, 24, 64, 64, 64, 24, 0, 0 }));
    EXPECT_EQ (blurred (SxImageAlphaByte::fractionalBoxBlurInto, 3.9f),
               (Levels { 16, 24, 28, 38, 48, 38, 28, 24, 16 }));
    EXPECT_EQ (blurred (SxImageAlphaByte::smoothBoxBlurInto, 2.5f), (Levels { 8, 12, 38, 43, 48, 43, 38, 12, 8 }));

    SxImageRgbaBytes flat (9, 9);
    flat.fill (opaque (90));
    SxImageRgbaBytes::smoothBoxBlurInto (flat, flat, INFINITY);
    EXPECT_EQ (flat.getPixel (4, 4), opaque (90));
}

TEST (Masks, ArithmeticAndThresholds)
{
    EXPECT_EQ (levelsOf (SxImageAlphaByte (*rowOf ({ { 0, 10, 20, 31 } }))), Levels { 20 });
    EXPECT_EQ (filtered ({ 0, 9 }, [] (auto& m) { m.mixWith (*maskOf ({ 255, 9 }), 0.5f); }), (Levels { 127, 9 }));
    EXPECT_EQ (filtered ({ 9, 10, 19, 20 }, [] (auto& m) { m.thresholdBand (10, 20, 200); }),
               (Levels { 55, 200, 200, 55 }));
    EXPECT_EQ (filtered ({ 100, 100, 88 }, [] (auto& m) { m.adaptiveThresholdInto (m, 2, 0.5f); }),
               (Levels { 255, 255, 0 }));
    EXPECT_EQ (filtered ({ 100, 100, 88 }, [] (auto& m) { m.adaptiveThresholdInto (m, 2, 0); }), Levels (3, 255));
    EXPECT_EQ (filtered ({ 0, 75, 225 }, [] (auto& m) { m.localMeanRatio (m, 2, 1.2f); }), (Levels { 0, 134, 255 }));
    EXPECT_NEAR (filtered ({ 50 }, [] (auto& m) { m.ditherFalloff (20, 120); })[0], 191, 2);

    const auto detail = filtered ({ 9, 9, 9, 9, 250, 9, 9, 9, 9 },
                                  [] (auto& m) { SxImageAlphaByte::differenceOfGaussiansInto (m, m, 1); });
    EXPECT_EQ (std::pair (detail[0], detail[2]), std::pair (0, 0));
    EXPECT_GE (detail[4], 254);
}

TEST (Masks, EdgeMasksMarkStepsAndDarkParts)
{
    const auto step = [] { return drawMask (60, 40, [] (int x, int) { return x < 30 ? 10 : 200; }); };
    const auto samples = [] (const SxImageAlphaByte& m) {
        return Levels { pixelAt (m, 5, 20), pixelAt (m, 30, 20) > 100, pixelAt (m, 55, 20) };
    };
    const auto source = step(), edges = step();

    source->buildEdgeMask (*edges, 1, 0, 1, false, 1);
    EXPECT_EQ (samples (*edges), (Levels { 255, true, 0 }));
    EXPECT_EQ (source->pixels[0], 245);
    step()->scaledEdgeMaskInto (*edges, 1, 30);
    EXPECT_EQ (samples (*edges), (Levels { 0, true, 0 }));
    source->buildEdgeMaskAtSize (1, 1, 40);
    EXPECT_EQ (samples (*source), (Levels { 0, true, 0 }));
}

TEST (Masks, LocalContrastPushesByTheSurroundings)
{
    const auto mask = drawMask (80, 20, [] (int x, int) { return x == 40 || x == 41 ? 20 : 160; });
    SxImageAlphaByte drawing (80, 20);
    SxImageAlphaByte::localContrastInto (*mask, drawing, 30, 1, 1);
    EXPECT_EQ ((Levels { pixelAt (drawing, 5, 9), pixelAt (drawing, 40, 9) }), (Levels { 255, 0 }));

    // Without a white share a ratio of 1 gets a quarter of the way to white.
    SxImageAlphaByte::localContrastInto (*mask, drawing, 30, 1, 0);
    EXPECT_NEAR (pixelAt (drawing, 5, 9), 184, 2);
    EXPECT_EQ (filtered ({ 2, 2 }, [] (auto& m) { SxImageAlphaByte::localContrastInto (m, m, 3, 1, 1); }), Levels (2));
}

TEST (OutlineRamps, TheSpreadIsTheHighestConeOfAllBoundaryPixels)
{
    const auto source = greyScene (45, 38);
    std::vector<Point<int>> boundary;

    forEachPositionInOrder (areaOf (nullptr, *source),
                            [&] (int x, int y)
                            {
                                bool touches = false;
                                forEachPositionInOrder (
                                    { x - 1, y - 1, x + 1, y + 1 }, [&] (int i, int j)
                                    { touches |= source->contains (i, j) && pixelAt (*source, i, j) < 128; });

                                if (touches && pixelAt (*source, x, y) >= 128)
                                    boundary.emplace_back (x, y);
                            });

    for (int radius : { 1, 4, 60 })
    {
        const auto expected =
            drawMask (45, 38,
                      [&] (int x, int y)
                      {
                          double highest = pixelAt (*source, x, y);

                          for (auto p : boundary)
                              highest = jmax (highest, 255
                                                           * (1
                                                              - std::hypot (jmax (0.0, std::abs (p.x - x) - 0.5),
                                                                            jmax (0.0, std::abs (p.y - y) - 0.5))
                                                                    / radius));

                          return highest;
                      });

        SxImageAlphaByte result (45, 38);
        SxImageAlphaByte::discFilterInto (*source, result, radius, true, nullptr);
        EXPECT_EQ (largestGap (result, *expected), 0) << radius;
    }
}

TEST (OutlineRamps, PolarityProfilesAndGrowth)
{
    ConstantProfile profile;
    EXPECT_EQ (filtered ({ 0, 255, 255 }, [] (auto& m) { SxImageAlphaByte::discFilterInto (m, m, 4, false, nullptr); }),
               (Levels { 0, 32, 96 }));
    EXPECT_EQ (
        filtered ({ 255, 0, 0 }, [] (auto& m) { SxImageAlphaByte::outerDiscFilterInto (m, m, 4, true, nullptr); }),
        (Levels { 0, 223, 159 }));
    EXPECT_EQ (
        filtered ({ 0, 255, 255 }, [] (auto& m) { SxImageAlphaByte::outerDiscFilterInto (m, m, 4, false, nullptr); }),
        (Levels { 255, 32, 96 }));
    EXPECT_EQ (filtered ({ 0, 0 }, [&] (auto& m) { SxImageAlphaByte::discFilterInto (m, m, 4, true, &profile); }),
               (Levels { 255, 127 }));
    EXPECT_EQ (filtered ({ 255, 0, 0 }, [] (auto& m) { SxImageAlphaByte::growInto (m, m, 1, nullptr); }),
               (Levels { 255, 255, 0 }));
    EXPECT_EQ (filtered ({ 255, 0, 0 }, [&] (auto& m) { SxImageAlphaByte::growInto (m, m, 1, &profile); }),
               (Levels { 255, 127, 0 }));

    SxBevelCallback straight;
    EXPECT_EQ (filtered ({ 255, 255, 0, 0 }, [&] (auto& m) { SxImageAlphaByte::growInto (m, m, 1, &straight); }),
               (Levels { 255, 170, 85, 0 }));

    const auto ramp = [] (const Levels& levels, bool invert, int threshold)
    {
        return filtered (levels, [=] (auto& m)
                         { SxImageAlphaByte::distanceProfileInto (m, m, 4, invert, nullptr, threshold); });
    };

    EXPECT_EQ (ramp ({ 0, 255, 255, 255, 255, 255 }, false, 127), (Levels { 0, 45, 101, 163, 226, 255 }));
    EXPECT_EQ (ramp ({ 255, 0, 0 }, true, 127), (Levels { 255, 210, 154 }));
    EXPECT_EQ (ramp ({ 0, 255, 255, 255, 0 }, false, 0), (Levels { 0, 64, 128, 64, 0 }));
}

TEST (SusanEdges, AStepGivesOneLine)
{
    for (bool upright : { true, false })
    {
        const auto mask = drawMask (20, 20, [=] (int x, int y) { return (upright ? x : y) < 10 ? 50 : 200; });
        Plane<int> responses (20, 20);
        Plane<uint8> states (20, 20, susanNoEdge);
        SxImageAlphaByte wide (20, 20);
        wide.invert();
        susanEdges (*mask, responses, states, susanBrightnessTable (20, 6), 2650);
        susanDrawEdges (wide, states, 1);
        mask->susanEdgeLines();

        for (auto [result, margin] : { std::pair (mask.get(), 2), { &wide, 4 } })
        {
            const auto isLine = [=, margin = margin] (int across, int along)
            { return across == 10 && along >= margin && along < 20 - margin; };
            EXPECT_EQ (largestGap (*result, *drawMask (20, 20,
                                                       [&] (int x, int y) {
                                                           return (upright ? isLine (x, y) : isLine (y, x)) ? 0 : 255;
                                                       })),
                       0);
        }
    }

    EXPECT_EQ (susanBrightnessTable (20, 2)[-10], 77);
}

TEST (SusanEdges, ThinningMendsLines)
{
    EXPECT_EQ (thinned ({ ".#." }), "...");
    EXPECT_EQ (thinned ({ "++++##++++" }), ".########.");
    EXPECT_EQ (thinned ({ "##+##", "..#.." }), "##### .....");
    EXPECT_EQ (thinned ({ "#####", "..#.." }), "##### .....");
    EXPECT_EQ (thinned ({ "#...", ".##.", "..#." }), "#... .#.. ..#.");
}

TEST (Regions, FloodsFollowNeighboursAndGradeWhatTheyEnter)
{
    const auto picture = greysOf (*maskOf ({ 100, 110, 200, 100, 200, 105, 200, 100 }, 4));
    SxImageAlphaByte selection (4, 2);
    picture->floodSelectSoft (selection, { 0, 0 }, 20, 100000, 100000, 0);
    EXPECT_EQ (levelsOf (selection), (Levels { 255, 127, 0, 0, 0, 191, 0, 0 }));

    // A selection can be widened from the same point.
    const auto slopes = greysOf (*maskOf ({ 140, 120, 100, 120, 140, 140, 120, 120, 120, 140 }, 5));
    SxImageAlphaByte wider (5, 2);
    slopes->floodSelectSoft (wider, { 2, 0 }, 20, 100000, 100000, 0);
    slopes->floodSelectSoft (wider, { 2, 0 }, 80, 100000, 100000, 0);
    EXPECT_EQ (levelsOf (wider), (Levels { 127, 191, 255, 191, 127, 127, 191, 191, 191, 127 }));

    // Also from the middle of an even colour, all of which is selected.
    const auto disc = greysOf (*maskOf ({ 130, 100, 100, 100, 130 }, 5));
    SxImageAlphaByte whole (5, 1);
    disc->floodSelectSoft (whole, { 2, 0 }, 20, 100000, 100000, 0);
    disc->floodSelectSoft (whole, { 2, 0 }, 60, 100000, 100000, 0);
    EXPECT_EQ (levelsOf (whole), (Levels { 127, 255, 255, 255, 127 }));

    SxRect bounds;
    const auto graded = maskOf (Levels (5));
    SxImageAlphaByte::floodGradedInto (*maskOf ({ 255, 0, 55, 155, 255 }), *graded, 55, bounds, 3, 0);
    EXPECT_EQ (levelsOf (*graded), (Levels { 0, 0, 1, 128, 255 }));
    EXPECT_EQ (bounds, SxRect (2, 0, 4, 0));

    std::vector<SxRect> all;
    std::vector<SxPoint> seeds;
    maskOf ({ 0, 9, 0, 9, 0 })->labelRegions (nullptr, all, seeds, 9, false);
    EXPECT_EQ (all, std::vector { SxRect (1, 0, 3, 0) });
    drawMask (100, 100, [] (int x, int y) { return (x + y) % 2; })->labelRegions (nullptr, all, seeds, 1, true);
    EXPECT_EQ (all.size(), 1000u);

    const auto binarised = [] (const Levels& levels, int most)
    { return filtered (levels, [=] (auto& m) { m.binariseIfFewRegions (most); }); };
    EXPECT_EQ (binarised ({ 9, 200, 9, 130 }, 2), (Levels { 0, 255, 0, 255 }));
    EXPECT_EQ (binarised ({ 9, 200, 9, 130 }, 1), (Levels { 9, 200, 9, 130 }));
    EXPECT_EQ (binarised ({ 200, 9, 130 }, 1), (Levels { 0, 255, 0 }));

    SxImageAlphaByte square (4, 2);
    std::vector<SxPoint> corners { { 0, 0 }, { 3, 0 }, { 3, 1 }, { 0, 1 } };
    square.fillPolygon (corners, 0.5f);
    EXPECT_EQ (levelsOf (square), (Levels { 0, 127, 127, 0, 0, 0, 0, 0 }));
}
