#pragma once

#include "export/ExportParts.h"

class KelvaneEffect;
struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

// The sheets as parts to cut. Throws std::runtime_error when a shape cannot be built.

/** The sheet grown by the thickness on every side, so that it covers the box walls; in millimetres of its design. */
Path buildBoxFrontBackOutline (const KelvaneEffect&, double thicknessMM);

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

/** A thickness above 0 makes it a front or back of the box. */
KelvaneSheetCut buildSheetCut (const KelvaneEffect&, int engravingMode, double boxThicknessMM);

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
