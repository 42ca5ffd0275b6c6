#pragma once

#include "engine/export/parts/ExportParts.h"

struct KelvaneExportLayer;
struct KelvaneExportProject;
struct KelvaneExportSheets;
struct KelvaneSvgExportOptions;

// The parts of an edge-lit sign: clear panels, one for each sheet, and the wooden base with the LED strip that they
// stand in.

struct KelvaneLedBase
{
    std::vector<KelvaneExportPartGroup> groups;
    double widthMM = 0, depthMM = 0, totalHeightMM = 0, wallHeightMM = 0;
    double slotPitchMM = 0, slotLengthMM = 0, slotWidthMM = 0;
    double woodMM = 0;
};

/** Without groups when there is no panel or no page. */
KelvaneLedBase buildLedBase (const KelvaneExportSheets&, const KelvaneSvgExportOptions&, int panels);

/** One group for each sheet, lowest first, mirrored: the engraving is on the back. */
std::vector<KelvaneExportPartGroup> buildAcrylicPanels (const KelvaneExportProject&, const KelvaneExportSheets&,
                                                        const KelvaneSvgExportOptions&);

/** What of a panel shows above the base: the piece, on a low plinth where it is not flat over the whole slot. */
Path buildPanelAboveTab (const KelvaneExportSheets&);

/** The same with a tab at its foot. */
Path buildPanelOutline (const Path& aboveTab, double tabMM);

/** The sheet's outline as a line, and its engraving. */
Path buildPanelEngraving (const KelvaneExportLayer&);
