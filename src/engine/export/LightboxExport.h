#pragma once

#include "framework/core/toolkit.h"

class StagedFolder;
struct KelvaneExportProject;
struct KelvaneLightboxPlan;
struct KelvaneSvgExportOptions;

/** Writes the cut files of the sheets and of all parts, the jig's model and the instructions. Throws
    std::runtime_error when a shape cannot be built. */
void writeLightboxFiles (const KelvaneExportProject&, const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&,
                         const String& projectName, StagedFolder&);
