#include "engine/export/ProjectExport.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/LightboxExport.h"
#include "engine/export/ProductExport.h"
#include "engine/export/files/ExportFileNames.h"
#include "engine/export/files/ExportRecord.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "framework/core/Attempt.h"

KelvaneExportOutcome exportProject (const KelvaneExportProject& project, const File& folder,
                                    const KelvaneSvgExportOptions& options, const KelvaneExportPictures& pictures)
{
    KelvaneExportOutcome outcome;

    if (project.canvasPixels.x <= 0)
        return outcome;

    const auto name = folder.getFileName();

    try
    {
        if (project.buildFailure.isNotEmpty())
            throw std::runtime_error (project.buildFailure.toStdString());

        const auto plan = planLightbox (project, options);
        StagedFolder files (folder);

        if (options.style == lightboxStyle)
            writeLightboxFiles (project, options, plan, name, files);
        else
            exportProductStyle (project, options, name, files);

        outcome.isWritten = files.publish (listEarlierOutputs (folder, name));

        if (outcome.isWritten)
            outcome.missingPictures = writeExportPictures (project, options, plan, pictures, name, files);

        outcome.renamedFiles = files.getRenamedFiles();
        outcome.strayFiles = files.getStrayFiles();
    }
    catch (const std::exception& failure)
    {
        outcome.failure = describeFailure (failure);
        Logger::writeToLog ("Export failed: " + outcome.failure);
    }

    if (outcome.isWritten)
        removeEmptyExportFolders (folder);

    return outcome;
}

bool hasBox (const File& exportFolder)
{
    const auto files = ExportRecord (exportFolder).getFiles();
    return std::any_of (files.begin(), files.end(),
                        [] (const File& file) {
                            return file.getFileName().contains (" Parts ")
                                   && file.loadFileAsString().contains ("id=\"box-wall-top\"");
                        });
}
