#pragma once

#include "framework/core/toolkit.h"

struct KelvaneDocument;
struct KelvaneExportPartGroup;
struct KelvaneLayoutUnit;
struct KelvaneMaterialSheet;

// Cut files of parts; each group is a layer.

/** As large as the parts need; without their engraving. */
String buildPartsSvg (const std::vector<KelvaneExportPartGroup>&, const KelvaneDocument&);

/** Shows exactly that area. */
String buildFramedPartsSvg (const std::vector<KelvaneExportPartGroup>&, const KelvaneDocument&,
                            Rectangle<double> frameMM);

/** One piece of material with what is placed on it. */
String buildMaterialSheetSvg (const std::vector<KelvaneExportPartGroup>&, const std::vector<KelvaneLayoutUnit>&,
                              const KelvaneMaterialSheet&, const KelvaneDocument&);
