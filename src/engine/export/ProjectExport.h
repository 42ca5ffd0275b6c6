#pragma once

#include "engine/export/KelvaneExportProject.h"

struct KelvaneSvgExportOptions;

/** Writes the project as a folder of files for its style. False when anything failed: the files of an earlier export
    are then still there, each whole. Every file name begins with the folder's name.

    On any thread, as long as nothing changes the sheets. */
bool exportProject (const KelvaneExportProject&, const File& folder, const KelvaneSvgExportOptions&);
