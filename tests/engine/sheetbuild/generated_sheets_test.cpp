#include "engine/sheetbuild/GeosArea.h"
#include "engine/sheetbuild/SheetGenerator.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"

#include "framework/core/Parallel.h"

#include <gtest/gtest.h>

#include <iostream>
#include <mutex>

// Every built sheet is checked by a second geometry library, which knows nothing of how the builder works.

namespace
{
constexpr double bridgeMM = 1.5;

GeosArea composed (const GeneratedSheet& sheet)
{
    const auto& s = sheet.settings;
    const auto all = GeosArea::rectangle (0, 0, sheet.widthMM, sheet.heightMM);
    const auto inner =
        GeosArea::rectangle (s.borderLeftMM, s.borderTopMM, sheet.widthMM - s.borderLeftMM - s.borderRightMM,
                             sheet.heightMM - s.borderTopMM - s.borderBottomMM);
    auto material = sheet.fullSheet ? all : all.without (inner);

    for (auto& shape : sheet.shapes)
    {
        const auto area = GeosArea (shape.outline).intersected (inner);
        material = shape.subtract ? material.without (area) : material.united (area);
    }

    return material;
}

struct Tally
{
    int sheets = 0, bridges = 0, loose = 0, narrowBridges = 0, looselyHeld = 0;
    double lost = 0;
};

Line<double> lineOf (const KelvaneBridge& bridge, const GeneratedSheet& sheet)
{
    return { bridge.x1 * sheet.widthMM, bridge.y1 * sheet.heightMM, bridge.x2 * sheet.widthMM,
             bridge.y2 * sheet.heightMM };
}

/** Whether the material is as wide as the bar across the middle of a crossing. A bent bar leaves the straight line by
    less than two widths. */
bool hasFullWidth (const GeosArea& outline, const GeosArea& crossing, double width)
{
    const auto ends = crossing.points();
    const Line<double> line (ends.front(), ends.back());
    const auto middle = line.getPointAlongLineProportionally (0.5);

    const auto across = (line.getEnd() - line.getStart()) / line.getLength() * (3 * bridgeMM);
    const Point<double> normal (-across.y, across.x);

    for (auto& part : GeosArea::line (middle - normal, middle + normal).intersected (outline).parts())
    {
        const auto p = part.points();
        Point<double> nearest;

        if (p.size() >= 2 && part.length() >= 0.98 * width
            && Line<double> (p.front(), p.back()).getDistanceFromPoint (middle, nearest) <= 2 * bridgeMM)
            return true;
    }

    return false;
}

void check (const GeneratedSheet& sheet, int pattern, Tally& tally)
{
    const auto material = composed (sheet);
    const auto outlineOnly = sheet.build (pattern, false);
    const auto built = GeosArea (outlineOnly.outline).repaired();

    // Coordinates are kept to 1/1024 mm, and openings below 0.05 mm are left out.
    const auto difference = material.without (built).united (built.without (material));
    EXPECT_LT (difference.area(), 0.001 * material.length());
    EXPECT_FALSE (outlineOnly.valid);

    const auto result = sheet.build (pattern);
    ASSERT_EQ (result.error, String());
    ASSERT_TRUE (result.valid);

    const GeosArea outline (result.outline);
    EXPECT_EQ (outline.whyUnsound(), "");
    EXPECT_EQ ((int) outline.parts().size(), result.pieces);
    EXPECT_EQ (result.warning.isEmpty(), result.pieces == 1);
    tally.loose += result.pieces - 1;

    // Whatever still hangs together when 0.05 mm burn away all round is one piece.
    int solid = 0;

    for (auto& part : outline.grown (-0.05).parts())
        solid += part.area() >= bridgeMM * bridgeMM;

    tally.looselyHeld += jmax (0, solid - result.pieces);

    // The planners drop pieces that are smaller than a bridge is wide, and strips that burn away are no loss.
    auto lost = material.without (outline).grown (-0.05);

    for (auto& part : lost.parts())
        if (pattern < 20 || part.area() > bridgeMM * bridgeMM)
            tally.lost += part.area();

    GeosArea nearBridges;

    for (auto& bridge : result.solvedBridges)
    {
        const auto line = lineOf (bridge, sheet);
        nearBridges = nearBridges.united (GeosArea::line (line.getStart(), line.getEnd()).grown (4 * bridgeMM));

        for (auto& crossing : GeosArea::line (line.getStart(), line.getEnd()).without (material).parts())
            if (crossing.length() > 0.2)
            {
                ++tally.bridges;
                tally.narrowBridges += ! hasFullWidth (outline, crossing, bridge.width * bridgeMM);
            }
    }

    const auto added = outline.without (material);
    EXPECT_LT (added.without (nearBridges).area(), 0.001 * material.length());
    EXPECT_LT (outline.without (GeosArea::rectangle (0, 0, sheet.widthMM, sheet.heightMM)).area(), 0.01);

    for (auto& hole : material.holes())
        EXPECT_TRUE (hole.area() < 40 || ! hole.without (outline).isEmpty()) << "an opening vanished";

    ++tally.sheets;
}

GeneratedSheet makeSheet (int pattern, int seed)
{
    GeneratorOptions options;
    options.shapes = 20 + 10 * (seed % 5);
    options.framed = seed % 3 != 0;
    options.solid = seed % 4 == 1 && options.framed;
    options.pointsInShape = 100;
    return generateSheet (1000 * pattern + seed, options);
}

void checkSheets (int pattern)
{
    constexpr int sheets = 5;
    const auto rounds = jmax (1, SystemStats::getEnvironmentVariable ("KELVANE_TEST_SHEETS", "1").getIntValue());
    Tally total;
    std::mutex lock;

    parallelFor (sheets * rounds,
                 [&] (int i)
                 {
                     Tally tally;
                     {
                         SCOPED_TRACE ("pattern " + std::to_string (pattern) + ", seed " + std::to_string (i));
                         check (makeSheet (pattern, i), pattern, tally);
                     }

                     const std::lock_guard<std::mutex> guard (lock);
                     total.sheets += tally.sheets;
                     total.bridges += tally.bridges;
                     total.loose += tally.loose;
                     total.narrowBridges += tally.narrowBridges;
                     total.looselyHeld += tally.looselyHeld;
                     total.lost += tally.lost;
                 });

    std::cout << "pattern " << pattern << ": " << total.sheets << " sheets, " << total.bridges << " crossings, "
              << total.loose << " loose pieces, " << total.looselyHeld << " held by less than 0.1 mm, "
              << total.narrowBridges << " narrow crossings, " << total.lost << " mm2 lost\n";

    EXPECT_EQ (total.loose, 0);
    EXPECT_EQ (total.looselyHeld, 0);
    EXPECT_EQ (total.narrowBridges, 0);
    EXPECT_LT (total.lost, 0.05 * total.sheets);
}

/** Squares in a frame of 120 x 80 mm that meet corner to corner. */
GeneratedSheet makeBoard (float squareMM, const std::function<bool (int, int)>& isFilled)
{
    GeneratedSheet sheet { {}, false, 120, 80, {} };

    for (int row = 0; row < roundToInt (jmin (64 / squareMM, 14.0f)); ++row)
        for (int column = 0; column < roundToInt (jmin (96 / squareMM, 20.0f)); ++column)
            if (isFilled (column, row))
                sheet.shapes.emplace_back().outline.addRectangle (12 + squareMM * (float) column,
                                                                  8 + squareMM * (float) row, squareMM, squareMM);

    return sheet;
}

/** The sheet stays in one piece when a share of its narrowest bar burns away all round. */
void expectBarsHoldWithTheirWidth (const GeneratedSheet& sheet, int pattern, double share)
{
    const auto result = sheet.build (pattern);
    const GeosArea outline (result.outline);
    auto narrowest = sheet.settings.bridgeMM;
    int stubs = 0, parts = 0;

    for (auto& bridge : result.solvedBridges)
    {
        narrowest = jmin (narrowest, bridge.width * sheet.settings.bridgeMM);
        stubs += lineOf (bridge, sheet).getLength() < 0.5 * jmin (bridge.width * sheet.settings.bridgeMM, 1.5);
    }

    for (auto& part : outline.grown (-share * narrowest / 2).parts())
        parts += part.area() > 0.5;

    EXPECT_EQ (outline.whyUnsound(), "");
    EXPECT_EQ (outline.parts().size(), 1u);
    EXPECT_EQ (stubs, 0);
    EXPECT_EQ (parts, 1);
}
}

class GeneratedSheets : public testing::TestWithParam<int>
{
};

TEST_P (GeneratedSheets, comeOutInOnePiece) { checkSheets (GetParam()); }

INSTANTIATE_TEST_SUITE_P (Patterns, GeneratedSheets,
                          testing::Values (0, 1, 2, 3, 4, 5, 10, 11, 12, 13, 14, 20, 21, 22));

// Outlines that touch in a point once made the polygon library lose the openings inside them.
TEST (GeneratedSheet, keepsOpeningsWhereOutlinesTouch)
{
    Tally tally;
    check (makeSheet (10, 13), 10, tally);
}

TEST (GeneratedSheet, piecesThatMeetAtCornersHoldWithTheWidthOfABar)
{
    Random random (7);
    const auto chequer = makeBoard (8, [] (int column, int row) { return (column + row) % 2 == 0; });
    const auto pixels = makeBoard (2, [&] (int, int) { return random.nextBool(); });

    for (auto [sheet, width] : { std::pair (chequer, 1.5), { chequer, 3.0 }, { chequer, 6.0 }, { pixels, 1.5 } })
        for (const int pattern : { 20, 21, 22 })
        {
            SCOPED_TRACE ("pattern " + std::to_string (pattern) + ", " + std::to_string (sheet.shapes.size())
                          + " squares, " + std::to_string (width) + " mm");
            sheet.settings.bridgeMM = width;
            expectBarsHoldWithTheirWidth (sheet, pattern, 0.6);
        }
}

// The outlines of slanted squares whose corners meet within some thousandths of a millimetre cross after rounding.
TEST (GeneratedSheet, nothingHangsOnACrossingOfOutlines)
{
    Random random (3);
    int hanging = 0;

    for (int round = 0; round < 30; ++round)
    {
        GeneratedSheet sheet { {}, true, 60, 60, {} };
        sheet.settings.autoSupports = round % 2 == 0;
        const auto slant = AffineTransform::rotation (0.2f + 0.02f * (float) round, 30, 30);

        for (int i = 0; i < 18; ++i)
        {
            const auto x = 12 + 6 * (float) (2 * (i % 3) + i / 3 % 2), y = 12 + 6 * (float) (i / 3);
            Point<float> corners[] { { x, y }, { x + 6, y }, { x + 6, y + 6 }, { x, y + 6 } };

            for (auto& corner : corners)
                corner = corner.transformedBy (slant)
                         + Point<float> (0.01f * random.nextFloat(), 0.01f * random.nextFloat());

            const auto& [a, b, c, d] = corners;
            sheet.shapes.push_back ({ {}, true, {} });
            sheet.shapes.back().outline.addQuadrilateral (a.x, a.y, b.x, b.y, c.x, c.y, d.x, d.y);
        }

        const auto result = sheet.build (SupportPattern::eachOneHorizontal);
        int solid = 0;

        for (auto& part : GeosArea (result.outline).grown (-0.095).parts())
            solid += part.area() >= bridgeMM * bridgeMM;

        hanging += solid > result.pieces;
    }

    EXPECT_EQ (hanging, 0);
}

TEST (GeneratedSheet, barsHoldWhoeverOwnsThem)
{
    struct Case
    {
        int pattern;
        std::vector<std::vector<Point<float>>> shapes;
        bool areCut;
    };

    // Splinters whose tips invite a stub, and a blade with necks narrower than the cut between two openings.
    const Case cases[] {
        { 1, { { { 4, 22 }, { 20, 24 }, { 14, 20 } }, { { 14, 14 }, { 12, 20 }, { 16, 14 } } }, false },
        { 21, { { { 24, 6 }, { 22, 6 }, { 26, 24 } }, { { 8, 20 }, { 22, 16 }, { 4, 12 } } }, false },
        { 21,
          { { { 10, 5 }, { 12.96f, 5 }, { 12.7f, 15 }, { 12.96f, 25 }, { 10, 25 } },
            { { 16, 5 }, { 13.04f, 5 }, { 13.3f, 15 }, { 13.04f, 25 }, { 16, 25 } } },
          true }
    };

    for (auto& c : cases)
    {
        GeneratedSheet sheet { {}, c.areCut, 30, 30, {} };

        for (auto& corners : c.shapes)
        {
            sheet.shapes.push_back ({ {}, c.areCut, {} });
            auto& outline = sheet.shapes.back().outline;
            outline.startNewSubPath (corners.front());
            std::for_each (corners.begin() + 1, corners.end(), [&] (auto p) { outline.lineTo (p); });
            outline.closeSubPath();
        }

        Tally tally;
        check (sheet, c.pattern, tally);
        EXPECT_EQ (tally.loose + tally.looselyHeld, 0);

        const auto planned = sheet.build (c.pattern);
        sheet.settings.fixAutomaticBridges (planned.solvedBridges);
        EXPECT_EQ (sheet.build (c.pattern).outline, planned.outline);

        for (auto& bridge : sheet.settings.bridges)
            for (const float shift : { -0.1f, 0.1f })
            {
                const ScopedValueSetter<float> x1 (bridge.x1, bridge.x1 + shift / 30),
                    x2 (bridge.x2, bridge.x2 + shift / 30);
                EXPECT_EQ (sheet.build (c.pattern).pieces, 1) << c.pattern << " " << shift;
            }
    }
}

TEST (GeneratedSheet, barsAtTheEdgeOfTheSheetKeepTheirWidth)
{
    // A cut across a whole sheet that is narrowest at the upper edge; its slanted sides make bars bend outwards.
    for (const float gap : { 2.0f, 12.0f })
        for (const float slant : { 1.0f, 25.0f })
            for (const int pattern : { 0, 10, 20, 21, 22 })
            {
                SCOPED_TRACE ("pattern " + std::to_string (pattern) + ", gap " + std::to_string (gap) + ", slant "
                              + std::to_string (slant));
                GeneratedSheet sheet { { { {}, true, {} } }, true, 120, 40, {} };
                auto& s = sheet.settings;
                s.borderLeftMM = s.borderTopMM = s.borderRightMM = s.borderBottomMM = 0;
                sheet.shapes[0].outline.addQuadrilateral (50, 0, 50 + gap, 0, 50 + gap + slant, 40, 50 - slant, 40);
                expectBarsHoldWithTheirWidth (sheet, pattern, 0.95);

                Tally tally;
                check (sheet, pattern, tally);
                EXPECT_EQ (tally.narrowBridges, 0);
            }
}
