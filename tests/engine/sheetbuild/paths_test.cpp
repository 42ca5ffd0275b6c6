#include "engine/sheetbuild/SheetGenerator.h"
#include "engine/sheetbuild/geometry/LargeAreas.h"
#include "engine/sheetbuild/geometry/Tangles.h"
#include "engine/sheetbuild/geometry/Coverage.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/LineOutline.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "engine/sheetbuild/geometry/SheetPolygons.h"

#include <gtest/gtest.h>

namespace
{
Path box (float x, float y, float w, float h)
{
    Path path;
    path.addRectangle (x, y, w, h);
    return path;
}

Path ring (float x, float y, float size, float hole)
{
    auto path = box (x, y, size, size);
    path.addRectangle (x + (size - hole) / 2, y + (size - hole) / 2, hole, hole);
    path.setUsingNonZeroWinding (false);
    return path;
}

Polygon square (double x, double y, double size)
{
    return { { x, y }, { x + size, y }, { x + size, y + size }, { x, y + size } };
}
}

TEST (SheetPaths, areaFollowsTheWindingRule)
{
    EXPECT_NEAR (sheetPathsArea (ring (0, 0, 10, 4)), 84, 1.0e-6);

    auto overlapping = box (0, 0, 10, 10);
    overlapping.addPath (box (5, 0, 10, 10));
    EXPECT_NEAR (sheetPathsArea (overlapping), 150, 1.0e-6);

    Path circle;
    circle.addEllipse (0, 0, 20, 20);
    EXPECT_NEAR (sheetPathsArea (circle), MathConstants<double>::pi * 100, 0.42);
}

TEST (SheetPaths, openSubPathsCloseWhenTheyEncloseSomething)
{
    Path line, corner;
    line.startNewSubPath (0, 0);
    line.lineTo (5, 5);
    corner.startNewSubPath (0, 0);
    corner.lineTo (4, 0);
    corner.lineTo (4, 4);

    EXPECT_TRUE (pathToPolygons (line).empty());
    ASSERT_EQ (pathToPolygons (corner).size(), 1u);
    EXPECT_NEAR (sheetPathsArea (corner), 8, 1.0e-6);
}

TEST (SheetPaths, combinesAndSplits)
{
    EXPECT_NEAR (sheetPathsArea (unionPaths ({ ring (0, 0, 10, 4), box (20, 0, 2, 2) })), 88, 1.0e-6);
    EXPECT_TRUE (unionPaths ({}).isEmpty());
    EXPECT_NEAR (sheetPathsArea (subtractPaths (box (0, 0, 10, 10), box (5, 5, 10, 10))), 75, 1.0e-6);
    EXPECT_NEAR (sheetPathsArea (intersectPaths (box (0, 0, 10, 10), box (5, 5, 10, 10))), 25, 1.0e-6);

    auto island = ring (0, 0, 10, 6);
    island.addPath (box (4, 4, 2, 2));
    EXPECT_EQ (countPathPieces (island), 2);
    const auto pieces = splitPathIntoPieces (island);
    EXPECT_NEAR (sheetPathsArea (pieces.at (0)), 64, 1.0e-6);
    EXPECT_NEAR (sheetPathsArea (pieces.at (1)), 4, 1.0e-6);
    EXPECT_NEAR (sheetPathsArea (fillPathHoles (island)), 100, 1.0e-6);
    EXPECT_EQ (pathToPolygons (fillPathHoles (island)).size(), 1u);

    int polls = 0;
    EXPECT_THROW (unionPaths ({ island, island }, [&] { return ++polls == 2; }), std::runtime_error);
}

TEST (SheetPaths, leavesCurvesAloneUnlessSomethingGoes)
{
    Path circle;
    circle.addEllipse (0, 0, 20, 20);
    EXPECT_EQ (removeNarrowPaths (circle, 1), circle);
    EXPECT_EQ (simplifyPolygonPath (circle, 1), circle);

    auto withSliver = circle;
    withSliver.addPath (box (30, 0, 0.01f, 20));
    EXPECT_EQ (pathToPolygons (removeNarrowPaths (withSliver, 0.05)).size(), 1u);

    Path detailed;
    detailed.startNewSubPath (0, 0);

    for (auto p : { Point<float> (5, 0.01f), { 10, 0 }, { 10, 10 }, { 0, 10 } })
        detailed.lineTo (p);

    detailed.closeSubPath();
    EXPECT_EQ (simplifyPolygonPath (detailed, 0), detailed);
    EXPECT_LT (pathToPolygons (simplifyPolygonPath (detailed, 0.1)).at (0).size(),
               pathToPolygons (detailed).at (0).size());
}

TEST (SheetPaths, offsetsMoveOuterContoursOutAndHolesIn)
{
    const auto pi = MathConstants<double>::pi;
    EXPECT_NEAR (sheetPathsArea (offsetPath (box (0, 0, 10, 10), 1)), 140 + pi, 0.01);
    EXPECT_NEAR (sheetPathsArea (offsetPath (box (0, 0, 10, 10), -1)), 64, 0.01);
    EXPECT_NEAR (sheetPathsArea (offsetPath (ring (0, 0, 10, 4), 1)), 140 + pi - 4, 0.01);
    EXPECT_TRUE (offsetPath (box (0, 0, 10, 10), -5.1).isEmpty());
    EXPECT_NEAR (sheetPathsArea (offsetPath (ring (0, 0, 10, 4), 0)), 84, 1.0e-6);

    // A quarter turn at radius 1: chords within 0.002 mm of the arc take 13 steps of 2 acos (0.998).
    EXPECT_EQ (offsetPolygons ({ square (0, 0, 1) }, 1).at (0).size(), 4u * 13 + 4);
}

TEST (SheetPolygons, clipsToAWindow)
{
    const Polygons small { square (2, 2, 3) }, large { square (0, 0, 10) };
    EXPECT_EQ (PolygonClipper (small).clip (0, 0, 10, 10), small);
    EXPECT_TRUE (PolygonClipper (small).clip (6, 0, 10, 10).empty());
    EXPECT_TRUE (PolygonClipper (large).clip (9.99999999999, 0, 20, 10).empty());

    const auto part = PolygonClipper (large).clip (4, 5, 20, 8);
    ASSERT_EQ (part.size(), 1u);
    EXPECT_NEAR (signedArea (part[0]), 18, 1.0e-9);

    // A long outline, most of which is skipped in runs: the windows of a grid share out its area.
    Polygon circle;

    for (int i = 0; i < 2000; ++i)
        circle.emplace_back (20 + 19 * std::cos (i * 0.001 * MathConstants<double>::pi),
                             20 + 19 * std::sin (i * 0.001 * MathConstants<double>::pi));

    const Polygons circles { circle };
    const PolygonClipper clipper (circles);
    double sum = 0;

    for (int x = 0; x < 40; x += 5)
        for (int y = 0; y < 40; y += 4)
            for (auto& polygon : clipper.clip (x, y, x + 5, y + 4))
                sum += signedArea (polygon);

    EXPECT_NEAR (sum, signedArea (circle), 1.0e-6);
}

TEST (SheetPolygons, nearestEdgeIsThatOfAPlainSearch)
{
    Random random (7);
    Polygons polygons;

    // Whole numbers on a small board give plenty of equal distances.
    for (int i = 0; i < 40; ++i)
    {
        Polygon polygon;

        for (int j = random.nextInt (12); j >= 0; --j)
            polygon.push_back ({ random.nextInt (30), random.nextInt (30) });

        polygons.push_back (polygon);
    }

    const EdgeTree tree (polygons);

    for (int i = 0; i < 2000; ++i)
    {
        const PolygonPoint from { random.nextInt (40) - 5, random.nextInt (40) - 5 };
        EdgeTree::Nearest expected, found;
        expected.squaredDistance = found.squaredDistance = random.nextBool() ? 4.0 : 1.0e9;

        for (auto& polygon : polygons)
            for (size_t k = 0; k < polygon.size(); ++k)
            {
                const auto point = nearestOnEdge (from, polygon[k], polygon[(k + 1) % polygon.size()]);
                const auto distance = squaredDistanceBetween (from, point);

                if (distance < expected.squaredDistance)
                    expected = { distance, point };
            }

        tree.findNearer (from, found);
        ASSERT_EQ (found.squaredDistance, expected.squaredDistance);
        ASSERT_EQ (found.point, expected.point);
    }
}

TEST (SheetPolygons, clustersAndStripsGiveWhatOnePassOfTheLibraryGives)
{
    // Shapes in and across one another, every third one the other way round, inside a frame that touches few.
    Polygons subject { { { -5, -5 }, { 305, -5 }, { 305, 205 }, { -5, 205 } } }, clip;
    GeneratorOptions options;
    options.shapes = 150;
    options.largestRadius = 15;
    size_t count = 0;

    for (auto& shape : generateSheet (9, options).shapes)
    {
        auto polygon = pathToPolygons (shape.outline).front();

        if (++count % 3 == 0)
            std::reverse (polygon.begin(), polygon.end());

        (shape.subtract ? subject : clip).push_back (polygon);
    }

    // Two areas that touch in a point may come as one outline or as two; shrunk a little they are two.
    const auto countOutlines = [] (const Polygons& polygons)
    {
        const auto shrunk = Clipper2Lib::InflatePaths (polygons, -0.01, Clipper2Lib::JoinType::Round,
                                                       Clipper2Lib::EndType::Polygon, 2, 3);
        return keepPolygonsWiderThan (shrunk, 0.05).size();
    };

    for (auto type : { ClipType::Union, ClipType::Difference, ClipType::Intersection })
        for (auto rule : { FillRule::NonZero, FillRule::EvenOdd, FillRule::Positive })
        {
            const auto expected = Clipper2Lib::BooleanOp (type, rule, subject, clip, 3);

            for (auto& result :
                 { clipperBoolean (type, subject, clip, rule), combineLargeAreas (type, subject, clip, rule) })
            {
                EXPECT_LT (netArea (Clipper2Lib::Xor (result, expected, FillRule::NonZero, 3)), 0.1);

                EXPECT_EQ (countOutlines (result), countOutlines (expected));
            }
        }
}

TEST (SheetPolygons, offsetsInStripsGiveWhatPlainOffsetsGive)
{
    Polygons cuts, islands;

    for (auto& shape : generateLoosePieces (1).shapes)
        (shape.subtract ? cuts : islands).push_back (pathToPolygons (shape.outline).front());

    // A part of them, still wide enough for several strips.
    cuts.resize (51);
    const auto opened = [] (const Polygons& area, auto offset) { return offset (offset (area, -0.5), 1.2); };
    const auto expected = opened (subtractPolygons (cuts, islands), offsetPolygons);
    const auto inStrips = computeInStrips ({ &cuts, &islands }, 1.7,
                                           [&] (const std::vector<Polygons>& near)
                                           { return opened (subtractPolygons (near[0], near[1]), offsetLargeArea); });

    const auto difference = clipperBoolean (ClipType::Xor, expected, inStrips);
    EXPECT_LT (netArea (difference), 0.002 * netArea (expected));
    EXPECT_LT (netArea (offsetPolygons (difference, -0.01)), 0.5);
}

TEST (SheetPaths, coverageIsWhatTheToolkitFills)
{
    Path path;
    path.addStar ({ 40, 45 }, 7, 15, 60); // beyond all edges
    path.addEllipse (20, 16, 40, 32);

    for (const bool nonZero : { true, false })
    {
        path.setUsingNonZeroWinding (nonZero);
        const auto transform = AffineTransform::scale (1.1f);
        const Image expected (Image::SingleChannel, 90, 100, true);
        Graphics (expected).fillPath (path, transform);
        const auto coverage = drawCoverage (path, transform, 90, 100);

        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 90; ++x)
                ASSERT_NEAR (coverage.getPixelAt (x, y).getAlpha(), expected.getPixelAt (x, y).getAlpha(), 1);
    }
}

TEST (SheetPaths, drawingsOfManyPointsKeepTheirHolesWhenUnitedInStrips)
{
    Path rings;
    rings.setUsingNonZeroWinding (false);

    for (int radius = 10; radius <= 100; radius += 10)
        rings.addPolygon ({}, 4000, (float) radius);

    const auto united = unionTangledPaths ({ rings }, {});
    EXPECT_NEAR (sheetPathsArea (united), (1900 + 1500 + 1100 + 700 + 300) * MathConstants<double>::pi, 0.5);
    EXPECT_EQ (pathToPolygons (united).size(), 10u);
}

TEST (SheetPaths, tangledLinesAreUnitedInStepsOrRefused)
{
    const PathStrokeType round (2, PathStrokeType::curved, PathStrokeType::rounded);
    Random random (1);
    Path scribble;
    std::vector<Path> segments;
    scribble.startNewSubPath (0, 0);

    for (int i = 0; i < 400; ++i)
    {
        const Line<float> segment (scribble.getCurrentPosition(),
                                   { 100 * random.nextFloat(), 100 * random.nextFloat() });
        scribble.lineTo (segment.getEnd());

        Path line;
        line.startNewSubPath (segment.getStart());
        line.lineTo (segment.getEnd());
        round.createStrokedPath (segments.emplace_back(), line, {}, 10);
    }

    auto accuracy = LineAccuracy::forSize (100);
    const LineOutline line (scribble, { 2, PathStrokeType::curved, PathStrokeType::rounded }, accuracy);
    ASSERT_TRUE (line.isInParts);
    const auto whole = unionTangledPaths (segments, {}),
               inParts = unionTangledPaths (splitIntoSubPaths (line.path), {});
    EXPECT_LT (sheetPathsArea (subtractPaths (whole, inParts)) + sheetPathsArea (subtractPaths (inParts, whole)), 1);

    for (int i = 0; i < 20000; ++i)
        scribble.lineTo ({ 100 * random.nextFloat(), 100 * random.nextFloat() });

    EXPECT_THROW (unionTangledPaths ({ scribble }, {}), std::runtime_error);
}
