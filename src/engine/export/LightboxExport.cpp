#include "engine/export/LightboxExport.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportFileNames.h"
#include "engine/export/files/PartsSvg.h"
#include "engine/export/files/ProjectSvg.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/parts/BoxParts.h"
#include "engine/export/parts/SheetParts.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/export/plan/MaterialLayout.h"
#include "engine/export/texts/AssemblyInstructions.h"
#include "framework/core/Resources.h"

namespace
{
using FileName = String (*) (const String& project, int number, int count);

class LightboxExport
{
public:
    LightboxExport (const KelvaneExportProject& openProject, const KelvaneSvgExportOptions& exportOptions,
                    const KelvaneLightboxPlan& lightboxPlan, StagedFolder& folder, const String& projectName)
        : project (openProject)
        , options (exportOptions)
        , files (folder)
        , name (projectName)
        , plan (lightboxPlan)
    {
    }

    void writeSheets()
    {
        files.writeTextFile ("SVG Files/" + name + ".svg", buildDocumentSvg (project, options, plan));

        for (const auto* sheet : listExportSheetLayers (project))
            files.writeTextFile ("SVG Files/Single Layers/" + singleLayerFileName (name, *sheet, options),
                                 buildDocumentSvg (project, options, plan, sheet->number));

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

        writeGroups ("Assembly Jig/", jigFileName, filterPartGroups (groups, true));
        int modelSize = 0;

        if (const auto* model = getLargeEmbeddedResource ("Assembly_Jig_3D_Print_stl", modelSize);
            plan.jigModelSuits && model != nullptr && modelSize > 0)
            files.write (String ("Assembly Jig/") + jigModelFileName, model, (size_t) modelSize);
    }

    void writeInstructions()
    {
        files.writeTextFile (name + " Assembly Instructions.txt",
                             buildAssemblyInstructions (project, name, options, plan));
    }

private:
    static void require (bool succeeded)
    {
        if (! succeeded)
            throw std::runtime_error ("A part could not be built.");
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
            files.writeTextFile (folder + fileName (name, (int) i + 1, (int) pieces.size()),
                                 buildMaterialSheetSvg (groups, units, pieces[i], project.document));
    }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    StagedFolder& files;
    const String name;
    const KelvaneLightboxPlan& plan;
};
}

void writeLightboxFiles (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                         const KelvaneLightboxPlan& plan, const String& projectName, StagedFolder& files)
{
    LightboxExport lightbox (project, options, plan, files, projectName);
    lightbox.writeSheets();
    lightbox.writeParts();
    lightbox.writeInstructions();
}
