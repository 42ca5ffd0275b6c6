#include "engine/export/files/ProjectSvg.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportColours.h"
#include "engine/export/files/PartsSvg.h"
#include "engine/export/files/SvgWriter.h"
#include "engine/export/parts/BoxParts.h"
#include "engine/export/parts/SheetParts.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "framework/core/Numbers.h"
#include "framework/core/ReplaceFile.h"
#include "framework/widgets/looks/Palette.h"
#include "studio/sheets/KelvaneEffect.h"

namespace
{
/** Writes the layers of the stack into one drawing. */
class SheetWriter
{
public:
    SheetWriter (const KelvaneExportProject& project, const KelvaneSvgExportOptions& exportOptions,
                 const String& onlyThatSheet, XmlElement& definitions)
        : options (exportOptions)
        , onlySheetId (onlyThatSheet)
        , sheetIds (listDesignSheetIds (project))
        , colours (collectSheetColours (project, exportOptions))
        , exported (listExportSheetLayers (project))
        , plan (exportOptions.box ? planLightbox (project, exportOptions) : KelvaneLightboxPlan())
        , shapes (definitions)
    {
    }

    void addSheet (XmlElement& parent, KelvaneEffect& sheet)
    {
        if (! sheet.isVisible() || sheet.isBackground() || sheet.kind == SheetKind::designItem)
            return;

        const bool isGroup = sheet.kind == SheetKind::image;

        if (onlySheetId.isNotEmpty() && ! isGroup && sheet.artworkId != onlySheetId)
            return;

        auto* group = parent.createNewChildElement ("g");
        group->setAttribute ("id", "artwork-" + sheet.artworkId);
        group->setAttribute ("inkscape:groupmode", "layer");
        group->setAttribute ("inkscape:label", svgText (sheet.name));
        group->setAttribute ("opacity", fixedNumber (jlimit (0.0f, 1.0f, sheet.opacity), 6));

        if (isGroup)
        {
            for (auto* child : sheet.getChildSheets())
                addSheet (*group, *child);

            if (group->getNumChildElements() == 0)
                parent.removeChildElement (group, true);

            return;
        }

        if (sheet.kind == SheetKind::text && sheet.textSheet.isSheet)
        {
            shapes.addPath (*group, sheet.getTextSheetOutlineOnLayer(), toColour (sheet.fillColour));
            return;
        }

        group->setAttribute ("transform", svgMatrix (placementUnitTransform (sheet.sheetItem)));

        if (sheet.kind == SheetKind::design)
            addDesign (*group, sheet);
        else if (sheet.svgDrawable != nullptr)
            addDrawing (*group, *sheet.svgDrawable);
        else if (const auto picture = sheet.getSourceImage(); picture.isValid())
            SvgShapeWriter::addPicture (*group, picture);
        else
            shapes.addPath (*group, sheet.getOutlineOnSheet(), toColour (sheet.fillColour));
    }

private:
    void addDesign (XmlElement& group, const KelvaneEffect& sheet)
    {
        const int index = jmax (0, sheetIds.indexOf (sheet.artworkId));
        group.setAttribute ("data-sheet-number", index + 1);

        auto parts = buildSheetCut (sheet, options.engraving, getBoxOverhang (sheet, exported, options, plan));
        const auto toUnitSquare =
            AffineTransform::scale ((float) (1 / sheet.design.widthMM), (float) (1 / sheet.design.heightMM));
        parts.applyTransform (toUnitSquare);
        shapes.addPath (group, parts.cut, colours[(size_t) index]);

        if (auto* engraving = shapes.addPath (group, parts.engrave, engravingColour))
            engraving->setAttribute ("data-engrave", "true");
    }

    void addDrawing (XmlElement& group, const Drawable& drawing)
    {
        const auto toUnitSquare = RectanglePlacement (RectanglePlacement::stretchToFit)
                                      .getTransformToFit (drawing.getDrawableBounds(), { 0, 0, 1, 1 });
        auto* stretched = group.createNewChildElement ("g");
        stretched->setAttribute ("transform", svgMatrix (toUnitSquare));
        shapes.addDrawable (*stretched, drawing);
    }

    const KelvaneSvgExportOptions& options;
    const String onlySheetId;
    const StringArray sheetIds;
    const std::vector<Colour> colours;
    const std::vector<KelvaneEffect*> exported;
    const KelvaneLightboxPlan plan;
    SvgShapeWriter shapes;
};

String buildSvgOfSome (const std::vector<KelvaneExportPartGroup>& groups, const KelvaneExportProject& project)
{
    return groups.empty() ? String() : buildPartsSvg (groups, project.document);
}
}

String buildDocumentSvg (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                         const String& onlySheetId)
{
    if (! project.document.isValid() || project.canvasPixels.x <= 0 || project.canvasPixels.y <= 0
        || findFirstSheetBuildFailure (project).isNotEmpty())
        return {};

    if (options.box && listExportSheetLayers (project).empty())
        return {};

    const auto margin = options.box ? options.getThicknessMM() : 0.0;
    const auto page = Rectangle<double> (project.document.widthMM, project.document.heightMM);
    const SvgUnit unit (project.document);
    const auto root = createSvgRoot (page.expanded (margin), unit);
    auto* definitions = root->createNewChildElement ("defs");
    auto* stack = root->createNewChildElement ("g");
    stack->setAttribute ("transform", svgMatrix (AffineTransform::scale (
                                          (float) (page.getWidth() * unit.perMM / project.canvasPixels.x),
                                          (float) (page.getHeight() * unit.perMM / project.canvasPixels.y))));

    try
    {
        SheetWriter writer (project, options, onlySheetId, *definitions);

        for (auto* sheet : project.sheets)
            writer.addSheet (*stack, *sheet);
    }
    catch (const std::exception& failure)
    {
        Logger::writeToLog ("No cut file: " + String (failure.what()));
        return {};
    }

    return svgToText (*root);
}

bool writeDocumentSvgFile (const KelvaneExportProject& project, const File& file)
{
    const auto text = buildDocumentSvg (project, {});
    return text.isNotEmpty() && replaceFile (file, text.toRawUTF8(), text.getNumBytesAsUTF8());
}

String buildBoxWallsSvg (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options)
{
    return buildSvgOfSome (buildBoxParts (project, options, planLightbox (project, options)), project);
}

String buildSpacersSvg (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options)
{
    return buildSvgOfSome (buildSpacerParts (project, planLightbox (project, options), true), project);
}

String buildBackdropSvg (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options)
{
    return buildSvgOfSome (buildBackdropParts (project, options, planLightbox (project, options), true), project);
}

String buildJigSvg (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options)
{
    return buildSvgOfSome (buildJigParts (project, options, planLightbox (project, options)), project);
}
