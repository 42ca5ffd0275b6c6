#pragma once

#include "engine/export/KelvaneExportProject.h"

class KelvaneEffect;

// From the layers to the plain records that exports and pictures read. Sheets are those of the layer stack, lowest
// first. Message thread only.

KelvaneExportProject collectExportProject (const std::vector<KelvaneEffect*>& sheets, const KelvaneDocument&,
                                           Point<int> canvasPixels);

/** What to tell the user about the first visible sheet that could not be built; empty when all is well. */
String findFirstSheetBuildFailure (const std::vector<KelvaneEffect*>& sheets);
