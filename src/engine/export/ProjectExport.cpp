#include "engine/export/ProjectExport.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/LightboxExport.h"
#include "engine/export/ProductExport.h"
#include "engine/export/files/ExportFileNames.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"

bool exportProject (const KelvaneExportProject& project, const File& folder, const KelvaneSvgExportOptions& options,
                    const KelvaneExportPictures& pictures)
{
    if (project.canvasPixels.x <= 0 || project.buildFailure.isNotEmpty() || pictures.document.isNull())
        return false;

    const auto name = folder.getFileName();

    try
    {
        const auto plan = planLightbox (project, options);
        StagedFolder files (folder);

        if (options.style == lightboxStyle)
            writeLightboxFiles (project, options, plan, name, files);
        else
            exportProductStyle (project, options, name, files);

        if (files.hasFailed() || ! writeExportPictures (project, options, plan, pictures, name, files)
            || ! files.publish (listEarlierOutputs (folder, name)))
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
