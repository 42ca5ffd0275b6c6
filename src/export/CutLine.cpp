#include "export/CutLine.h"

#include "export/ExportSheets.h"
#include "export/KelvaneSvgExportOptions.h"
#include "sheetbuild/SheetPaths.h"

Path buildCutLine (const KelvaneExportSheets& sheets, const KelvaneSvgExportOptions& options)
{
    const auto& piece = sheets.backgroundOuter;

    if (options.borderMM < 0.05 || piece.isEmpty())
        return piece;

    try
    {
        return offsetPath (piece, options.getBorderMM());
    }
    catch (const std::exception&)
    {
        return piece;
    }
}
