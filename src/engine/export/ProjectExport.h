#pragma once

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/pictures/ExportPictures.h"

struct KelvaneSvgExportOptions;

/** Writes the project as a folder of files for its style. False when anything failed: the files of an earlier export
    are then still there, each whole. Every file name begins with the folder's name.

    On any thread; the pictures take a long time. */
bool exportProject (const KelvaneExportProject&, const File& folder, const KelvaneSvgExportOptions&,
                    const KelvaneExportPictures&);
