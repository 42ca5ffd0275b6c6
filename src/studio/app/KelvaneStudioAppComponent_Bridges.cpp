#include "studio/app/KelvaneStudioAppComponent.h"

#include "studio/app/SheetJob.h"

#include <cmath>

// Bridges of all Design sheets together.

namespace
{
constexpr double sameWidthMM = 0.005, smallestChangeMM = 0.000001;

int getMode (const KelvaneTextSheet& settings)
{
    if (settings.autoSupports)
        return getModeOfPattern (settings.supportPattern);

    return settings.bridges.empty() ? noBridgesMode : drawnBridgesMode;
}

/** False when the sheet has that mode already. */
bool changeMode (KelvaneTextSheet& settings, int mode)
{
    if (mode == noBridgesMode)
        return settings.putBridgesAside();

    // The directional patterns are not offered for all sheets at once.
    const auto pattern = getPatternOfMode (mode);
    return pattern && ! SupportPattern::isDirectional (*pattern) && settings.setAutomaticSupports (*pattern);
}

bool logsBuilds() { return SystemStats::getEnvironmentVariable ("KELVANE_BRIDGE_TIMING", {}).isNotEmpty(); }

void logBuild (int mode, const SheetJob& job)
{
    const auto& result = job.result;
    String line;
    line << "Bridges " << mode << " " << (job.sheet != nullptr ? job.sheet->name : String()) << ": components "
         << result.pieces << " supports " << result.supports << " resolved " << (result.valid ? 1 : 0);

    if (result.error.isNotEmpty())
        line << " error " << result.error;

    Logger::writeToLog (line);
}
}

CommonBridges KelvaneStudioAppComponent::getCommonBridgesMode (KelvaneTextSheet* settingsOfFirstSheet)
{
    const auto sheets = getDesignSheets();

    if (sheets.empty())
        return CommonBridges::noSheets;

    const auto& first = sheets.front()->design.textSheet;
    const auto mode = getMode (first);

    if (std::any_of (sheets.begin(), sheets.end(),
                     [=] (auto* sheet) { return getMode (sheet->design.textSheet) != mode; }))
        return CommonBridges::different;

    if (settingsOfFirstSheet != nullptr)
        *settingsOfFirstSheet = first;

    return mode == noBridgesMode      ? CommonBridges::none
           : mode == drawnBridgesMode ? CommonBridges::drawn
                                      : CommonBridges::automatic;
}

double KelvaneStudioAppComponent::getCommonBridgeWidth()
{
    double common = 0;

    for (auto* sheet : getDesignSheets())
    {
        const auto widthMM = sheet->design.textSheet.bridgeMM * sheet->getDesignScale();

        if (common == 0)
            common = widthMM;
        else if (std::abs (widthMM - common) > sameWidthMM)
            return 0;
    }

    return common;
}

bool KelvaneStudioAppComponent::generateBridgesForAllSheets (int mode)
{
    if (workingImage == nullptr)
        return false;

    commitPendingSheetEdits();
    std::vector<SheetJob> jobs;

    for (auto* sheet : getDesignSheets())
        if (SheetJob job (*sheet); changeMode (job.design.textSheet, mode))
            jobs.push_back (std::move (job));

    rebuildSheetsInActivity (jobs, "Generating bridges...");

    if (logsBuilds())
        for (const auto& job : jobs)
            logBuild (mode, job);

    const bool changed =
        storeBuilds (jobs, "Bridges", "These sheets kept their previous supports because they could not be rebuilt:");

    if (logsBuilds())
        Logger::writeToLog ("Bridges " + String (mode) + ": " + String ((int) jobs.size()) + " rebuilt, changed "
                            + String (changed ? 1 : 0));

    if (changed)
        recordSheetChange();

    return changed;
}

bool KelvaneStudioAppComponent::resizeBridgesForAllSheets (double widthMM)
{
    if (workingImage == nullptr || ! std::isfinite (widthMM) || widthMM <= 0)
        return false;

    commitPendingSheetEdits();
    settleSheets();
    std::vector<SheetJob> jobs;

    for (auto* sheet : getDesignSheets())
    {
        SheetJob job (*sheet);
        auto& bridgeMM = job.design.textSheet.bridgeMM;
        const auto newBridgeMM = widthMM / jmax (sheet->getDesignScale(), smallestChangeMM);

        if (std::abs (newBridgeMM - bridgeMM) < smallestChangeMM)
            continue;

        bridgeMM = newBridgeMM;
        jobs.push_back (std::move (job));
    }

    rebuildSheetsInActivity (jobs, "Resizing bridges...");

    if (! storeBuilds (jobs, "Bridge width", "These sheets kept their bridges because they could not be rebuilt:"))
        return false;

    recordSheetChange();
    return true;
}
