#include "Pictures.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/DabPlaces.h"
#include "dormant/effects/records/SxBezierCurve.h"
#include "dormant/shading/strokes/HatchStrokes.h"
#include "dormant/shading/strokes/LineSegments.h"
#include "dormant/shading/strokes/PencilStrokes.h"
#include "dormant/shading/strokes/SxPencilBrush.h"
#include "dormant/shading/strokes/TracedStrokes.h"
#include "dormant/shading/strokes/WetPaint.h"
#include "framework/core/OutsideText.h"
#include "framework/core/SxPropertySet.h"

namespace
{
using Strokes = std::vector<SxStroke>;
using Numbers = std::vector<float>;

Numbers coordinatesOf (const Strokes& strokes)
{
    Numbers numbers;

    for (auto& stroke : strokes)
        for (auto& point : stroke.mLine)
            numbers.insert (numbers.end(), { point.x, point.y });

    return numbers;
}

/** Of the point that lies farthest from the outline of the square from 30 to 70. */
float farthestFromSquare (const Strokes& strokes)
{
    float farthest = 0;

    for (auto& stroke : strokes)
        for (auto& point : stroke.mLine)
            farthest = jmax (farthest, std::abs (jmax (std::abs (point.x - 50), std::abs (point.y - 50)) - 20));

    return strokes.empty() ? 1000 : farthest;
}

/** A brush whose dab is one full byte. */
struct DotBrush : SxBrush
{
    DotBrush()
        : SxBrush (1)
    {
        dab = maskOf ({ 255 });
    }
};

/** Through the middles of the first pixels of row 0. */
SxStroke strokeAlongRow (int points, SxRgbaPixel colour)
{
    SxStroke stroke ({}, colour, 1);

    for (int x = 0; x < points; ++x)
        stroke.mLine.emplace_back ((float) x + 0.5f, 0.5f);

    return stroke;
}

SxPropertySet parsed (const String& text)
{
    SxPropertySet set;

    if (const auto xml = parseXmlText (text))
        set.restoreFromPlist (*xml);

    return set;
}
}

TEST (StoredStrokes, OfAnotherWriterLoadAndSurviveBeingCutOff)
{
    ChildProcess writer;
    ASSERT_TRUE (writer.start (StringArray { "python3", STROKE_WRITER }));
    const auto list = parsed (writer.readAllProcessOutput());
    SxImageAlphaByte mask (12, 6);

    for (auto* key : { "stroke0", "stroke1", "stroke2" })
    {
        Strokes loaded (1);
        loaded[0].loadFromPropertySet (list, key);
        EXPECT_EQ (coordinatesOf (loaded), (Numbers { 2, 3, 9.5f, 3 })) << key;
        EXPECT_EQ (std::tuple (loaded[0].getColor(), loaded[0].getOpacity(), loaded[0].getDiameter()),
                   std::tuple (opaque (255, 20, 255), 0.5f, 4.0f));

        // The whole record cut off, and only its points.
        auto record = parsed (list.getValue (key));
        const auto whole = list.getValue (key), points = record.getValue ("mLine");

        for (int length = 0; length < whole.length(); ++length)
        {
            SxPropertySet cut;
            cut.setStringValue ("whole", whole.substring (0, length));
            record.setStringValue ("mLine", points.substring (0, length));
            cut.setPropertySetValue ("points", record);

            Strokes damaged (2);
            damaged[0].loadFromPropertySet (cut, "whole");
            damaged[1].loadFromPropertySet (cut, "points");
            ASSERT_LE (coordinatesOf (damaged).size(), (size_t) jmax (8, length));
            mask.drawStrokes (damaged);
        }
    }
}

TEST (StrokeCurves, AreSplitResampledAndPlaced)
{
    SxBezierCurve curve;
    curve.nodes = { { { 0, 0 }, { -99, 99 }, { 20, 0 } }, { { 60, 0 }, { 40, 0 }, { 99, 99 } } };
    curve.nodes[0].mAnchor.attr[0] = 0.5f;

    std::vector<std::vector<SxPoint>> lines;
    curve.splitIntoPolylines (lines, 20, 5); // samples 12 apart
    ASSERT_EQ (lines.size(), 2u);
    EXPECT_EQ (std::tuple (lines[1].size(), lines[1].front().x, lines[1].back().x, lines[1][1].attr[0]),
               std::tuple (3u, 24, 48, 0.5f));
    EXPECT_EQ (std::pair (curve.getBoundsCentre().x, curve.getBoundsCentre().y), std::pair (30.0f, 0.0f));

    curve.translate ({ 10, 5 });
    curve.rotateAndScale (MathConstants<double>::halfPi, { 10, 5 }, 0.5f);
    EXPECT_LT (pointDistance (curve.nodes[1].mHandle1, { 10, 25 }), 1.0e-4f);

    curve.nodes.push_back ({ { 40, 40 } });
    std::vector<SxPoint> line;
    curve.resampleThroughAnchors (line, 5);
    ASSERT_EQ (line.size(), 12u);
    EXPECT_LT (pointDistance (line[0], { 10, 5 }) + pointDistance (line[5], { 10, 35 })
                   + pointDistance (line[11], { 40, 40 }),
               1.0e-3f);
}

TEST (TracedStrokes, FollowOutlinesInThePicturesColours)
{
    const auto square = boxMask (100, 100, { 30, 30, 40, 40 });
    const auto blue = plainPicture (1, 1, opaque (0, 0, 200));
    Strokes strokes (1), band, tooShort;
    traceMaskStrokes (*blue, *square, strokes, 0, 0, 100);
    traceMaskBandStrokes (*blue, *square, 200, 255, band);
    traceMaskBandStrokes (*blue, *square, 10, 200, tooShort);
    traceMaskStrokes (*blue, *square, tooShort, 0, 0, 161);

    EXPECT_LT (farthestFromSquare (strokes), 0.01f);
    EXPECT_TRUE (strokes.size() >= 5 && strokes.size() <= 8 && strokes[0].mLine.empty());
    EXPECT_EQ (strokes.back().getColor(), opaque (0, 0, 200));
    EXPECT_EQ (coordinatesOf (band), coordinatesOf (strokes));
    EXPECT_TRUE (tooShort.empty());
}

TEST (StrokeFinders, FindADarkLineTheSameWayEveryTimeAndNothingOnABlank)
{
    const auto outline =
        drawPicture (100, 100,
                     [] (int x, int y)
                     { return opaque (std::abs (jmax (std::abs (x - 50), std::abs (y - 50)) - 20) <= 2 ? 20 : 230); });
    const SxBrush brush (3);

    const std::function<void (const SxImageRgbaBytes&, Strokes&)> finders[] = {
        [] (auto& p, auto& s) { traceSketchStrokes (p, s, 6, 0, 0, 0); },
        [&] (auto& p, auto& s) { p.generatePencilStrokes (s, 1000, 1, 6, brush); },
        [&] (auto& p, auto& s) { p.generateEdgePencilStrokes (s, 1000, 1, 0.5f, brush); },
        [] (auto& p, auto& s) { p.traceOutlineStrokes (s, 100, 1, 3, opaque (1), 0.5f); },
    };

    for (auto& find : finders)
    {
        Strokes first, second, none;
        find (*outline, first);
        find (*outline, second);
        find (*plainPicture (100, 4, opaque (230)), none);

        // The first two also draw the halo that their blur leaves beside the line.
        EXPECT_LT (farthestFromSquare (first), &find - finders < 2 ? 15 : 8) << &find - finders;
        EXPECT_EQ (coordinatesOf (first), coordinatesOf (second));
        EXPECT_TRUE (none.empty()) << &find - finders;
    }

    Strokes first, second;
    traceJitteredEdgeStrokes (*outline, first, 0, 0, 0);
    traceJitteredEdgeStrokes (*outline, second, 0, 0, 0);
    EXPECT_EQ (coordinatesOf (first), coordinatesOf (second));

    // The first random number is 0.657: seven copies follow the first piece.
    ASSERT_GE (first.size(), 8u);
    EXPECT_EQ (first[7].mLine.size(), first[0].mLine.size());
    EXPECT_NE (first[7].mLine[0].x, first[0].mLine[0].x);
    EXPECT_NEAR (first[7].mLine[0].x, first[0].mLine[0].x, 2.5f);
}

TEST (LineSegments, RunAlongBrightPixelsUpToTheReach)
{
    const auto diagonal = drawMask (9, 5, [] (int x, int y) { return x / 2 == y ? 100 : 99; });
    EXPECT_TRUE (isLineInsideMask ({ 0, 0 }, { 8, 4 }, 100, *diagonal));
    EXPECT_FALSE (isLineInsideMask ({ 0, 0 }, { 8, 3 }, 100, *diagonal));
    EXPECT_FALSE (isLineInsideMask ({ 0, 0 }, { 9, 4 }, 0, *diagonal));

    // The seed at 36 also sees the part that is covered already, to its left, and looks there first.
    std::vector<SxSegment> found;
    boxMask (44, 9, { 0, 4, 44, 1 })->findLineSegments (found, 5, 50, 4, 1);
    Numbers ends;

    for (auto& segment : found)
        ends.insert (ends.end(), { segment.mPt1.x, segment.mPt2.x });

    EXPECT_EQ (ends, (Numbers { 0, 34, 36, 2, 40, 6 }));
}

TEST (PencilStrokes, ChainSegmentsThatContinueOneAnother)
{
    const auto chained = [] (const std::vector<SxSegment>& segments, int density = 100)
    {
        Strokes strokes;
        appendChainedStrokes (strokes, segments, *plainPicture (50, 50, opaque (8)), density, 1, 3);
        return strokes;
    };
    const auto turned = [] (float gap, float angle) {
        return SxSegment ({ 0, 10 + gap }, { 10 * std::sin (angle), 10 + gap + 10 * std::cos (angle) });
    };
    const SxSegment down ({ 0, 0 }, { 0, 10 }), longer ({ 0, 0 }, { 0, 10.5f });

    EXPECT_EQ (chained ({ down, turned (4, 0.8f) }).size(), 5u);
    EXPECT_EQ (chained ({ down, turned (4, 0.9f) }).size(), 0u);
    EXPECT_EQ (chained ({ down, turned (5, 0) }).size(), 0u);
    EXPECT_EQ (chained (std::vector (13, longer)).size(), 3u);
    EXPECT_EQ (chained (std::vector (13, longer), 0).size(), 0u);

    // Each pass takes one of these, so that the last to be reached is left out.
    const auto strokes = chained ({ down, turned (20, 0), turned (10, 0), turned (0, 0) });
    ASSERT_EQ (strokes.size(), 5u);
    EXPECT_NEAR (strokes[4].mLine.back().y, 30, 2.5f);
    EXPECT_NEAR (strokes[0].mLine[0].y, 5 * hashedRandomFloat (0, 1) - 2.5f, 1.0e-4f);
    EXPECT_EQ (strokes[0].getDiameter(), 3);
}

TEST (Hatching, CoversThePictureInEachPattern)
{
    SxBrush brush (50, 0);
    const auto hatched = [&] (int pattern, int count, const SxImageAlphaByte* mask = nullptr, uint8 alpha = 255)
    {
        Strokes strokes (1);
        plainPicture (100, 100, opaque (255))
            ->generateHatchStrokes (mask, pattern, count, 3, 20, 0, 4, 60, brush, strokes, 120, true, false,
                                    { alpha, 1, 2, 3 });
        return strokes;
    };

    // White turns by (120 + 60) / 2 degrees; outside the picture, black by 30. Lengths vary by a fifth.
    const auto grid = hatched (HatchPattern::byBrightness, 100);
    ASSERT_EQ (grid.size(), 121u);
    const auto &corner = grid[0].mLine, &inner = grid[60].mLine;
    EXPECT_FLOAT_EQ (corner[0].x, -10 + hashedRandomFloat (1, 3) * 0.8f);
    EXPECT_NEAR (corner[1].y - corner[0].y, (16 + 4 * hashedRandomFloat (3, 3)) / 2, 1.0e-4f);
    EXPECT_NEAR (inner[1].x, inner[0].x, 1.0e-4f);
    EXPECT_EQ (std::tuple (brush.dab->width, brush.softness, grid[0].getColor()),
               std::tuple (4, 1.0f, opaque (1, 2, 3)));

    EXPECT_EQ (hatched (HatchPattern::scattered, 50).size(), 50u);
    EXPECT_EQ (hatched (HatchPattern::scattered, 50, maskOf ({ 51 }).get()).at (0).getOpacity(), 0.2f);
    EXPECT_EQ (hatched (HatchPattern::scattered, 50, maskOf ({ 10 }).get()).size(), 0u);
    EXPECT_EQ (hatched (HatchPattern::loops, 100, maskOf ({ 0 }).get()).at (120).mLine.size(), 42u);
    EXPECT_EQ (hatched (HatchPattern::loops, 100, nullptr, 10).size(), 0u);
    EXPECT_EQ (hatched (2, 100).size(), 0u);

    const auto wave = hatched (HatchPattern::waves, 100).at (0).mLine;
    EXPECT_NEAR (pointDistance (wave.front(), wave.back()), 69 * (16 + 4 * hashedRandomFloat (4, 3)) / 70, 0.01f);
}

TEST (SxPencilBrush, FallsOffWithTheFourthPower)
{
    for (auto& [diameter, row] :
         std::map<float, Levels> { { 1, { 0 } }, { 4, { 0, 15, 255, 15 } }, { 5, { 0, 4, 67, 67, 4 } } })
    {
        SxPencilBrush pencil (diameter);
        const auto& dab = *pencil.getScaledDab (1);
        EXPECT_EQ (Levels (dab.getRowPointer (dab.height / 2), dab.getRowPointer (dab.height / 2 + 1)), row);
    }
}

TEST (StrokePainting, FadesTheSecondHalfAndLeavesTheRestAlone)
{
    DotBrush dot;
    const Strokes strokes { strokeAlongRow (10, opaque (0)), {} };
    const Levels faded { 0, 255, 255, 255, 255, 255, 163, 91, 40, 10 };
    SxImageRgbaBytes brushed (10, 1), pencilled (10, 1), papered (10, 1);
    brushed.paintBrushStrokes (strokes, dot, false);
    pencilled.paintPencilStrokes (strokes, dot, 1, nullptr, 1, false);
    papered.paintPencilStrokes (strokes, dot, 1, maskOf ({ 62, 255 }).get(), 1, false);
    EXPECT_EQ (alphasOf (brushed), faded);
    EXPECT_EQ (alphasOf (pencilled), faded);
    EXPECT_EQ (alphasOf (papered), (Levels { 0, 255, 0, 255, 0, 255, 0, 91, 0, 10 }));

    SxImageRgbaBytes sparse (10, 1), dense (10, 1);
    const Strokes ends { { { { 0.5f, 0.5f }, { 9.5f, 0.5f } }, opaque (0), 1 } };
    sparse.paintBrushStrokes (ends, dot, false);
    dense.paintBrushStrokes (ends, dot, true);
    EXPECT_EQ (alphasOf (sparse), (Levels { 0, 0, 0, 0, 0, 0, 0, 0, 0, 255 }));
    EXPECT_EQ (dense.getPixel (3, 0), opaque (0));

    const auto noise = noisePicture (40, 40);
    noise->fillRect ({ 0, 0, 39, 19 }, opaque (201, 77, 3));
    const auto before = pixelsIn (*noise);
    noise->paintPencilStrokes ({}, dot, 1, greyScene (9, 9).get(), 1, true);
    EXPECT_EQ (pixelsIn (*noise), before);

    SxImageRgbaBytes tooth (1, 1);
    tooth.stampPencilDab ({ 0.5f, 0.5f }, opaque (0), dot, 0.5f, 0.35f, maskOf ({ 203 }).get());
    EXPECT_EQ (tooth.getPixel (0, 0).alpha, 50);
}

TEST (StrokePainting, EndsHoweverLongTheStrokes)
{
    for (float farX : { 1.0e9f, 1.0e30f, INFINITY })
    {
        auto stroke = strokeAlongRow (10, opaque (0));
        stroke.mLine.back().x = farX;
        SxBrush brush (4);
        SxImageRgbaBytes dry (10, 1), wet (10, 1);
        dry.paintBrushStrokes ({ stroke }, brush, true);
        wet.paintWetStrokes ({ stroke }, brush, 1, 1, true, 0);
        EXPECT_GT (wet.getPixel (0, 0).alpha, 0) << farX;
    }

    for (float length : { 1.0e12f, INFINITY })
    {
        SxBrush brush;
        Strokes hatching;
        plainPicture (9, 9, opaque (0))
            ->generateHatchStrokes (nullptr, HatchPattern::byBrightness, 9, 1, length, 0, 1, 0, brush, hatching, 0,
                                    false, true, {});
        EXPECT_EQ (hatching.empty(), std::isinf (length));
    }

    for (float noDistance : { 0.0f, -4.0f, NAN })
        EXPECT_EQ (dabPlacesAlong ({ { 0, 0 }, { 9, 0 } }, noDistance).size(), 10);
}

TEST (DabTable, TurnsATexturedDab)
{
    EXPECT_EQ (std::tuple (degreeIndexOf (-0.01f), degreeIndexOf (MathConstants<float>::twoPi), degreeIndexOf (20)),
               std::tuple (359, 0, 65));

    SxBrush flat (12, 0);
    flat.texture = maskOf (Levels (6, 255));
    const auto table = makeDabTable (flat);

    for (float angle : { 0.0f, 1.58f })
    {
        SxImageRgbaBytes canvas (20, 20);
        canvas.stampBrushDab ({ 10, 10 }, opaque (0), flat, angle, 1, &table);
        EXPECT_EQ (std::pair (canvas.getPixel (14, 10).alpha > 0, canvas.getPixel (10, 14).alpha > 0),
                   std::pair (angle == 0, angle != 0));
    }
}

TEST (WetPaint, PicksUpAndDeposits)
{
    const auto& tables = buildWetBlendTables();
    EXPECT_EQ (std::tuple (tables.product[200][128], tables.ratio[50][200], tables.ratio[50][0], tables.over[100][100]),
               std::tuple (100, 64, 0, 160));

    // The tile takes 126 of 255 parts of the canvas, which then takes 126 of the tile.
    DotBrush dot;
    const auto canvas = rowOf ({ opaque (200) }), tile = rowOf ({ opaque (0) });
    stampWetDab (*canvas, *tile, { 0.5f, 0.5f }, dot, 0.5f, 0, 0.5f, nullptr);
    EXPECT_EQ (std::pair (tile->pixels[0], canvas->pixels[0]), std::pair (opaque (99), opaque (150)));

    const auto painted = [&] (int points, float pickUp)
    {
        const auto row = drawPicture (6, 1, [] (int x, int) { return opaque (x == 0 ? 250 : 0); });
        row->paintWetStrokes ({ strokeAlongRow (points, opaque (0)) }, dot, 1, 1, false, pickUp);
        return redsOf (*row);
    };

    EXPECT_EQ (painted (5, 0), (Levels { 250, 0, 0, 0, 0, 0 }));
    EXPECT_EQ (painted (6, 0), (Levels { 102, 0, 0, 0, 0, 0 }));

    const auto dragged = painted (6, 0.5f);
    EXPECT_TRUE (dragged[4] > 0 && std::is_sorted (dragged.rbegin(), dragged.rend()));
}
