#include "engine/export/plan/KelvaneLightboxPlan.h"

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/parts/BoxParts.h"
#include "engine/export/parts/SheetParts.h"
#include "engine/export/plan/MaterialLayout.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Attempt.h"

namespace
{
constexpr double marginsMM = 2 * materialMarginMM;
constexpr double toleranceMM = 0.000001;

using Sheets = std::vector<const KelvaneProjectSheet*>;

/** As wide as the narrowest border of a sheet, so that the spacers hide behind it. */
double findSpacerWidth (const Sheets& sheets)
{
    auto narrowest = std::numeric_limits<double>::max();

    for (const auto* sheet : sheets)
    {
        const auto onPage = sheet->sizeOnPageMM;
        const auto border = sheet->narrowestBorderMM * jmin (onPage.x / sheet->widthMM, onPage.y / sheet->heightMM);

        if (border >= 1)
            narrowest = jmin (narrowest, border);
    }

    return narrowest == std::numeric_limits<double>::max() ? 6.0 : jlimit (3.0, 15.0, narrowest);
}

void planSpacers (KelvaneLightboxPlan& plan, int mode)
{
    mode = jlimit<int> (noSpacers, leftRightSpacers, mode);

    if (mode == noSpacers)
        return;

    plan.spacerGaps = jmax (0, plan.sheetCount - 1) + (plan.backdrop ? 1 : 0);
    plan.spacerMode = plan.spacerGaps > 0 ? mode : noSpacers;
    plan.spacerPieces = plan.spacerMode == squareSpacers ? plan.spacerGaps : 2 * plan.spacerGaps;
}

/** The model has one size: a step of 3.1 mm for the front of a box, and room for 13 layers of 3.1 mm. */
bool doesJigModelSuit (const KelvaneLightboxPlan& plan, double thicknessMM)
{
    // Thinner ones would leave the stack beside its place on the front, thicker ones do not get under the step.
    constexpr Range<double> frontsMM (2.85, 3.25);
    constexpr double heightMM = 40;
    return (! plan.jigWithBox || frontsMM.contains (thicknessMM)) && (plan.jigSteps - 1) * thicknessMM < heightMM;
}

void planJig (KelvaneLightboxPlan& plan, bool withBox, int layersInBox, double thicknessMM)
{
    constexpr int fewestLayers = 13;
    plan.jig = true;
    plan.jigWithBox = withBox;
    plan.jigSteps = withBox ? layersInBox + 1 : plan.spacerGaps + plan.sheetCount;
    plan.jigLayers = jmax (plan.jigSteps, fewestLayers);
    plan.jigArmWidthMM = jmax (thicknessMM + 8, 12.0);
    plan.jigArmLengthMM = 80;
    plan.jigModelSuits = doesJigModelSuit (plan, thicknessMM);

    // The L-shaped layers lie in one another's corners, or two and two as a rectangle, whichever gets more on a piece.
    const auto usableWidth = plan.materialWidthMM - marginsMM, usableHeight = plan.materialHeightMM - marginsMM;
    const auto shorter = jmin (usableWidth, usableHeight);
    const auto outer = plan.jigArmWidthMM + plan.jigArmLengthMM, step = plan.jigArmWidthMM + materialPartGapMM;
    const int nested =
        shorter + toleranceMM < outer ? 1 : jmin ((int) ((shorter - outer) / step + toleranceMM) + 1, plan.jigLayers);
    const auto nestSide = (nested - 1) * step + outer;
    plan.jigPaired = 2 * countFits (step + outer, outer, usableWidth, usableHeight)
                     > nested * countFits (nestSide, nestSide, usableWidth, usableHeight);
    plan.jigNestDepth = plan.jigPaired ? 2 : nested;
}

void checkSizes (KelvaneLightboxPlan& plan, bool withBox, double thicknessMM)
{
    const auto check = [&] (const String& name, double width, double height)
    {
        if (! materialFits (width, height, plan))
            plan.tooLarge.push_back ({ name, width, height });
    };

    check (plan.sheetCount == 1 ? "The sheet" : "The sheets", plan.pieceWidthMM, plan.pieceHeightMM);

    if (! withBox)
        return;

    const auto width = plan.pageWidthMM + 2 * thicknessMM, height = plan.pageHeightMM + 2 * thicknessMM;
    check ("The box front, sheet " + String (plan.getSheetNumber (plan.sheetCount)), width, height);

    if (plan.bottomAsBack && ! plan.backdrop)
        check ("The box back, sheet " + String (plan.getSheetNumber (1)), width, height);
}

/** Counts the pieces of material for some of the parts and notes those that fit none. */
int countMaterialSheets (KelvaneLightboxPlan& plan, const std::vector<KelvaneExportPartGroup>& groups)
{
    const auto units = buildLayoutUnits (groups, plan);
    const auto sheets = layoutOnMaterial (units, plan.materialWidthMM, plan.materialHeightMM, false);

    for (const auto& sheet : sheets)
        if (sheet.oversize)
        {
            const auto& unit = units[(size_t) sheet.placements.front().unit];
            plan.tooLarge.push_back ({ unit.label, unit.widthMM, unit.heightMM });
        }

    return (int) sheets.size();
}
}

KelvaneLightboxPlan planLightbox (const KelvaneExportProject& project, const KelvaneSvgExportOptions& chosen)
{
    auto options = chosen;

    if (options.style != lightboxStyle)
    {
        options.box = options.backdrop = options.bottomAsBack = options.jig = false;
        options.spacers = noSpacers;
    }

    const auto sheets = listExportSheetLayers (project);
    const auto thickness = options.getThicknessMM();
    KelvaneLightboxPlan plan;
    plan.sheetCount = (int) sheets.size();

    for (const auto* sheet : sheets)
        plan.sheetNumbers.push_back (sheet->number);

    plan.pageWidthMM = project.document.widthMM;
    plan.pageHeightMM = project.document.heightMM;

    const auto cutout = project.getCutoutOutline().getBounds();
    plan.pieceWidthMM = cutout.isEmpty() ? plan.pageWidthMM : roundedMM (cutout.getWidth());
    plan.pieceHeightMM = cutout.isEmpty() ? plan.pageHeightMM : roundedMM (cutout.getHeight());
    plan.backdrop = options.box && options.backdrop && ! sheets.empty();
    plan.lightHole = plan.backdrop && options.lightHole;
    plan.lightSpaceMM = plan.backdrop ? jlimit (0.0, 50.0, options.lightSpaceMM) : 0.0;
    planSpacers (plan, options.spacers);
    plan.engravedSheetCount =
        (int) std::count_if (sheets.begin(), sheets.end(), [] (auto* sheet) { return ! sheet->engraving.isEmpty(); });
    plan.spacerWidthMM = findSpacerWidth (sheets);
    plan.bottomAsBack = options.box && options.bottomAsBack && (plan.backdrop || plan.sheetCount >= 2);

    // The top sheet is the front and lies on the walls; so does a lowest layer that closes the box.
    const int layersInBox =
        jmax (plan.sheetCount - 1, 0) + (plan.backdrop ? 1 : 0) - (plan.bottomAsBack ? 1 : 0) + plan.spacerGaps;
    plan.boxDepthMM = jmax (layersInBox * thickness + plan.lightSpaceMM, thickness);

    const auto material = options.getMaterialSizeMM();
    plan.materialWidthMM = material.x;
    plan.materialHeightMM = material.y;

    if (! sheets.empty())
    {
        plan.topSheetName = sheets.back()->name;
        plan.bottomSheetName = sheets.front()->name;
        plan.jigAvailable = cutoutKeepsPageEdge (project);
        checkSizes (plan, options.box, thickness);
    }

    if (options.jig && plan.jigAvailable)
        planJig (plan, options.box, layersInBox, thickness);

    std::vector<KelvaneExportPartGroup> groups;
    buildLightboxPartGroups (project, options, plan, false, groups);
    plan.partSheets = countMaterialSheets (plan, filterPartGroups (groups, false));
    plan.jigSheets = countMaterialSheets (plan, filterPartGroups (groups, true));

    KelvaneSheetUnits sheetUnits;
    buildSheetUnits (project, options, plan, false, sheetUnits);
    plan.layerSheets = (int) layoutSheetUnits (sheetUnits.units, plan).size();
    return plan;
}

bool materialFits (double widthMM, double heightMM, const KelvaneLightboxPlan& plan)
{
    const auto usableWidth = plan.materialWidthMM - marginsMM + toleranceMM;
    const auto usableHeight = plan.materialHeightMM - marginsMM + toleranceMM;
    return (widthMM <= usableWidth && heightMM <= usableHeight) || (heightMM <= usableWidth && widthMM <= usableHeight);
}

int countFits (double a, double b, double usableWidth, double usableHeight)
{
    const auto along = [] (double available, double size)
    {
        return available + toleranceMM >= size
                   ? (int) ((available + materialPartGapMM) / (size + materialPartGapMM) + toleranceMM)
                   : 0;
    };

    return jmax (along (usableHeight, a) * along (usableWidth, b), along (usableHeight, b) * along (usableWidth, a));
}

bool cutoutKeepsPageEdge (const KelvaneExportProject& project)
{
    const auto cutout = project.getCutoutOutline();

    if (cutout.isEmpty())
        return true;

    Path outer;

    if (! attempt ("No jig", [&] { outer = fillPathHoles (cutout); }))
        return false;

    constexpr int steps = 40;
    constexpr float inset = 0.3f;
    const auto page = project.getPage();
    const auto inside = page.reduced (inset);

    for (int i = 0; i <= steps; ++i)
    {
        const auto x = jlimit (inside.getX(), inside.getRight(), page.getWidth() * (float) i / steps);
        const auto y = jlimit (inside.getY(), inside.getBottom(), page.getHeight() * (float) i / steps);

        if (! outer.contains (x, inside.getY()) || ! outer.contains (x, inside.getBottom())
            || ! outer.contains (inside.getX(), y) || ! outer.contains (inside.getRight(), y))
            return false;
    }

    return true;
}
