#pragma once

#include "framework/core/toolkit.h"

class StagedFolder;
struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

/** Writes the cut files and the instructions of every style but the lightbox. Throws std::runtime_error when there is
    nothing to cut or a shape cannot be built. */
void exportProductStyle (const KelvaneExportProject&, const KelvaneSvgExportOptions&, const String& projectName,
                         StagedFolder&);
