#include "framework/core/Attempt.h"
#include "framework/widgets/host/AppHost.h"
#include "studio/editor/ItemLimit.h"
#include "studio/editor/canvas/Canvas.h"
#include "studio/editor/canvas/LoopShapes.h"
#include "studio/editor/controls/CaptureDialog.h"
#include "studio/editor/controls/Inspector.h"
#include "studio/editor/controls/ToolBar.h"
#include "studio/editor/shelf/ShapeShelf.h"

/** Empty when the loop surrounds hardly anything. */
Path KelvaneDesignEditor::lassoToPath (const std::vector<Point<float>>& points)
{
    const double pixelMM = design.widthMM / canvas->getSheetArea().getWidth();
    Path loop;

    if (! attempt ("A loop was given up", [&] { loop = makeLoop (points, design.widthMM, design.heightMM, pixelMM); }))
        showStatus ("This loop could not be used. Draw it again.");

    return loop;
}

void KelvaneDesignEditor::addLassoShape (const std::vector<Point<float>>& points)
{
    const auto loop = lassoToPath (points);

    if (loop.isEmpty() || design.items.size() >= maximumItems)
        return;

    auto item = makeDesignItem (KelvaneDesignItem::clipArt, design.widthMM, design.heightMM);
    item.name = "Lasso";
    item.subtract = lassoCuts;
    item.lockAspect = false;
    item.becomeArtwork (loop, {}, design.widthMM, design.heightMM);
    appendItem (std::move (item));
}

void KelvaneDesignEditor::simplifyLoop (const std::vector<Point<float>>& points)
{
    const auto loop = lassoToPath (points);

    if (loop.isEmpty())
        return;

    LoopCut cut;

    if (! attempt ("No layer was cut", [&] { cut = cutLoopFromItems (design, loop); }))
        return showStatus ("The loop could not be cut out of the layers.");

    if (! cut.hasChanges())
        return showStatus ("No visible layer has artwork inside the loop.");

    changeItems (
        [&]
        {
            design.items = std::move (cut.items);
            setSelection (std::set<String> (selection));
        });
}

// Capturing

std::vector<const KelvaneDesignItem*> KelvaneDesignEditor::getItemsToCapture (bool allLayers) const
{
    std::vector<const KelvaneDesignItem*> items;

    for (const auto& item : design.items)
        if (isLoopTarget (item) && (allLayers || selection.count (item.id) > 0))
            items.push_back (&item);

    return items;
}

bool KelvaneDesignEditor::captureGeometry (const Path& loop, bool allLayers, Path& outline, Path& engrave,
                                           String& message) const
{
    const auto refuse = [&message] (const char* reason)
    {
        message = reason;
        return false;
    };

    if (loop.getBounds().isEmpty())
        return refuse ("Circle part of the sheet to capture it.");

    const auto items = getItemsToCapture (allLayers);

    if (items.empty())
        return refuse (allLayers ? "There are no visible layers to capture."
                                 : "Select the layers to capture, or check All Layers.");

    CapturedShape shape;

    if (! attempt ("Nothing was captured",
                   [&] { shape = captureInsideLoop (items, loop, design.widthMM, design.heightMM); }))
        return refuse ("The artwork inside the loop could not be captured.");

    outline = std::move (shape.outline);
    engrave = std::move (shape.engrave);
    return ! outline.isEmpty() || refuse ("Nothing to capture inside the loop.");
}

/** The name of the one item that the loop touches. */
String KelvaneDesignEditor::suggestCaptureName (const Path& loop, bool allLayers) const
{
    StringArray names;

    for (auto* item : getItemsToCapture (allLayers))
        if (item->getOutlineOnSheet (design.widthMM, design.heightMM).getBounds().intersects (loop.getBounds()))
            names.add (item->name.trim());

    return names.size() == 1 && names[0].isNotEmpty() ? names[0] : "Captured Shape";
}

void KelvaneDesignEditor::captureShape (const std::vector<Point<float>>& points)
{
    const auto loop = lassoToPath (points);

    if (loop.isEmpty())
        return;

    if (shelf->isImporting())
        return showStatus (CaptureDialog::busyMessage);

    if (shelf->isLibraryFull())
        return showStatus (libraryIsFullMessage);

    const bool allLayers = toolBar->capturesAllLayers();
    CapturedShape shape;

    if (String message; ! captureGeometry (loop, allLayers, shape.outline, shape.engrave, message))
        return showStatus (message);

    inspector->closeWoodList();
    closeCaptureDialog();
    captureDialog = std::make_unique<CaptureDialog> (*this, shape, suggestCaptureName (loop, allLayers));
    showCaptureDialog();
    showStatus ({});
}

void KelvaneDesignEditor::showCaptureDialog()
{
    addAndMakeVisible (*captureDialog);
    captureDialog->setCentreRelative (0.5f, 0.5f);
    captureDialog->toFront (false);

    if (auto* host = AppHost::getInstance())
        host->beginModalPanel (captureDialog.get());

    captureDialog->grabKeyboardFocus();
}

void KelvaneDesignEditor::closeCaptureDialog()
{
    if (captureDialog == nullptr || ! captureDialog->isVisible())
        return;

    if (auto* host = AppHost::getInstance())
        host->endModalPanel (captureDialog.get());

    captureDialog->setVisible (false); // it may be running this; the next one replaces it

    if (isShowing())
        grabKeyboardFocus();
}
