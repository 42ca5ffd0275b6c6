#pragma once

#include "framework/core/toolkit.h"

struct KelvaneExportSheets;
struct KelvaneSvgExportOptions;

/** Where a printed design is cut out: round the piece, with the white border of the options. Throws std::runtime_error
    when that cannot be computed. */
Path buildCutLine (const KelvaneExportSheets&, const KelvaneSvgExportOptions&);
