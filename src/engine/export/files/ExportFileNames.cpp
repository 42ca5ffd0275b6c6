#include "engine/export/files/ExportFileNames.h"

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/StagedFolder.h"

namespace
{
const char* const svgFolder = "SVG Files";
const char* const singleLayersFolder = "Single Layers";
const char* const jigFolder = "Assembly Jig";

/** The layer's name, shortened so that the whole name has at most 255 bytes, the most that a file system takes. */
String withLayerName (const String& before, const String& layerName, const String& after)
{
    constexpr size_t mostBytes = 255;
    const auto room = mostBytes - jmin (mostBytes, before.getNumBytesAsUTF8() + after.getNumBytesAsUTF8());
    auto name = File::createLegalFileName (layerName).trim();

    while (name.getNumBytesAsUTF8() > room)
        name = name.dropLastCharacters (1);

    return before + name.trimEnd() + after;
}

String startSheetName (const String& project, int sheetNumber)
{
    return project + " Sheet " + String (sheetNumber) + " - ";
}

String numbered (const String& start, int number, int count)
{
    return start + (count == 1 ? String() : " " + String (number) + " of " + String (count)) + ".svg";
}

/** Names that begin, go on and end like that. Patterns would read signs in the project's name as wildcards. */
void addMatching (std::vector<File>& found, const File& folder, const String& start, const String& middle,
                  const String& end)
{
    for (const auto& file : folder.findChildFiles (File::findFiles, false))
    {
        const auto name = file.getFileName();

        if (name.startsWith (start) && name.length() >= start.length() + end.length() && name.endsWith (end)
            && name.substring (start.length()).contains (middle))
            found.push_back (file);
    }
}

void addNamed (std::vector<File>& found, const File& folder, const String& project,
               const std::vector<const char*>& endings)
{
    for (const auto* ending : endings)
        found.push_back (getChildNamed (folder, project + ending));
}

/** Of the files that hold all parts together, beside those of single layers. */
std::vector<const char*> getCutFileEndings (ProjectStyle style)
{
    switch (style)
    {
        case lightboxStyle: return { ".svg", " Layers.svg" };
        case edgeLitSignStyle: return { " Panels.svg", " LED Base.svg" };
        case papercutStyle: return { " Papercut.svg" };
        case stickerStyle:
        case magnetStyle:
        case windowClingStyle: return { " Cut Line.svg" };
        case imageTransferStyle: return { " Iron-on Layers.svg" };
    }

    return {};
}
}

const char* const jigModelFileName = "Assembly Jig - 3D Print (150 mm, 3.1 mm material).stl";

String singleLayerFileName (const String& project, const KelvaneProjectSheet& sheet,
                            const KelvaneSvgExportOptions& options)
{
    const bool isEngraved = options.engraving == engraveMarks && ! sheet.engraving.isEmpty();
    return withLayerName (startSheetName (project, sheet.number), sheet.name, isEngraved ? " - Engraving.svg" : ".svg");
}

String productSheetFileName (const String& project, int sheetNumber, const String& layerName)
{
    return withLayerName (startSheetName (project, sheetNumber), layerName, ".svg");
}

String layersFileName (const String& project, int number, int count)
{
    return numbered (project + " Layers", number, count);
}

String partsFileName (const String& project, int number, int count)
{
    return project + " Parts " + String (number) + " of " + String (count) + ".svg";
}

String jigFileName (const String& project, int number, int count)
{
    return numbered (project + " Assembly Jig", number, count);
}

std::vector<File> listEarlierOutputs (const File& folder, const String& project)
{
    std::vector<File> found;
    const auto svgFiles = getChildNamed (folder, svgFolder), jig = getChildNamed (folder, jigFolder);

    for (const auto& place : { folder, svgFiles })
    {
        addMatching (found, place, project + " Layers ", " of ", ".svg");
        addMatching (found, place, project + " Parts ", " of ", ".svg");
        addMatching (found, getChildNamed (place, singleLayersFolder), project + " Sheet ", {}, ".svg");
    }

    addMatching (found, folder, project + " Sheet ", {}, ".svg");
    addMatching (found, folder, project + " Pieces - ", {}, ".jpg");
    addMatching (found, jig, project + " Assembly Jig", {}, ".svg");

    addNamed (found, folder, project,
              { ".svg", " Cut.svg", " Engrave.svg", " Layers.svg", " Box.svg", " Spacers.svg", " Backdrop.svg",
                " Jig.svg", " Layer Order.txt", " Preview.png", " Assembled.png", " Digital Box.jpg", " Photo.jpg",
                " Print.png", " Sublimation Print.png" });

    for (const auto style : getProjectStyleOrder())
        addNamed (found, svgFiles, project, getCutFileEndings (style));

    found.push_back (getChildNamed (jig, jigModelFileName));
    return found;
}

void removeEmptyExportFolders (const File& folder)
{
    const auto svgFiles = getChildNamed (folder, svgFolder);

    for (const auto& place : { getChildNamed (folder, singleLayersFolder), getChildNamed (svgFiles, singleLayersFolder),
                               getChildNamed (folder, jigFolder), svgFiles })
        if (place.isDirectory() && place.getNumberOfChildFiles (File::findFilesAndDirectories) == 0)
            place.deleteFile();
}
