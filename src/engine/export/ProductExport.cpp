#include "engine/export/ProductExport.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportFileNames.h"
#include "engine/export/files/ExportLayers.h"
#include "engine/export/files/PartsSvg.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/parts/CutLine.h"
#include "engine/export/parts/EdgeLitParts.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/texts/ProductTexts.h"

namespace
{
using PartGroups = std::vector<KelvaneExportPartGroup>;

const String svgFolder = "SVG Files/";
const String singleLayersFolder = "SVG Files/Single Layers/";

void requireParts (bool some)
{
    if (! some)
        throw std::runtime_error (std::string ("There is nothing to cut. Add a visible Design sheet: ")
                                  + howToAddSheet);
}

/** Left and right of the page exchanged. */
Path mirrored (Path path, const KelvaneExportProject& project)
{
    path.applyTransform (AffineTransform::scale (-1, 1).translated (project.getPage().getWidth(), 0));
    return path;
}

void writeCutLine (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options, const String& name,
                   StagedFolder& files)
{
    auto line = buildCutLine (collectExportSheets (project), options);
    requireParts (! line.isEmpty());

    if (options.mirrorsPrint())
        line = mirrored (line, project);

    const PartGroups groups { { "Cut line", Colours::red, { { "cut-line", "Cut line", line, {} } } } };
    files.writeTextFile (svgFolder + name + " Cut Line.svg",
                         buildFramedPartsSvg (groups, project.document, getPartsArea (groups)));
}

void writePanels (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options, const String& name,
                  StagedFolder& files)
{
    constexpr float gapMM = 5;
    const auto sheets = collectExportSheets (project);
    const auto layers = listExportSheetLayers (project);
    auto panels = buildAcrylicPanels (project, sheets, options);
    requireParts (! panels.empty());
    float left = 0;

    for (size_t i = 0; i < panels.size(); ++i)
    {
        files.writeTextFile (singleLayersFolder + productSheetFileName (name, (int) i + 1, layers[i]->name),
                             buildFramedPartsSvg ({ panels[i] }, project.document, getPartsArea ({ panels[i] })));

        auto& panel = panels[i].parts.front();
        const auto bounds = panel.cut.getBounds();
        const auto sideBySide = AffineTransform::translation (left - bounds.getX(), 0);
        panel.cut.applyTransform (sideBySide);
        panel.engrave.applyTransform (sideBySide);
        left += bounds.getWidth() + gapMM;
    }

    files.writeTextFile (svgFolder + name + " Panels.svg",
                         buildFramedPartsSvg (panels, project.document, getPartsArea (panels)));

    if (options.edgeLitBase)
    {
        const auto base = buildLedBase (sheets, options, (int) panels.size());
        requireParts (! base.groups.empty());
        files.writeTextFile (svgFolder + name + " LED Base.svg",
                             buildFramedPartsSvg (base.groups, project.document, getPartsArea (base.groups)));
    }
}

void writeLayers (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options, const String& name,
                  StagedFolder& files)
{
    const bool isTransfer = options.style == imageTransferStyle;
    const auto page = project.getPage().toDouble();
    PartGroups groups;

    for (const auto& layer : collectExportLayers (project, true, isTransfer && options.knockOut, ! isTransfer))
    {
        const auto number = (int) groups.size() + 1;
        const auto outline = isTransfer ? mirrored (layer.outline, project) : layer.outline;
        groups.push_back ({ "Layer " + String (number) + " - " + layer.name,
                            layer.colour,
                            { { "layer-" + String (number), layer.name, outline, {} } } });
        files.writeTextFile (singleLayersFolder + productSheetFileName (name, number, layer.name),
                             buildFramedPartsSvg ({ groups.back() }, project.document, page));
    }

    requireParts (! groups.empty());
    files.writeTextFile (svgFolder + name + (isTransfer ? " Iron-on Layers.svg" : " Papercut.svg"),
                         buildFramedPartsSvg (groups, project.document, page));
}
}

void exportProductStyle (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                         const String& projectName, StagedFolder& files)
{
    switch (options.style)
    {
        case edgeLitSignStyle: writePanels (project, options, projectName, files); break;
        case papercutStyle:
        case imageTransferStyle: writeLayers (project, options, projectName, files); break;
        case stickerStyle:
        case magnetStyle:
        case windowClingStyle: writeCutLine (project, options, projectName, files); break;
        case lightboxStyle: break; // has files of its own
    }

    files.writeTextFile (projectName + " Assembly Instructions.txt",
                         composeProductInstructions (project, projectName, options));
}
