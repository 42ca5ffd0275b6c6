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

    /** From the sheet's own thread; the first final ones count. */
    void give (size_t sheet, PageBridges bridges, bool areFinal)
    {
        const std::lock_guard<std::mutex> guard (lock);
        auto& own = sheets[sheet];

        if (own.areFinal)
            return;

        if (own.bridges && *own.bridges != bridges)
            ++numChanges;

        own = { std::move (bridges), areFinal };
        given.notify_all();
    }

    /** Those of the front sheet first. */
    PageBridges waitForThoseInFrontOf (size_t sheet, bool untilFinal)
    {
        std::unique_lock<std::mutex> guard (lock);
        PageBridges all;

        for (auto i = sheets.size() - 1; i > sheet; --i)
        {
            const auto& other = sheets[i];
            given.wait (guard, [&] { return untilFinal ? other.areFinal : other.bridges.has_value(); });
            all.insert (all.end(), other.bridges->begin(), other.bridges->end());
        }

        return all;
    }

    /** Waits for all but those of the sheet right in front: only the next in line is to work ahead, since more would
        take the cores from that one. */
    bool areKnownInFrontOf (size_t sheet)
    {
        std::unique_lock<std::mutex> guard (lock);
        const auto next = sheets.begin() + (int) sheet + 1;
        const auto isKnown = [] (auto& other) { return other.bridges.has_value(); };

        if (next == sheets.end())
            return true;

        given.wait (guard, [&] { return std::all_of (next + 1, sheets.end(), isKnown); });
        return isKnown (*next);
    }

    /** How often a sheet has given other bridges than before. */
    int countChanges() const { return numChanges; }

private:
    struct Sheet
    {
        std::optional<PageBridges> bridges;
        bool areFinal = false;
    };

    std::vector<Sheet> sheets;
    std::mutex lock;
    std::condition_variable given;
    std::atomic<int> numChanges { 0 };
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
    const ScopeGuard atEnd { [&] { allBridges.give (index, {}, true); } };

    if (sheet.design == nullptr)
    {
        allBridges.give (index, sheet.pageBridges, true);
        return {};
    }

    std::optional<PageBridges> inFront; // as the planner knows them
    int changesSeen = 0;
    SheetNeighbours neighbours;

    neighbours.getExtraBridges = [&]
    {
        changesSeen = allBridges.countChanges();
        inFront = allBridges.waitForThoseInFrontOf (index, false);
        return getBridgesOnSheet (*inFront, sheet.sheetToPage);
    };

    neighbours.areExtraBridgesKnown = [&] { return allBridges.areKnownInFrontOf (index); };

    neighbours.haveExtraBridgesChanged = [&] (bool waitUntilFinal)
    {
        const auto changes = allBridges.countChanges();

        if (! inFront || (changes == changesSeen && ! waitUntilFinal))
            return false;

        if (allBridges.waitForThoseInFrontOf (index, waitUntilFinal) != *inFront)
            return true;

        changesSeen = changes;
        return false;
    };

    neighbours.passOnSupports = [&] (auto& supports, bool areFinal)
    { allBridges.give (index, onPage (supports), areFinal); };

    auto result =
        sheet.design->buildSheet ({}, true, sheet.supportsToTry ? &*sheet.supportsToTry : nullptr, neighbours);

    if (result.error.isNotEmpty() && sheet.supportsToTry)
        result = sheet.design->buildSheet ({}, true, nullptr, neighbours);

    // A build that failed may not have come that far.
    neighbours.passOnSupports (result.solvedBridges, true);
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
