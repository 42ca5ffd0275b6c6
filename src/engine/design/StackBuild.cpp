#include "engine/design/StackBuild.h"

#include "engine/sheetbuild/SharedCancel.h"

#include <future>

namespace
{
/** The bridges of each sheet of a stack, which its build gives and those behind it wait for. */
class BridgesToCome
{
public:
    explicit BridgesToCome (size_t numSheets)
        : sheets (numSheets)
    {
    }

    /** From the sheet's own thread; the first call counts. */
    void give (size_t sheet, const PageBridges& bridges)
    {
        if (isLate (sheets[sheet]))
            sheets[sheet].promise.set_value (bridges);
    }

    bool areLateInFrontOf (size_t sheet) const
    {
        return std::any_of (sheets.begin() + (std::ptrdiff_t) sheet + 1, sheets.end(), isLate);
    }

    /** Those of the front sheet first. Of each sheet, the better ones are taken if they are there already. */
    PageBridges waitForThoseInFrontOf (size_t sheet, const BridgesToCome* better = nullptr) const
    {
        for (auto i = sheet + 1; i < sheets.size(); ++i)
            sheets[i].bridges.wait();

        PageBridges all;

        for (auto i = sheets.size() - 1; i > sheet; --i)
        {
            const auto& bridges =
                (better != nullptr && ! isLate (better->sheets[i]) ? better->sheets : sheets)[i].bridges.get();
            all.insert (all.end(), bridges.begin(), bridges.end());
        }

        return all;
    }

private:
    struct Sheet
    {
        std::promise<PageBridges> promise;
        std::shared_future<PageBridges> bridges = promise.get_future();
    };

    std::vector<Sheet> sheets;

    static bool isLate (const Sheet& sheet)
    {
        return sheet.bridges.wait_for (std::chrono::seconds (0)) != std::future_status::ready;
    }
};

KelvaneSheetSolution getStandingSupports (const KelvaneSheetSolution& supports, const std::vector<bool>& stands)
{
    KelvaneSheetSolution standing { {}, 0, supports.mostPieces };

    for (size_t i = 0; i < supports.bridges.size() && i < stands.size(); ++i)
        if (stands[i])
        {
            standing.bridges.push_back (supports.bridges[i]);
            standing.internalSupports += (int) i < supports.internalSupports ? 1 : 0; // these come first
        }

    return standing;
}

KelvaneSheetResult buildInStack (const StackedSheet& sheet, size_t index, BridgesToCome& planned, BridgesToCome& solved)
{
    const auto onPage = [&] (const KelvaneBridgeList& supports)
    {
        PageBridges bridges;
        addBridgesOnPage (bridges, supports, sheet.sheetToPage);
        addBridgesOnPage (bridges, sheet.design->textSheet.bridges, sheet.sheetToPage);
        return bridges;
    };

    const auto giveForGood = [&] (const PageBridges& bridges)
    {
        planned.give (index, bridges);
        solved.give (index, bridges);
    };

    // However this ends, nobody is left waiting.
    const ScopeGuard atEnd { [&] { giveForGood (sheet.pageBridges); } };

    if (sheet.design == nullptr)
        return {};

    SheetNeighbours neighbours;
    neighbours.getExtraBridges = [&]
    { return getBridgesOnSheet (solved.waitForThoseInFrontOf (index), sheet.sheetToPage); };
    neighbours.guessExtraBridges = [&]
    { return getBridgesOnSheet (planned.waitForThoseInFrontOf (index, &solved), sheet.sheetToPage); };
    neighbours.isGuessLate = [&] { return planned.areLateInFrontOf (index); };
    neighbours.passOnPlan = [&] (auto& supports) { planned.give (index, onPage (supports)); };
    neighbours.passOnSupports = [&] (auto& supports) { giveForGood (onPage (supports)); };

    auto result =
        sheet.design->buildSheet ({}, true, sheet.supportsToTry ? &*sheet.supportsToTry : nullptr, neighbours);

    if (result.error.isNotEmpty() && sheet.supportsToTry)
        result = sheet.design->buildSheet ({}, true, nullptr, neighbours);

    // A build that failed may not have come that far.
    neighbours.passOnSupports (result.solvedBridges);
    return result;
}
}

StackedSheet getStackedSheet (const SceneSheetSnapshot& snapshot, const AffineTransform& sheetToPage,
                              const KelvaneSheetSolution& earlierSupports)
{
    if (! snapshot.changed)
        return { nullptr, sheetToPage, snapshot.pageBridges };

    if (earlierSupports.bridges.empty())
        return { &snapshot.design, sheetToPage };

    return { &snapshot.design, sheetToPage, {}, getStandingSupports (earlierSupports, snapshot.keptBridges) };
}

std::vector<KelvaneSheetResult> buildSheetStack (const std::vector<StackedSheet>& sheets)
{
    std::vector<KelvaneSheetResult> results (sheets.size());
    BridgesToCome planned (sheets.size()), solved (sheets.size());

    const auto build = [&] (size_t depth)
    {
        const auto i = sheets.size() - 1 - depth;
        results[i] = buildInStack (sheets[i], i, planned, solved);
    };

    SharedCancel::sideBySide (sheets.size(), build);
    return results;
}
