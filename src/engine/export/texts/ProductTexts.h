#pragma once

#include "framework/core/toolkit.h"

struct KelvaneDocument;
struct KelvaneExportProject;
struct KelvaneExportSheets;
struct KelvaneSvgExportOptions;

/** How to make a piece of any style but the lightbox from its exported files. */
String composeProductInstructions (const KelvaneExportProject&, const String& projectName,
                                   const KelvaneSvgExportOptions&);

/** What the export dialog says about the chosen style; empty for the lightbox. */
String describeProductStyle (const KelvaneDocument&, const KelvaneExportSheets&, const KelvaneSvgExportOptions&,
                             int visibleSheets);
