#include "studio/app/KelvaneStudioAppComponent.h"

#include "engine/design/StackBuild.h"
#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/threads/KelvaneActivity.h"
#include "framework/core/Parallel.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "studio/app/SheetJob.h"
#include "studio/sheets/KelvanePlacementTool.h"

// Sheets one by one and all together.

namespace
{
/** True when the build has failed. */
bool noteFailure (StringArray& failures, KelvaneEffect& sheet, const KelvaneSheetResult& result)
{
    if (result.error.isEmpty())
        return false;

    failures.add (sheet.getDisplayName() + ": " + result.error);
    return true;
}

void warn (const String& title, const String& text, const StringArray& failures)
{
    if (! failures.isEmpty())
        AppDialogs::warn (title, text + "\n" + failures.joinIntoString ("\n"));
}
}

std::vector<KelvaneEffect*> KelvaneStudioAppComponent::getSheets() const
{
    std::vector<KelvaneEffect*> sheets;
    const auto& layers = layerManager->getLayers();

    for (size_t i = 1; i < layers.size(); ++i)
        if (auto* sheet = dynamic_cast<KelvaneEffect*> (layers[i]))
            sheets.push_back (sheet);

    return sheets;
}

KelvaneEffect* KelvaneStudioAppComponent::findSheet (const String& artworkId) const
{
    KelvaneEffect* found = nullptr;

    for (auto* sheet : getSheets())
        if (artworkId.isNotEmpty() && sheet->artworkId == artworkId)
            found = sheet;

    return found;
}

std::vector<KelvaneEffect*> KelvaneStudioAppComponent::getDesignSheets() const
{
    auto sheets = getSheets();
    sheets.erase (std::remove_if (sheets.begin(), sheets.end(),
                                  [] (KelvaneEffect* sheet) { return sheet->kind != SheetKind::design; }),
                  sheets.end());
    return sheets;
}

KelvaneEffect* KelvaneStudioAppComponent::getBackgroundSheet() const
{
    const auto sheets = getSheets();
    const auto found = std::find_if (sheets.begin(), sheets.end(), [] (auto* sheet) { return sheet->isBackground(); });
    return found != sheets.end() ? *found : nullptr;
}

PageBridges KelvaneStudioAppComponent::getBridgesInFrontOf (const KelvaneEffect& sheet) const
{
    PageBridges inFront;

    for (auto* other : getSheets())
        if (layerManager->indexOf (other) > layerManager->indexOf (&sheet))
        {
            const auto bridges = other->getBridgesOnPage();
            inFront.insert (inFront.end(), bridges.begin(), bridges.end());
        }

    return inFront;
}

bool KelvaneStudioAppComponent::takePendingSheetEdits()
{
    const std::function<bool (const std::vector<KelvaneEffect*>&)> take =
        [&] (const std::vector<KelvaneEffect*>& sheets)
    {
        bool taken = false;

        for (auto* sheet : sheets)
        {
            taken |= sheet->takePendingUpdate();
            taken |= take (sheet->getChildSheets());
        }

        return taken;
    };

    return take (getSheets());
}

void KelvaneStudioAppComponent::commitPendingSheetEdits()
{
    if (layerController != nullptr)
        layerController->finishEdits();

    if (placementTool != nullptr)
        placementTool->settle();

    if (takePendingSheetEdits())
        pushUndoState();
}

bool KelvaneStudioAppComponent::settleSheets()
{
    struct Waiting
    {
        WeakReference<KelvaneEffect> sheet;
        std::function<KelvaneSheetResult()> build;
        KelvaneSheetResult result;
    };

    // Previews are drawn while the spinner turns.
    if (settling)
        return false;

    const ScopedValueSetter<bool> guard (settling, true);
    applyPendingPresetFit();
    std::vector<Waiting> waiting;

    for (auto* sheet : getDesignSheets())
        if (auto build = sheet->getPendingBuild())
            waiting.push_back ({ sheet, std::move (build), {} });

    if (waiting.empty())
        return false;

    const auto buildOne = [&] (int i) { waiting[(size_t) i].result = waiting[(size_t) i].build(); };
    KelvaneActivity::run (
        "Updating sheets...", [&] { parallelFor ((int) waiting.size(), buildOne); }, *this);

    StringArray failures;

    for (auto& entry : waiting)
        if (entry.sheet != nullptr)
        {
            entry.sheet->storeBuild (entry.result);
            noteFailure (failures, *entry.sheet, entry.result);
        }

    warn ("Update Sheets", "These sheets could not be built:", failures);
    return true;
}

void KelvaneStudioAppComponent::settleDocument()
{
    commitPendingSheetEdits();
    settleSheets();
}

// Together

void KelvaneStudioAppComponent::rebuildSheetsInActivity (std::vector<SheetJob>& jobs, const String& title)
{
    if (jobs.empty())
        return;

    const auto build = [&jobs]
    {
        std::vector<StackedSheet> stack;

        for (auto& job : jobs)
            stack.push_back ({ &job.design, job.sheetToPage });

        auto results = buildSheetStack (stack);

        for (size_t i = 0; i < jobs.size(); ++i)
            jobs[i].result = std::move (results[i]);
    };

    KelvaneActivity::run (title, build, *this);
}

bool KelvaneStudioAppComponent::storeBuilds (const std::vector<SheetJob>& jobs, const String& title,
                                             const String& warning)
{
    if (jobs.empty())
        return false;

    StringArray failures;
    bool stored = false;

    // The items that lie in a sheet are replaced, and with them what the panel and the inspector show of them.
    if (auto* layer = layerManager->getSelectedLayer(); layer != nullptr && layer->parentLayer != nullptr)
    {
        while (layer->parentLayer != nullptr)
            layer = layer->parentLayer;

        layerController->selectLayer (layer, false);
    }

    layerController->clearRows();

    for (const auto& job : jobs)
    {
        if (job.sheet == nullptr)
            continue;

        if (noteFailure (failures, *job.sheet, job.result))
            continue;

        job.sheet->applyBuiltDesign (job.design, job.result, true);
        stored = true;
    }

    layerController->updateComponent();

    warn (title, warning, failures);

    return stored;
}

void KelvaneStudioAppComponent::recordSheetChange()
{
    renderPreview();
    pushUndoState();
}

// Cutout

std::vector<SheetJob> KelvaneStudioAppComponent::cutSheetsToBoard (bool onlyChanged) const
{
    const auto& cutout = getBackgroundSheet()->getCutoutOutline();
    std::vector<SheetJob> jobs;

    for (auto* sheet : getDesignSheets())
    {
        const auto outline = sheet->pageToDesignPath (cutout);

        if (onlyChanged && sheet->design.sheetOutline == outline)
            continue;

        jobs.emplace_back (*sheet);
        jobs.back().design.sheetOutline = outline;
    }

    return jobs;
}

void KelvaneStudioAppComponent::updateSheetsToCutout (const std::vector<KelvaneDesignItem>& items)
{
    auto* board = getBackgroundSheet();

    if (board == nullptr || workingImage == nullptr)
        return;

    commitPendingSheetEdits();
    board->cutoutItems = items;
    board->cutoutChanged();
    board->invalidateRender();

    auto jobs = cutSheetsToBoard (false);
    rebuildSheetsInActivity (jobs, "Updating sheets...");
    storeBuilds (jobs, "Cutout Shape", "These sheets kept their previous outline because they could not be rebuilt:");
    recordSheetChange();
}
