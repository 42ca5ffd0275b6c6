#pragma once

#include "export/KelvaneExportProject.h"
#include "export/KelvaneSvgExportOptions.h"

/** The export dialog offers these styles only. */
inline bool canExportStyle (int style) { return style == lightboxStyle; }

/** Writes the project as a folder of files for its style. False when anything failed: the files of an earlier export
    are then still there, each whole. Every file name begins with the folder's name.

    Message thread only. */
bool exportProject (const KelvaneExportProject&, const File& folder, const KelvaneSvgExportOptions&);
