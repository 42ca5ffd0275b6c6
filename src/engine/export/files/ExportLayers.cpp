#include "engine/export/files/ExportLayers.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/parts/SheetParts.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"

std::vector<KelvaneExportLayer> collectExportLayers (const KelvaneExportProject& project, bool engravingAsCut,
                                                     bool knockOut, bool withBackground)
{
    std::vector<KelvaneExportLayer> layers;

    if (const auto& background = project.background; withBackground && background)
    {
        const auto& material = background->material;
        KelvaneExportLayer card { background->name, material.colour, material.fill, background->cutout, {} };

        if (card.outline.isEmpty())
            card.outline.addRectangle (project.getPage());

        layers.push_back (std::move (card));
    }

    for (const auto* sheet : listExportSheetLayers (project))
    {
        const auto& toPage = sheet->toPage;
        auto parts = buildSheetCut (*sheet, engravingAsCut ? cutMarks : engraveMarks, 0);
        parts.applyTransform (toPage);
        layers.push_back ({ sheet->name, sheet->material.colour, sheet->material.fill.transformed (toPage),
                            std::move (parts.cut), std::move (parts.engrave) });
    }

    if (knockOut)
    {
        std::vector<Path> above; // as they are before any of them is cut

        for (size_t i = layers.size(); i-- > 0;)
        {
            auto whole = layers[i].outline;

            if (! above.empty())
                layers[i].outline = subtractAndTidy (whole, unionPaths (above));

            above.push_back (std::move (whole));
        }
    }

    return layers;
}
