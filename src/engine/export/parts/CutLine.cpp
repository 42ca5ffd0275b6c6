#include "engine/export/parts/CutLine.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"

Path buildCutLine (const KelvaneExportSheets& sheets, const KelvaneSvgExportOptions& options)
{
    const auto& piece = sheets.backgroundOuter;

    if (options.borderMM < 0.05 || piece.isEmpty())
        return piece;

    return offsetPath (piece, options.getBorderMM());
}
