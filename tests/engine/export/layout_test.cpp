#include "engine/export/parts/ExportParts.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/export/plan/MaterialLayout.h"
#include "framework/core/toolkit.h"

#include <gtest/gtest.h>

namespace
{
KelvaneLayoutUnit makeUnit (double width, double height, bool strip = false, bool keepOrientation = false)
{
    KelvaneLayoutUnit unit;
    unit.widthMM = width;
    unit.heightMM = height;
    unit.strip = strip;
    unit.keepOrientation = keepOrientation;
    return unit;
}
}

TEST (MaterialLayout, partsStayApartAndInsideTheirPiece)
{
    Random random (7);
    std::vector<KelvaneLayoutUnit> units;

    for (int i = 0; i < 120; ++i)
    {
        const auto width = 5 + 250 * random.nextDouble();
        const auto height = 5 + 250 * random.nextDouble();
        units.push_back (makeUnit (width, height, i % 3 == 0, i % 5 == 0));
    }

    units.push_back (makeUnit (400, 100));
    std::vector<int> placed (units.size());

    for (const auto& sheet : layoutOnMaterial (units, 300, 300, false))
    {
        EXPECT_EQ (sheet.oversize, sheet.widthMM != 300);
        std::vector<Rectangle<double>> parts;

        for (const auto& p : sheet.placements)
        {
            const auto& unit = units[(size_t) p.unit];
            const Rectangle<double> part (p.xMM, p.yMM, p.turned ? unit.heightMM : unit.widthMM,
                                          p.turned ? unit.widthMM : unit.heightMM);
            EXPECT_TRUE (Rectangle<double> (sheet.widthMM, sheet.heightMM).reduced (1.99999).contains (part));

            for (const auto& other : parts)
                EXPECT_FALSE (part.expanded (1.49999).intersects (other.expanded (1.49999)));

            parts.push_back (part);
            ++placed[(size_t) p.unit];
        }
    }

    EXPECT_EQ (placed, std::vector<int> (units.size(), 1));
}

TEST (MaterialLayout, turnsPartsByTheirKind)
{
    struct Case
    {
        KelvaneLayoutUnit unit;
        double width, height; // of the material
        bool turned;
    };

    for (const auto& c : { Case { makeUnit (50, 80, true), 101.6, 609.6, false },
                           { makeUnit (80, 50, true), 101.6, 609.6, true },
                           { makeUnit (80, 50), 101.6, 609.6, false },
                           { makeUnit (50, 80), 101.6, 609.6, true },
                           { makeUnit (50, 80, false, true), 300, 300, false },
                           { makeUnit (200, 80, false, true), 101.6, 609.6, true } })
        EXPECT_EQ (layoutOnMaterial ({ c.unit }, c.width, c.height, true)[0].placements[0].turned, c.turned);
}

TEST (MaterialLayout, keepsTheOrderOfSheetsUnlessSortingSavesAPiece)
{
    KelvaneLightboxPlan plan;
    plan.materialWidthMM = plan.materialHeightMM = 300;

    const auto stacked = layoutSheetUnits ({ makeUnit (150, 100), makeUnit (150, 100) }, plan);
    ASSERT_EQ (stacked.size(), 1u);
    EXPECT_EQ (stacked[0].placements[1].yMM, 105);

    // A tall one and a low one share a piece, which this order misses.
    const std::vector<KelvaneLayoutUnit> units { makeUnit (296, 100), makeUnit (296, 100), makeUnit (296, 190),
                                                 makeUnit (296, 190) };
    EXPECT_EQ (layoutOnMaterial (units, 300, 300, true).size(), 3u);
    EXPECT_EQ (layoutSheetUnits (units, plan).size(), 2u);

    EXPECT_EQ (layoutOnMaterial ({ makeUnit (296, 10) }, 300, 300, true)[0].oversize, false);
    EXPECT_EQ (layoutOnMaterial ({ makeUnit (296.001, 10) }, 300, 300, true)[0].widthMM, 300.001);
}
