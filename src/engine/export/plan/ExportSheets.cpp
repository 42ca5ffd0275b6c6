#include "engine/export/plan/ExportSheets.h"

#include "engine/export/parts/ExportParts.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Attempt.h"

Point<double> KelvaneExportSheets::getPieceSizeMM() const
{
    // Rounded, or the floats of a path would make a page of 7 in too large for a frame of 7 in.
    const auto bounds = backgroundOuter.getBounds();
    return { roundedMM (bounds.getWidth()), roundedMM (bounds.getHeight()) };
}

KelvaneExportSheets collectExportSheets (const KelvaneExportProject& project)
{
    KelvaneExportSheets all;
    all.pageWidthMM = project.document.widthMM;
    all.pageHeightMM = project.document.heightMM;
    all.backgroundOutline.addRectangle (project.getPage());
    all.backgroundOuter = all.backgroundOutline;
    all.backgroundFill = project.getBackdropFill();
    all.hasBackground = project.background.has_value();
    all.loosePieces = describeLoosePieces (project);

    if (const auto cutout = project.getCutoutOutline(); ! cutout.isEmpty())
    {
        all.backgroundOutline = all.backgroundOuter = cutout;
        attempt ("The cutout keeps its openings", [&] { all.backgroundOuter = fillPathHoles (cutout); });
    }

    const auto layers = listExportSheetLayers (project);

    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
    {
        const auto& sheet = **layer;
        KelvaneExportSheet exported { sheet.name, sheet.material.fill.transformed (sheet.toPage), sheet.outline,
                                      sheet.engraving };
        exported.outline.applyTransform (sheet.toPage);
        exported.engraving.applyTransform (sheet.toPage);
        all.sheets.push_back (std::move (exported));
    }

    return all;
}
