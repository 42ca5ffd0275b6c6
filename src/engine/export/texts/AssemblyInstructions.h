#pragma once

#include "framework/core/toolkit.h"

struct KelvaneExportProject;
struct KelvaneLightboxPlan;
struct KelvaneSvgExportOptions;

/** What each file of a lightbox export is for, and how to put the piece together. */
String buildAssemblyInstructions (const KelvaneExportProject&, const String& projectName,
                                  const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&);
