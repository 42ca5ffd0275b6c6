#include "export/ProjectExport.h"

#include "core/Resources.h"
#include "export/BoxParts.h"
#include "export/ExportFileNames.h"
#include "export/ExportSheets.h"
#include "export/KelvaneLightboxPlan.h"
#include "export/KelvaneSvgExportOptions.h"
#include "export/MaterialLayout.h"
#include "export/PartsSvg.h"
#include "export/ProjectSvg.h"
#include "export/SheetParts.h"
#include "export/StagedFolder.h"
#include "sheets/KelvaneEffect.h"

namespace
{
using FileName = String (*) (const String& project, int number, int count);

/** Writes a lightbox; each step throws when something cannot be made or written. */
class LightboxExport
{
public:
    LightboxExport (const KelvaneExportProject& openProject, const KelvaneSvgExportOptions& exportOptions,
                    StagedFolder& folder, const String& projectName)
        : project (openProject)
        , options (exportOptions)
        , files (folder)
        , name (projectName)
        , plan (planLightbox (openProject, exportOptions))
    {
    }

    void writeSheets()
    {
        writeDrawing ("SVG Files/" + name + ".svg", buildDocumentSvg (project, options));
        const auto ids = listDesignSheetIds (project);

        for (const auto* sheet : listExportSheetLayers (project))
        {
            const bool isEngraved = options.engraving == engraveMarks && ! sheet->buildResult.engraving.isEmpty();
            const auto fileName =
                singleLayerFileName (name, ids.indexOf (sheet->artworkId) + 1, sheet->name, isEngraved);
            writeDrawing ("SVG Files/Single Layers/" + fileName, buildDocumentSvg (project, options, sheet->artworkId));
        }

        KelvaneSheetUnits sheets;
        require (buildSheetUnits (project, options, plan, true, sheets));
        writeMaterial ("SVG Files/", layersFileName, sheets.groups, sheets.units,
                       layoutSheetUnits (sheets.units, plan));
    }

    void writeParts()
    {
        std::vector<KelvaneExportPartGroup> groups;
        require (buildLightboxPartGroups (project, options, plan, true, groups));
        writeGroups ("SVG Files/", partsFileName, filterPartGroups (groups, false));

        const auto jig = filterPartGroups (groups, true);
        writeGroups ("Assembly Jig/", jigFileName, jig);
        int modelSize = 0;

        if (const auto* model = getLargeEmbeddedResource ("Assembly_Jig_3D_Print_stl", modelSize);
            ! jig.empty() && model != nullptr && modelSize > 0)
            require (files.write (String ("Assembly Jig/") + jigModelFileName, model, (size_t) modelSize));
    }

    void writePictures()
    {
        require (project.renderFullSize == nullptr
                 || project.renderFullSize (
                     [this] (const Image& picture)
                     {
                         PNGImageFormat png;
                         return files.writeImage (name + " Preview.png", picture, png);
                     }));
    }

private:
    static void require (bool succeeded)
    {
        if (! succeeded)
            throw std::runtime_error ("Not everything could be made or written.");
    }

    void writeDrawing (const String& path, const String& svg)
    {
        require (svg.isNotEmpty() && files.writeText (path, svg));
    }

    void writeGroups (const String& folder, FileName fileName, const std::vector<KelvaneExportPartGroup>& groups)
    {
        const auto units = buildLayoutUnits (groups, plan);
        writeMaterial (folder, fileName, groups, units,
                       layoutOnMaterial (units, plan.materialWidthMM, plan.materialHeightMM, false));
    }

    void writeMaterial (const String& folder, FileName fileName, const std::vector<KelvaneExportPartGroup>& groups,
                        const std::vector<KelvaneLayoutUnit>& units, const std::vector<KelvaneMaterialSheet>& pieces)
    {
        for (size_t i = 0; i < pieces.size(); ++i)
            writeDrawing (folder + fileName (name, (int) i + 1, (int) pieces.size()),
                          buildMaterialSheetSvg (groups, units, pieces[i], project.document));
    }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    StagedFolder& files;
    const String name;
    const KelvaneLightboxPlan plan;
};
}

bool exportProject (const KelvaneExportProject& project, const File& folder, const KelvaneSvgExportOptions& options)
{
    const auto name = folder.getFileName();

    try
    {
        if (findFirstSheetBuildFailure (project).isNotEmpty())
            return false;

        StagedFolder files (folder);
        LightboxExport lightbox (project, options, files, name);
        lightbox.writeSheets();
        lightbox.writeParts();
        lightbox.writePictures();

        if (! files.publish (listEarlierOutputs (folder, name)))
            return false;
    }
    catch (const std::exception& failure)
    {
        Logger::writeToLog ("Export failed: " + String (failure.what()));
        return false;
    }

    removeEmptyExportFolders (folder);
    return true;
}
