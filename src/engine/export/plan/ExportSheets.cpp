#include "engine/export/plan/ExportSheets.h"

#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "studio/sheets/KelvaneEffect.h"

namespace
{
/** Visits the sheets lowest first, and in the place of a group the sheets that lie in it. */
template <typename Visit>
void visitSheets (const std::vector<KelvaneEffect*>& sheets, bool visibleOnly, Visit visit)
{
    for (auto* sheet : sheets)
    {
        if (visibleOnly && ! sheet->isVisible())
            continue;

        if (sheet->kind == SheetKind::image)
            visitSheets (sheet->getChildSheets(), visibleOnly, visit);
        else
            visit (*sheet);
    }
}

String describeBuildFailure (KelvaneEffect& sheet)
{
    if (sheet.kind == SheetKind::design && sheet.buildResult.error.isNotEmpty())
        return "The design sheet \"" + sheet.name + "\" could not build. Review it in Edit Sheet.";

    if (sheet.kind == SheetKind::text && sheet.textSheet.isSheet)
    {
        sheet.getTextSheetOutline();

        if (sheet.textSheetResult.error.isNotEmpty())
            return "The text sheet \"" + sheet.name + "\" could not build. Review it in Sheet & Openings.";
    }

    return {};
}
}

KelvaneEffect* KelvaneExportProject::getBackgroundSheet() const
{
    const auto found = std::find_if (sheets.begin(), sheets.end(), [] (auto* sheet) { return sheet->isBackground(); });
    return found != sheets.end() ? *found : nullptr;
}

Path KelvaneExportProject::getCutoutOutline() const
{
    auto* background = getBackgroundSheet();
    return background != nullptr ? background->getCutoutOutline() : Path();
}

KelvaneExportSheets collectExportSheets (const KelvaneExportProject& project)
{
    KelvaneExportSheets all;
    all.pageWidthMM = project.document.widthMM;
    all.pageHeightMM = project.document.heightMM;
    all.backgroundOutline.addRectangle (project.getPage());
    all.backgroundOuter = all.backgroundOutline;

    if (auto* background = project.getBackgroundSheet())
    {
        all.backgroundFill = background->getCutoutDesign().getMaterialFill ({});
        all.hasBackground = true;

        if (const auto cutout = background->getCutoutOutline(); ! cutout.isEmpty())
        {
            all.backgroundOutline = cutout;
            all.backgroundOuter = cutout;

            try
            {
                all.backgroundOuter = fillPathHoles (cutout);
            }
            catch (const std::exception&)
            {
            }
        }
    }

    const auto layers = listExportSheetLayers (project);

    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
    {
        const auto& sheet = **layer;
        const auto toPage = getDesignToPageTransform (sheet);
        KelvaneExportSheet exported;
        exported.name = sheet.name;
        exported.fill = sheet.getDesign().getMaterialFill (toPage);
        exported.outline = sheet.buildResult.outline;
        exported.outline.applyTransform (toPage);
        exported.engraving = sheet.buildResult.engraving;
        exported.engraving.applyTransform (toPage);
        all.sheets.push_back (std::move (exported));
    }

    return all;
}

String findFirstSheetBuildFailure (const KelvaneExportProject& project)
{
    String message;
    visitSheets (project.sheets, true,
                 [&] (KelvaneEffect& sheet)
                 {
                     if (message.isEmpty())
                         message = describeBuildFailure (sheet);
                 });
    return message;
}

std::vector<KelvaneEffect*> listExportSheetLayers (const KelvaneExportProject& project)
{
    std::vector<KelvaneEffect*> found;
    visitSheets (project.sheets, true,
                 [&] (KelvaneEffect& sheet)
                 {
                     if (sheet.kind == SheetKind::design && ! sheet.buildResult.outline.isEmpty())
                         found.push_back (&sheet);
                 });
    return found;
}

std::vector<KelvaneEffect*> listDesignSheets (const KelvaneExportProject& project)
{
    std::vector<KelvaneEffect*> found;
    visitSheets (project.sheets, false,
                 [&] (KelvaneEffect& sheet)
                 {
                     if (sheet.kind == SheetKind::design)
                         found.push_back (&sheet);
                 });
    return found;
}

StringArray listDesignSheetIds (const KelvaneExportProject& project)
{
    StringArray ids;

    for (auto* sheet : listDesignSheets (project))
        ids.add (sheet->artworkId);

    return ids;
}

AffineTransform getDesignToPageTransform (const KelvaneEffect& sheet)
{
    return AffineTransform::scale ((float) (1.0 / sheet.design.widthMM), (float) (1.0 / sheet.design.heightMM))
        .followedBy (sheet.getSheetToPageTransform());
}
