#include "engine/export/parts/SheetParts.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportColours.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/FrameOutline.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "studio/sheets/KelvaneEffect.h"

namespace
{
constexpr double narrowestMM = 0.05;

Rectangle<float> getSizeRectangle (const KelvaneEffect& sheet, double thicknessMM)
{
    const auto onPage = sheet.getSizeOnPage();
    const auto grownX = sheet.design.widthMM * thicknessMM / jmax (onPage.x, 0.001);
    const auto grownY = sheet.design.heightMM * thicknessMM / jmax (onPage.y, 0.001);
    return Rectangle<double> (sheet.design.widthMM, sheet.design.heightMM).expanded (grownX, grownY).toFloat();
}
}

Path buildBoxFrontBackOutline (const KelvaneEffect& sheet, double thicknessMM)
{
    const auto& design = sheet.design;
    const auto shape = buildFrameOutline (design.widthMM, design.heightMM, 0, design.sheetOutline);
    const auto rim = buildFrameOutline (design.widthMM, design.heightMM, narrowestMM, design.sheetOutline);

    if (shape.isEmpty() || rim.isEmpty())
        throw std::runtime_error ("The box front or back could not be built.");

    Path ring;
    ring.setUsingNonZeroWinding (false);
    ring.addRectangle (getSizeRectangle (sheet, thicknessMM));
    ring.addPath (fillPathHoles (shape));
    return unionPaths ({ removeNarrowPaths (sheet.buildResult.outline, narrowestMM), ring, rim });
}

double getBoxOverhang (const KelvaneEffect& sheet, const std::vector<KelvaneEffect*>& exported,
                       const KelvaneSvgExportOptions& options, const KelvaneLightboxPlan& plan)
{
    const bool isFront = options.box && &sheet == exported.back();
    const bool isBack = plan.bottomAsBack && ! plan.backdrop && &sheet == exported.front();
    return isFront || isBack ? options.getThicknessMM() : 0.0;
}

KelvaneSheetCut buildSheetCut (const KelvaneEffect& sheet, int engravingMode, double boxOverhangMM)
{
    const auto& result = sheet.buildResult;
    KelvaneSheetCut parts;
    parts.cut = boxOverhangMM > 0 ? buildBoxFrontBackOutline (sheet, boxOverhangMM)
                                  : removeNarrowPaths (result.outline, narrowestMM);

    if (engravingMode == cutMarks && ! result.engraving.isEmpty())
        parts.cut = removeNarrowPaths (subtractPaths (parts.cut, result.engraving), narrowestMM);

    if (engravingMode == engraveMarks)
        parts.engrave = result.engraving;

    return parts;
}

bool buildSheetUnits (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                      const KelvaneLightboxPlan& plan, bool exact, KelvaneSheetUnits& result)
{
    const auto ids = listDesignSheetIds (project);
    const auto colours = collectSheetColours (project, options);
    const auto sheets = listExportSheetLayers (project);

    for (const auto* sheet : sheets)
    {
        const int index = jmax (0, ids.indexOf (sheet->artworkId));
        const auto overhang = getBoxOverhang (*sheet, sheets, options, plan);
        KelvaneSheetCut parts;

        if (exact)
            parts = buildSheetCut (*sheet, options.engraving, overhang);
        else
            parts.cut.addRectangle (overhang > 0 ? getSizeRectangle (*sheet, overhang)
                                                 : sheet->buildResult.outline.getBounds());

        const auto toPage = getDesignToPageTransform (*sheet);
        parts.applyTransform (toPage);
        const auto bounds = parts.cut.getBounds();

        if (bounds.isEmpty())
            return false;

        parts.applyTransform (AffineTransform::translation (-bounds.getPosition()));

        const auto number = String (index + 1);
        const auto label = "Sheet " + number + " - " + sheet->name;
        result.groups.push_back ({ label, colours[(size_t) index], {} });

        KelvaneLayoutUnit unit;
        unit.items.push_back ({ (int) result.units.size(), "sheet-" + number, sheet->name, std::move (parts.cut),
                                std::move (parts.engrave) });
        unit.label = label;
        unit.widthMM = roundedMM (bounds.getWidth());
        unit.heightMM = roundedMM (bounds.getHeight());
        unit.keepOrientation = true;
        result.units.push_back (std::move (unit));
    }

    return true;
}
