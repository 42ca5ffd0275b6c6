#include "engine/export/pictures/AssemblyScenes.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportLayers.h"
#include "engine/export/parts/BoxParts.h"
#include "engine/export/parts/Leftovers.h"
#include "engine/export/parts/SheetParts.h"
#include "engine/export/pictures/KelvaneBoxPictureOptions.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "studio/sheets/KelvaneEffect.h"

namespace
{
const Colour plainBackdrop { 0xff555555 };

using Pieces = std::vector<KelvaneAssemblyPiece>;

Pieces collectSheetPieces (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                           const KelvaneLightboxPlan& plan)
{
    Pieces pieces;
    const auto sheets = listExportSheetLayers (project);

    for (const auto* sheet : sheets)
    {
        const auto toPage = getDesignToPageTransform (*sheet);
        auto parts = buildSheetCut (*sheet, options.engraving, getBoxOverhang (*sheet, sheets, options, plan));
        parts.applyTransform (toPage);

        KelvaneAssemblyPiece piece;
        piece.outline = std::move (parts.cut);
        piece.engraving = std::move (parts.engrave);
        piece.fill = sheet->getDesign().getMaterialFill (toPage);
        pieces.push_back (std::move (piece));
    }

    return pieces;
}

FillType getBackdropFill (const KelvaneExportProject& project)
{
    auto* background = project.getBackgroundSheet();
    return background != nullptr ? background->getCutoutDesign().getMaterialFill ({}) : FillType (plainBackdrop);
}

/** With the grain along the wall. */
FillType getWallFill (const KelvaneDesign& design)
{
    return design.getMaterialFill (design.grainHorizontal ? AffineTransform() : AffineTransform (0, 1, 0, 1, 0, 0));
}

KelvaneDesign getTopDesign (const KelvaneExportProject& project)
{
    return listExportSheetLayers (project).back()->getDesign();
}

/** Puts a stack together; heights count from the back. */
class StackBuilder
{
public:
    StackBuilder (const KelvaneExportProject& openProject, const KelvaneSvgExportOptions& exportOptions,
                  const String& boxWood, double spacerMM)
        : project (openProject)
        , options (exportOptions)
        , plan (planLightbox (openProject, exportOptions))
        , thickness (exportOptions.getThicknessMM())
        , spacerThickness (spacerMM > 0 ? spacerMM : thickness)
        , sheets (collectSheetPieces (openProject, exportOptions, plan))
        , spacers (buildSpacerShapes (openProject, plan, true).shapes)
        , boxFill (sheets.back().fill)
        , wallFill (getWallFill (getTopDesign (openProject)))
    {
        KelvaneDesign wood;

        if (boxWood.isNotEmpty() && wood.setWood (boxWood))
        {
            wood.widthMM = plan.pageWidthMM + 2 * thickness;
            wood.heightMM = plan.pageHeightMM + 2 * thickness;
            boxFill = wood.getMaterialFill (AffineTransform::translation ((float) -thickness, (float) -thickness));
            wallFill = getWallFill (wood);
        }
    }

    Pieces build()
    {
        if (options.box)
            stackBox();
        else
            stackSheets();

        return stack;
    }

private:
    void add (KelvaneAssemblyPiece piece, double zBottom, double height)
    {
        piece.zBottom = zBottom;
        piece.zTop = zBottom + height;
        stack.push_back (std::move (piece));
    }

    KelvaneAssemblyPiece makePiece (const Path& outline, const FillType& fill, int kind = 0) const
    {
        KelvaneAssemblyPiece piece;
        piece.kind = kind;
        piece.outline = outline;
        piece.fill = fill;
        return piece;
    }

    void addSpacer (double z)
    {
        for (const auto& shape : spacers)
            add (makePiece (shape, boxFill), z, spacerThickness);
    }

    void stackSheets()
    {
        double z = 0;

        for (size_t i = 0; i < sheets.size(); ++i)
        {
            if (i > 0 && plan.spacerGaps > 0)
            {
                addSpacer (z);
                z += spacerThickness;
            }

            add (sheets[i], z, thickness);
            z += thickness;
        }
    }

    /** Lays a piece under what hangs from the front already. */
    void hang (const KelvaneAssemblyPiece& piece, double& z)
    {
        if (plan.spacerGaps > 0)
        {
            z -= spacerThickness;
            addSpacer (z);
        }

        z -= thickness;
        add (piece, z, thickness);
    }

    void stackBox()
    {
        KelvaneAssemblyPiece backdrop;

        if (plan.backdrop)
        {
            const auto groups = buildBackdropParts (project, options, plan, true);

            if (groups.empty())
                return;

            backdrop = makePiece (groups.front().parts.front().cut, getBackdropFill (project));
        }

        const auto width = plan.pageWidthMM, height = plan.pageHeightMM, t = thickness;
        const bool sheetIsBack = plan.bottomAsBack && ! plan.backdrop;

        if (sheetIsBack)
            add (sheets.front(), 0, t);
        else if (plan.bottomAsBack)
            add (backdrop, 0, t);
        else
            add (makePiece (rectanglePath (-t, -t, width + 2 * t, height + 2 * t), boxFill), 0, t);

        const auto front = (spacerThickness - t) * plan.spacerGaps + plan.boxDepthMM + t;
        add (sheets.back(), front, t);
        auto z = front;

        for (auto i = sheets.size() - 1; i-- > (sheetIsBack ? 1u : 0u);)
            hang (sheets[i], z);

        if (plan.backdrop && ! plan.bottomAsBack)
            hang (backdrop, z);

        if (plan.bottomAsBack && plan.spacerGaps > 0)
            addSpacer (z - spacerThickness);

        for (const auto& wall :
             { rectanglePath (-t, -t, width + 2 * t, t), rectanglePath (-t, height, width + 2 * t, t),
               rectanglePath (-t, 0, t, height), rectanglePath (width, 0, t, height) })
            add (makePiece (wall, wallFill, 1), t, front - t);
    }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    const KelvaneLightboxPlan plan;
    const double thickness, spacerThickness;
    const Pieces sheets;
    const std::vector<Path> spacers;
    FillType boxFill, wallFill;
    Pieces stack;
};

void copyLook (const KelvaneBoxPictureOptions& picture, KelvaneBoxScene& scene)
{
    const auto share = [] (double value) { return jlimit (0.0, 1.0, value); };
    const auto strength = [] (double value) { return jlimit (0.0, 2.0, value); };
    scene.view = jlimit (0, 1, picture.view);
    scene.inFrontScene = jlimit (0, 2, picture.backdrop);
    scene.leftoverSeed = picture.leftoverSeed;
    scene.studio = picture.lights ? jlimit (0, 1, picture.studio) : 1;
    scene.lightStyle = jlimit (0, 1, picture.lightStyle);
    scene.lightFrom = jlimit (0, 2, picture.lightFrom);
    scene.innerShadowSoftness = share (picture.innerShadowSoftness);
    scene.seenShadowDistance = share (picture.seenShadowDistance);
    scene.lightSpread = share (picture.lightSpread);
    scene.frontShadowSoftness = share (picture.frontShadowSoftness);
    scene.tableShadowStrength = share (picture.tableShadowStrength);
    scene.tableReflection = share (picture.tableReflection);
    scene.shadowStrength = strength (picture.shadowStrength);
    scene.layerLightStrength = strength (picture.layerLightStrength);
    scene.lightBrightness = strength (picture.lightBrightness);
    scene.tableGlow = strength (picture.tableGlow);
}

/** The gaps between the layers, and in which of them there are lights. */
void placeLights (const KelvaneLightboxPlan& plan, const KelvaneBoxPictureOptions& picture, double thickness,
                  double spacer, KelvaneBoxScene& scene)
{
    if (! picture.lights || ! plan.backdrop || ! plan.bottomAsBack || plan.lightSpaceMM <= 0)
        return;

    const KelvaneBoxLayerRange behindAll { thickness, thickness + plan.lightSpaceMM, 0 };
    scene.litLayers.push_back (behindAll);
    scene.spacerLayers.push_back (behindAll);

    if (plan.spacerMode != squareSpacers || plan.spacerGaps != plan.sheetCount)
        return;

    for (int i = 1; i < plan.sheetCount; ++i)
    {
        const auto z = i * (thickness + spacer) + thickness + plan.lightSpaceMM;
        scene.spacerLayers.push_back ({ z, z + spacer, plan.spacerWidthMM });

        if (picture.lightEachLayer && picture.lightFrom == 1)
            scene.litLayers.push_back (scene.spacerLayers.back());
    }
}

using ScenePieces = std::vector<KelvaneScenePiece>;

void addParts (ScenePieces& pieces, const std::vector<KelvaneExportPartGroup>& groups, const char* name,
               const FillType& fill)
{
    for (const auto& group : groups)
        if (group.name == name)
            for (const auto& part : group.parts)
                pieces.push_back ({ part.cut, part.engrave, fill });
}

class PiecesPictures
{
public:
    explicit PiecesPictures (double thicknessMM)
    {
        KelvaneDesign table;
        table.setWood ("golden_teak_t");
        scene.surfaceTexture = table.woodImage;
        scene.thicknessMM = thicknessMM;
    }

    void add (const String& label, ScenePieces pieces)
    {
        if (pieces.empty())
            return;

        groups.push_back ({ label, scene });
        groups.back().scene.pieces = std::move (pieces);
    }

    std::vector<KelvanePiecesGroup> groups;

private:
    KelvaneProductScene scene;
};

std::vector<KelvanePiecesGroup> collectPapercutPieces (const KelvaneExportProject& project, const String& label)
{
    ScenePieces pieces;

    for (const auto& layer : collectExportLayers (project, true, false, true))
        if (! layer.outline.isEmpty())
            pieces.push_back ({ layer.outline, {}, layer.colour });

    PiecesPictures pictures (0.3);
    pictures.add (label, std::move (pieces));
    return pictures.groups;
}

std::vector<KelvanePiecesGroup> collectLightboxPieces (const KelvaneExportProject& project,
                                                       const KelvaneSvgExportOptions& options, const String& label)
{
    const auto plan = planLightbox (project, options);
    const auto sheets = collectSheetPieces (project, options, plan);
    std::vector<KelvaneExportPartGroup> parts;

    if (! buildLightboxPartGroups (project, options, plan, true, parts))
        return {};

    PiecesPictures pictures (options.getThicknessMM());
    const auto& boxFill = sheets.back().fill;
    ScenePieces layers, box, inside;

    for (const auto& sheet : sheets)
        layers.push_back ({ sheet.outline, sheet.engraving, sheet.fill });

    addParts (box, parts, "Back panel", boxFill);
    addParts (box, parts, "Walls", getWallFill (getTopDesign (project)));
    addParts (inside, parts, "Backdrop", getBackdropFill (project));
    const bool hasBackdrop = ! inside.empty();
    addParts (inside, parts, "Spacers", boxFill);
    const bool hasSpacers = plan.spacerGaps > 0;

    pictures.add (label, std::move (layers));
    pictures.add ("Box", std::move (box));
    pictures.add (! hasBackdrop ? "Spacers" : ! hasSpacers ? "Backdrop" : "Backdrop and Spacers", std::move (inside));
    return pictures.groups;
}
}

std::vector<KelvaneAssemblyPiece> buildAssembledStack (const KelvaneExportProject& project,
                                                       const KelvaneSvgExportOptions& options, const String& boxWood,
                                                       double spacerMM)
{
    if (listExportSheetLayers (project).empty())
        return {};

    try
    {
        return StackBuilder (project, options, boxWood, spacerMM).build();
    }
    catch (const std::exception&)
    {
        return {};
    }
}

std::vector<KelvaneAssemblyPiece> buildDigitalBoxScene (const KelvaneExportProject& project,
                                                        const KelvaneSvgExportOptions& exported,
                                                        const KelvaneBoxPictureOptions& picture, KelvaneBoxScene& scene)
{
    auto options = exported;
    options.style = lightboxStyle;
    options.box = options.backdrop = options.bottomAsBack = true;
    options.lightHole = ! exported.box || ! exported.backdrop || exported.lightHole;
    options.lightSpaceMM = jmax (10.0, exported.box ? exported.lightSpaceMM : 20.0);
    options.spacers = picture.spacers ? squareSpacers : noSpacers;
    copyLook (picture, scene);

    const auto thickness = options.getThicknessMM();
    const auto spacer = picture.spacerMM > 0 ? jlimit (0.5, 30.0, picture.spacerMM) : thickness;
    auto pieces = buildAssembledStack (project, options, picture.frameWood, spacer);

    if (pieces.empty())
        return {};

    try
    {
        if (scene.inFrontScene == 2)
            scene.leftovers = collectLeftoverPieces (project, thickness, picture.leftoverSeed);
    }
    catch (const std::exception&)
    {
        return {};
    }

    placeLights (planLightbox (project, options), picture, thickness, spacer, scene);
    KelvaneDesign table;

    if (picture.tableWood.isNotEmpty() && table.setWood (picture.tableWood))
        scene.tableTexture = table.woodImage;

    return pieces;
}

std::vector<KelvanePiecesGroup> collectPiecesPictureGroups (const KelvaneExportProject& project,
                                                            const KelvaneSvgExportOptions& options)
{
    const auto count = listExportSheetLayers (project).size();

    if (count == 0)
        return {};

    const String label = count == 1 ? "Layer" : "Layers";

    try
    {
        if (options.style == papercutStyle)
            return collectPapercutPieces (project, label);

        if (options.style == lightboxStyle)
            return collectLightboxPieces (project, options, label);
    }
    catch (const std::exception&)
    {
    }

    return {};
}
