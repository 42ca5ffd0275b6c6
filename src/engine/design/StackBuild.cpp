#include "engine/design/StackBuild.h"

#include "engine/sheetbuild/SharedCancel.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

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

    /** From the sheet's own thread; the first ones count. */
    void give (size_t sheet, PageBridges bridges)
    {
        const std::lock_guard<std::mutex> guard (lock);

        if (! sheets[sheet])
            sheets[sheet] = std::move (bridges);

        given.notify_all();
    }

    /** Those of the front sheet first. */
    PageBridges waitForThoseInFrontOf (size_t sheet)
    {
        std::unique_lock<std::mutex> guard (lock);
        PageBridges all;

        for (auto i = sheets.size() - 1; i > sheet; --i)
        {
            given.wait (guard, [&] { return sheets[i].has_value(); });
            all.insert (all.end(), sheets[i]->begin(), sheets[i]->end());
        }

        return all;
    }

private:
    std::vector<std::optional<PageBridges>> sheets;
    std::mutex lock;
    std::condition_variable given;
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

KelvaneSheetResult buildInStack (const StackedSheet& sheet, size_t index, BridgesToCome& allBridges)
{
    const auto onPage = [&] (const KelvaneBridgeList& supports)
    {
        PageBridges bridges;
        addBridgesOnPage (bridges, supports, sheet.sheetToPage);
        addBridgesOnPage (bridges, sheet.design->textSheet.bridges, sheet.sheetToPage);
        return bridges;
    };

    // However this ends, nobody is left waiting.
    const ScopeGuard atEnd { [&] { allBridges.give (index, {}); } };

    if (sheet.design == nullptr)
    {
        allBridges.give (index, sheet.pageBridges);
        return {};
    }

    if (sheet.wasWhole && ! sheet.design->textSheet.autoSupports)
    {
        allBridges.give (index, onPage ({}));
        return sheet.design->buildChangedSheet (true);
    }

    SheetNeighbours neighbours;
    neighbours.getExtraBridges = [&]
    { return getBridgesOnSheet (allBridges.waitForThoseInFrontOf (index), sheet.sheetToPage); };
    neighbours.passOnSupports = [&] (auto& supports) { allBridges.give (index, onPage (supports)); };

    auto result =
        sheet.design->buildSheet ({}, true, sheet.supportsToTry ? &*sheet.supportsToTry : nullptr, neighbours);

    if (result.error.isNotEmpty() && sheet.supportsToTry)
        result = sheet.design->buildSheet ({}, true, nullptr, neighbours);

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
    BridgesToCome bridges (sheets.size());

    const auto build = [&] (size_t depth)
    {
        const auto i = sheets.size() - 1 - depth;
        results[i] = buildInStack (sheets[i], i, bridges);
    };

    SharedCancel::sideBySide (sheets.size(), build);
    return results;
}
