#include "engine/export/ProjectExport.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/LightboxExport.h"
#include "engine/export/ProductExport.h"
#include "engine/export/files/ExportFileNames.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/parts/CutLine.h"
#include "engine/export/pictures/PrintPicture.h"
#include "engine/export/plan/ExportSheets.h"

namespace
{
/** The document's picture and what is to be printed; false when there is no picture or it could not be written. */
bool writePictures (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options, const String& name,
                    StagedFolder& files)
{
    if (project.renderFullSize == nullptr)
        return true;

    const auto sheets = collectExportSheets (project);
    const auto page = project.getPage();
    const auto& piece = sheets.backgroundOuter;
    const auto cutLine = buildCutLine (sheets, options);

    return project.renderFullSize (
        [&] (const Image& picture)
        {
            try
            {
                files.writePicture (name + " Preview.png", picture);

                if (isPrintedStyle (options.style))
                    files.writePicture (name + " Print.png",
                                        renderPrintPicture (picture, page, piece, cutLine, options.mirrorsPrint()));
                else if (options.style == imageTransferStyle)
                    files.writePicture (name + " Sublimation Print.png",
                                        renderPrintPicture (picture, page, piece, piece, true));
                return true;
            }
            catch (const std::bad_alloc&) // prints are large
            {
                return false;
            }
        });
}
}

bool exportProject (const KelvaneExportProject& project, const File& folder, const KelvaneSvgExportOptions& options)
{
    if (project.canvasPixels.x <= 0 || findFirstSheetBuildFailure (project).isNotEmpty())
        return false;

    const auto name = folder.getFileName();

    try
    {
        StagedFolder files (folder);
        const auto writeCutFiles = options.style == lightboxStyle ? writeLightboxFiles : writeProductFiles;
        writeCutFiles (project, options, name, files);

        if (! writePictures (project, options, name, files) || ! files.publish (listEarlierOutputs (folder, name)))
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
