#pragma once

#include "engine/export/parts/ExportParts.h"

struct KelvaneProjectSheet;
struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

// The sheets as parts to cut. Throws std::runtime_error when a shape cannot be built.

/** Without the slivers that are left where edges nearly meet. */
Path subtractAndTidy (const Path& shape, const Path& takenAway);

/** The sheet grown by the thickness on every side, so that it covers the box walls; in millimetres of its design. */
Path buildBoxFrontBackOutline (const KelvaneProjectSheet&, double thicknessMM);

/** How far a sheet is cut larger on every side: the box's front, and its back where that is a sheet, cover the walls.
    `exported` are the sheets of the whole export. */
double getBoxOverhang (const KelvaneProjectSheet&, const std::vector<const KelvaneProjectSheet*>& exported,
                       const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&);

/** What is cut out of the material for a sheet, and what is engraved on it; in millimetres of its design. */
struct KelvaneSheetCut
{
    void applyTransform (const AffineTransform& transform)
    {
        cut.applyTransform (transform);
        engrave.applyTransform (transform);
    }

    Path cut, engrave;
};

KelvaneSheetCut buildSheetCut (const KelvaneProjectSheet&, int engravingMode, double boxOverhangMM);

/** Both lists run side by side, lowest sheet first. */
struct KelvaneSheetUnits
{
    std::vector<KelvaneExportPartGroup> groups; // name and colour only
    std::vector<KelvaneLayoutUnit> units;
};

/** With `exact` off the sheets are plain rectangles, enough for planning. False when a sheet has nothing to cut; the
    lists then end before it. */
bool buildSheetUnits (const KelvaneExportProject&, const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&,
                      bool exact, KelvaneSheetUnits&);
