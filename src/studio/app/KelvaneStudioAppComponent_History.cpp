#include "studio/app/KelvaneStudioAppComponent.h"

#include "framework/appframe/document/SxUndo.h"
#include "framework/core/SxPropertySet.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "studio/editor/KelvaneDesignEditor.h"
#include "studio/sheets/KelvaneEffect.h"

// Undo states: the whole document but its pictures, which the history keeps once under their names.

namespace
{
constexpr auto sourcePrefix = "kelvane-source:";
constexpr auto assetsKey = "KelvaneUndoImageAssets", selectionKey = "KelvaneSelectedLayers";

LayerSaveOptions undoOptions()
{
    LayerSaveOptions options;
    options.undoSnapshot = true;
    return options;
}

void collectSources (const KelvaneEffect& sheet, StringArray& names)
{
    if (sheet.sourcePicture != nullptr)
        names.addIfNotAlreadyThere (sheet.sourceUri);

    for (auto* child : sheet.getChildSheets())
        collectSources (*child, names);
}
}

void KelvaneStudioAppComponent::pushUndoState()
{
    if (originalImage == nullptr || workingImage == nullptr)
        return;

    applyPendingPresetFit();
    takePendingSheetEdits();

    SxPropertySet snapshot;
    layerManager->saveToPropertySet (snapshot, undoOptions());
    writeSelectedLayers (snapshot);
    document.save (snapshot);
    snapshot.setIntValue ("KelvanePreviewWidth", originalImage->width);
    snapshot.setIntValue ("KelvanePreviewHeight", originalImage->height);

    StringArray sources;

    for (auto* sheet : getSheets())
        collectSources (*sheet, sources);

    snapshot.setStringValue (assetsKey, sources.joinIntoString ("\n"));
    undoHistory->pushState (std::move (snapshot));
    dropUnusedImageAssets();
    getUserSettings()->setValue ("freshProject", "");
}

void KelvaneStudioAppComponent::dropUnusedImageAssets()
{
    StringArray needed;

    for (int i = 0; i <= undoHistory->newest; ++i)
        needed.addLines (undoHistory->snapshots[(size_t) i].getValue (assetsKey));

    undoHistory->removeAssets ([&] (const String& name)
                               { return name.startsWith (sourcePrefix) && ! needed.contains (name); });
}

SxRef<SxImageRgbaBytes> KelvaneStudioAppComponent::getUndoImageAsset (const String& name)
{
    return SxRef<SxImageRgbaBytes>::share (undoHistory->findAsset (name));
}

void KelvaneStudioAppComponent::addUndoImageAsset (const String& name, SxRef<SxImageRgbaBytes> picture)
{
    undoHistory->addAsset (name, picture.get());
}

// Steps

void KelvaneStudioAppComponent::undo() { stepHistory (-1); }
void KelvaneStudioAppComponent::redo() { stepHistory (1); }

void KelvaneStudioAppComponent::stepHistory (int direction)
{
    if (isLaserDialogShowing())
        return;

    if (auto* editor = getOpenEditor())
        return editor->stepHistory (direction);

    setActiveTool (nullptr);
    commitPendingSheetEdits();

    if (auto* snapshot = direction < 0 ? undoHistory->stepBack() : undoHistory->stepForward())
        restoreState (*snapshot);
    else
        setActiveTool (getDefaultTool());
}

void KelvaneStudioAppComponent::restoreState (SxPropertySet& snapshot)
{
    if (originalImage == nullptr || snapshot.getAllProperties().size() == 0)
        return;

    {
        const ScopedValueSetter<bool> suspended (renderSuspended, true);
        setActiveTool (nullptr);
        showLayerControls (nullptr);
        const auto laserSetup = document.laserSetup;
        document = KelvaneDocument::load (snapshot, originalImage->width, originalImage->height);
        document.laserSetup = laserSetup; // some sheets may have been cut with it

        const Point<int> size (snapshot.getIntValue ("KelvanePreviewWidth", originalImage->width),
                               snapshot.getIntValue ("KelvanePreviewHeight", originalImage->height));

        if (size != Point<int> (originalImage->width, originalImage->height))
            replaceCanvasPictures (size);

        layerController->clearRows();
        layerManager->loadFromPropertySet (snapshot, this, undoOptions(), false);
        layerController->updateComponent();
        readSelectedLayers (snapshot);
    }

    showSelection();
    updateCanvasLabel();
    setActiveTool (getDefaultTool());
    renderPreview();
    getUserSettings()->setValue ("freshProject", "");
}

// Selection

void KelvaneStudioAppComponent::recordSelectionInCurrentState()
{
    if (originalImage == nullptr)
        return;

    // The placement tool asks for this as a drag begins, which has to go on.
    if (takePendingSheetEdits())
        pushUndoState();

    if (undoHistory->position >= 0)
        writeSelectedLayers (undoHistory->snapshots[(size_t) undoHistory->position]);
}

void KelvaneStudioAppComponent::writeSelectedLayers (SxPropertySet& set) const
{
    if (auto* first = layerManager->getSelectedLayer(); first != nullptr && layerManager->indexOf (first) < 0)
        return set.removeValue (selectionKey);

    StringArray ids;

    for (auto* sheet : getSheets())
        if (sheet->isSelected())
            ids.add (sheet->artworkId);

    set.setStringValue (selectionKey, ids.joinIntoString ("\n"));
}

void KelvaneStudioAppComponent::readSelectedLayers (const SxPropertySet& set)
{
    if (! set.containsKey (selectionKey))
        return;

    const auto ids = StringArray::fromLines (set.getValue (selectionKey));
    layerController->deselectAllLayers();

    for (auto* sheet : getSheets())
        if (ids.contains (sheet->artworkId))
            layerController->setLayerSelected (sheet, true);
}

void KelvaneStudioAppComponent::showSelection()
{
    const bool isOne = layerManager->getSelectedLayers().size() <= 1;
    layerController->updateControls();
    layerController->scrollToSelectedRow();
    showLayerControls (isOne ? layerManager->getSelectedLayer() : nullptr);
}

// Projects hold the canvas and the selection, too.

void KelvaneStudioAppComponent::saveDocumentProperties (SxPropertySet& set)
{
    applyPendingPresetFit();
    GenericAppComponentLayers::saveDocumentProperties (set);
    document.save (set);
    writeSelectedLayers (set);
}

void KelvaneStudioAppComponent::loadDocumentProperties (SxPropertySet& set)
{
    GenericAppComponentLayers::loadDocumentProperties (set);
    document = KelvaneDocument::load (set, originalImage->width, originalImage->height);
}
