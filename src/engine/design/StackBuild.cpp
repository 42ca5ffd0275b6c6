#include "engine/design/StackBuild.h"

#include "engine/sheetbuild/SharedCancel.h"

#include <future>

namespace
{
using BridgesToCome = std::vector<std::shared_future<PageBridges>>; // of each sheet, the front one first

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

KelvaneSheetResult buildBehind (const BridgesToCome& inFront, const StackedSheet& sheet,
                                std::promise<PageBridges> ownBridges)
{
    if (sheet.design == nullptr)
    {
        ownBridges.set_value (sheet.pageBridges);
        return {};
    }

    SheetNeighbours neighbours;
    bool isPassedOn = false;

    neighbours.getExtraBridges = [&]
    {
        PageBridges all;

        for (auto& bridges : inFront)
            all.insert (all.end(), bridges.get().begin(), bridges.get().end());

        return getBridgesOnSheet (all, sheet.sheetToPage);
    };

    neighbours.areExtraBridgesLate = [&]
    {
        const auto isLate = [] (auto& bridges)
        { return bridges.wait_for (std::chrono::seconds (0)) != std::future_status::ready; };
        return std::any_of (inFront.begin(), inFront.end(), isLate);
    };

    neighbours.passOnSupports = [&] (const KelvaneBridgeList& solved)
    {
        PageBridges bridges;
        addBridgesOnPage (bridges, solved, sheet.sheetToPage);
        addBridgesOnPage (bridges, sheet.design->textSheet.bridges, sheet.sheetToPage);

        if (! std::exchange (isPassedOn, true))
            ownBridges.set_value (std::move (bridges));
    };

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
    std::vector<std::promise<PageBridges>> promises (sheets.size());
    BridgesToCome bridges;

    for (auto& promise : promises)
        bridges.push_back (promise.get_future());

    const auto build = [&] (size_t depth)
    {
        const auto i = sheets.size() - 1 - depth;
        results[i] = buildBehind ({ bridges.begin(), bridges.begin() + (std::ptrdiff_t) depth }, sheets[i],
                                  std::move (promises[depth]));
    };

    SharedCancel::sideBySide (sheets.size(), build);
    return results;
}
