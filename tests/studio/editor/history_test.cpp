#include "studio/editor/DesignHistory.h"
#include "studio/editor/Sheets.h"

#include <gtest/gtest.h>

namespace
{
KelvaneDesign makeStep (int number)
{
    auto design = makeSheet ({ makeBox ("A", { 20, 20, 30, 30 }) });
    design.items[0].name = String (number);
    return design;
}
} // namespace

TEST (History, keepsTheLastEightyStates)
{
    DesignHistory history;

    for (int i = 0; i <= 80; ++i)
        history.push (makeStep (i), {});

    EXPECT_TRUE (history.canStep (-79));
    EXPECT_FALSE (history.canStep (-80));
    EXPECT_EQ (history.step (-79).design.items[0].name, "1");
}

TEST (History, anEditAfterUndoingDropsWhatWasUndone)
{
    DesignHistory history;

    for (int i = 0; i < 3; ++i)
        history.push (makeStep (i), {});

    history.step (-2);
    history.push (makeStep (7), {});
    EXPECT_FALSE (history.canStep (1));
    EXPECT_EQ (history.step (-1).design.items[0].name, "0");
    EXPECT_EQ (history.step (1).design.items[0].name, "7");
}

TEST (History, aNewSelectionAloneIsNoNewState)
{
    DesignHistory history;
    history.push (makeStep (0), {});
    const auto design = makeStep (1);
    history.push (design, { "a" });
    history.push (design, { "b" });
    EXPECT_FALSE (history.canStep (-2));
    history.step (-1);
    EXPECT_EQ (history.step (1).selection, std::set<String> { "b" });
}

TEST (History, everyStateKnowsItsOwnSupports)
{
    const auto support = [] (float x) { return KelvaneSheetSolution { { { x, 0, x, 1, true } }, 0, 1 }; };
    const auto last = makeStep (2);
    DesignHistory history;
    history.push (makeStep (0), {});
    history.push (makeStep (1), {}, support (0.1f)); // recorded after its build, or never built
    history.push (last, {}, support (0.1f));
    history.keepSupports (last, support (0.2f));

    EXPECT_TRUE (history.step (-1).supports.value().bridges == support (0.1f).bridges);
    EXPECT_TRUE (history.step (1).supports.value().bridges == support (0.2f).bridges);
}

TEST (History, aStateIsRecordedWhole)
{
    auto design = makeSheet ({ makeBox ("A", { 20, 20, 30, 30 }), makeBox ("B", { 80, 20, 30, 30 }) });
    DesignHistory history;
    history.push (design, {});

    auto other = design;
    std::swap (other.items[0], other.items[1]);
    other.items[0].subtract = true;
    other.textSheet.bridges.push_back ({ 0, 0.5f, 0.2f, 0.5f });
    history.push (other, {});

    EXPECT_TRUE (history.step (-1).design.equals (design));
    EXPECT_TRUE (history.step (1).design.equals (other));
}
