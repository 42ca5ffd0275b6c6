#pragma once

#include "framework/core/toolkit.h"

struct KelvaneDocument;
struct KelvaneLightboxPlan;
struct KelvaneSvgExportOptions;

/** What a lightbox export makes, in a few plain sentences. */
String describeLightbox (const KelvaneDocument&, const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&);

/** "300.0 x 200.0 mm" */
String formatSize (const KelvaneDocument&, double widthMM, double heightMM);
