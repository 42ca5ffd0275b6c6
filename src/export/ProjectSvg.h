#pragma once

#include "core/toolkit.h"

struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

/** The sheets as they lie on the page, each a layer of the drawing; with an id only that sheet. With a box the drawing
    is one thickness larger on every side. Empty when a sheet could not be built or there is nothing to export. */
String buildDocumentSvg (const KelvaneExportProject&, const KelvaneSvgExportOptions&, const String& onlySheetId = {});
