#pragma once

#include "framework/core/toolkit.h"

// Drawings of the project that are complete in themselves.

struct KelvaneExportProject;
struct KelvaneLightboxPlan;
struct KelvaneSvgExportOptions;

/** The sheets as they lie on the page, each a layer of the drawing; with a number only that sheet. With a box the
   drawing is one thickness larger on every side. Empty when a sheet could not be built or there is nothing to export;
   throws when a shape cannot be computed.
 */
String buildDocumentSvg (const KelvaneExportProject&, const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&,
                         int onlySheetNumber = 0);

/** The same with default options as a file; false when there is nothing to export or it could not be written. */
bool writeDocumentSvgFile (const KelvaneExportProject&, const File&);

// All parts of one kind side by side; empty when the options ask for none.
String buildBoxWallsSvg (const KelvaneExportProject&, const KelvaneSvgExportOptions&);
String buildSpacersSvg (const KelvaneExportProject&, const KelvaneSvgExportOptions&);
String buildBackdropSvg (const KelvaneExportProject&, const KelvaneSvgExportOptions&);
String buildJigSvg (const KelvaneExportProject&, const KelvaneSvgExportOptions&);
