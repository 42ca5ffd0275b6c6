#include "app/KelvaneStudioAppComponent.h"

#include "layers/LayerManager.h"
#include "sheets/KelvaneEffect.h"

// Sheets one by one and all together.

std::vector<KelvaneEffect*> KelvaneStudioAppComponent::getSheets() const
{
    std::vector<KelvaneEffect*> sheets;
    const auto& layers = layerManager->getLayers();

    for (size_t i = 1; i < layers.size(); ++i)
        if (auto* sheet = dynamic_cast<KelvaneEffect*> (layers[i]))
            sheets.push_back (sheet);

    return sheets;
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
    if (takePendingSheetEdits())
        pushUndoState();
}

bool KelvaneStudioAppComponent::settleSheets()
{
    applyPendingPresetFit();
    bool rebuilt = false;

    for (auto* sheet : getSheets())
        rebuilt |= sheet->rebuildIfPending();

    return rebuilt;
}

void KelvaneStudioAppComponent::settleDocument()
{
    commitPendingSheetEdits();
    settleSheets();
}
