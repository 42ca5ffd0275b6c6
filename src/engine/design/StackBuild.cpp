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
        if (auto& own = sheets[sheet]; own.bridges.wait_for (std::chrono::seconds (0)) != std::future_status::ready)
            own.promise.set_value (bridges);
    }

    /** Those of the front sheet first. */
    PageBridges waitForThoseInFrontOf (size_t sheet) const
    {
        PageBridges all;

        for (auto i = sheets.size() - 1; i > sheet; --i)
        {
            const auto& bridges = sheets[i].bridges.get();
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

KelvaneSheetResult buildInStack (const StackedSheet& sheet, size_t index, BridgesToCome& solved)
{
    const auto onPage = [&] (const KelvaneBridgeList& supports)
    {
        PageBridges bridges;
        addBridgesOnPage (bridges, supports, sheet.sheetToPage);
        addBridgesOnPage (bridges, sheet.design->textSheet.bridges, sheet.sheetToPage);
        return bridges;
    };

    // However this ends, nobody is left waiting.
    const ScopeGuard atEnd { [&] { solved.give (index, sheet.pageBridges); } };

    if (sheet.design == nullptr)
        return {};

    SheetNeighbours neighbours;
    neighbours.getExtraBridges = [&]
    { return getBridgesOnSheet (solved.waitForThoseInFrontOf (index), sheet.sheetToPage); };
    neighbours.passOnSupports = [&] (auto& supports) { solved.give (index, onPage (supports)); };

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
    BridgesToCome solved (sheets.size());

    const auto build = [&] (size_t depth)
    {
        const auto i = sheets.size() - 1 - depth;
        results[i] = buildInStack (sheets[i], i, solved);
    };

    SharedCancel::sideBySide (sheets.size(), build);
    return results;
}
