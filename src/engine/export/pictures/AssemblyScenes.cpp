#include "engine/export/pictures/AssemblyScenes.h"

#include "engine/design/KelvaneDesign.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportLayers.h"
#include "engine/export/parts/BoxParts.h"
#include "engine/export/parts/Leftovers.h"
#include "engine/export/parts/SheetParts.h"
#include "engine/export/pictures/KelvaneBoxPictureOptions.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/render/KelvaneAssemblyRender.h"

namespace
{
using Pieces = std::vector<KelvaneAssemblyPiece>;

KelvaneAssemblyPiece makePiece (const Path& outline, const FillType& fill, PieceKind kind = flatPiece)
{
    KelvaneAssemblyPiece piece;
    piece.kind = kind;
    piece.outline = outline;
    piece.fill = fill;
    return piece;
}

Pieces collectStackSheetPieces (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                                const KelvaneLightboxPlan& plan)
{
    Pieces pieces;
    const auto sheets = listExportSheetLayers (project);

    for (const auto* sheet : sheets)
    {
        const auto& toPage = sheet->toPage;
        auto parts = buildSheetCut (*sheet, options.engraving, getBoxOverhang (*sheet, sheets, options, plan));
        parts.applyTransform (toPage);

        KelvaneAssemblyPiece piece;
        piece.outline = std::move (parts.cut);
        piece.engraving = std::move (parts.engrave);
        piece.fill = sheet->material.fill.transformed (toPage);
        pieces.push_back (std::move (piece));
    }

    return pieces;
}

/** With the grain along the wall. */
FillType getWallFill (const KelvaneExportMaterial& material)
{
    return material.grainHorizontal ? material.fill : material.fill.transformed ({ 0, 1, 0, 1, 0, 0 });
}

const KelvaneExportMaterial& getTopMaterial (const KelvaneExportProject& project)
{
    return listExportSheetLayers (project).back()->material;
}

/** Puts a stack together; heights count from the back. */
class StackBuilder
{
public:
    StackBuilder (const KelvaneExportProject& openProject, const KelvaneSvgExportOptions& exportOptions,
                  const KelvaneLightboxPlan& lightboxPlan, const String& boxWood, double spacerMM)
        : project (openProject)
        , options (exportOptions)
        , plan (lightboxPlan)
        , thickness (exportOptions.getThicknessMM())
        , spacerThickness (spacerMM > 0 ? spacerMM : thickness)
        , sheets (collectStackSheetPieces (openProject, exportOptions, plan))
        , spacers (buildSpacerShapes (openProject, plan, true).shapes)
        , boxFill (sheets.back().fill)
        , wallFill (getWallFill (getTopMaterial (openProject)))
    {
        KelvaneDesign wood;

        if (boxWood.isNotEmpty() && wood.setWood (boxWood))
        {
            wood.widthMM = plan.pageWidthMM + 2 * thickness;
            wood.heightMM = plan.pageHeightMM + 2 * thickness;
            boxFill = wood.getMaterialFill (AffineTransform::translation ((float) -thickness, (float) -thickness));
            wallFill = getWallFill (describeMaterial (wood));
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
    void addStackPiece (KelvaneAssemblyPiece piece, double zBottom, double height)
    {
        piece.zBottom = zBottom;
        piece.zTop = zBottom + height;
        stack.push_back (std::move (piece));
    }

    void addSpacerPieces (double z)
    {
        for (const auto& shape : spacers)
            addStackPiece (makePiece (shape, boxFill), z, spacerThickness);
    }

    void stackSheets()
    {
        double z = 0;

        for (size_t i = 0; i < sheets.size(); ++i)
        {
            if (i > 0 && plan.spacerGaps > 0)
            {
                addSpacerPieces (z);
                z += spacerThickness;
            }

            addStackPiece (sheets[i], z, thickness);
            z += thickness;
        }
    }

    /** Lays a piece under what hangs from the front already. */
    void hang (const KelvaneAssemblyPiece& piece, double& z)
    {
        if (plan.spacerGaps > 0)
        {
            z -= spacerThickness;
            addSpacerPieces (z);
        }

        z -= thickness;
        addStackPiece (piece, z, thickness);
    }

    void stackBox()
    {
        KelvaneAssemblyPiece backdrop;

        if (plan.backdrop)
        {
            const auto groups = buildBackdropParts (project, options, plan, true);

            if (groups.empty())
                return;

            backdrop = makePiece (groups.front().parts.front().cut, project.getBackdropFill());
        }

        const auto width = plan.pageWidthMM, height = plan.pageHeightMM, t = thickness;
        const bool sheetIsBack = plan.bottomAsBack && ! plan.backdrop;

        if (sheetIsBack)
            addStackPiece (sheets.front(), 0, t);
        else if (plan.bottomAsBack)
            addStackPiece (backdrop, 0, t);
        else
            addStackPiece (makePiece (buildBoxBack (project, plan, t, true), boxFill), 0, t);

        const auto front = (spacerThickness - t) * plan.spacerGaps + plan.boxDepthMM + t;
        addStackPiece (sheets.back(), front, t);
        auto z = front;

        for (auto i = sheets.size() - 1; i-- > (sheetIsBack ? 1u : 0u);)
            hang (sheets[i], z);

        if (plan.backdrop && ! plan.bottomAsBack)
            hang (backdrop, z);

        if (plan.bottomAsBack && plan.spacerGaps > 0)
            addSpacerPieces (z - spacerThickness);

        for (const auto& wall :
             { rectanglePath (-t, -t, width + 2 * t, t), rectanglePath (-t, height, width + 2 * t, t),
               rectanglePath (-t, 0, t, height), rectanglePath (width, 0, t, height) })
            addStackPiece (makePiece (wall, wallFill, boxWall), t, front - t);
    }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    const KelvaneLightboxPlan& plan;
    const double thickness, spacerThickness;
    const Pieces sheets;
    const std::vector<Path> spacers;
    FillType boxFill, wallFill;
    Pieces stack;
};

/** A scene without pieces, lights and table, in the look that the user chose. */
KelvaneBoxScene startScene (const KelvaneBoxPictureOptions& picture)
{
    const auto share = [] (double value) { return jlimit (0.0, 1.0, value); };
    const auto strength = [] (double value) { return jlimit (0.0, 2.0, value); };
    KelvaneBoxScene scene;
    scene.view = jlimit<int> (frontView, angledView, picture.view);
    scene.inFrontScene = jlimit<int> (studioBackdrop, leftoversBackdrop, picture.backdrop);
    scene.leftoverSeed = picture.leftoverSeed;
    scene.studio = picture.lights ? jlimit<int> (darkStudio, brightStudio, picture.studio) : brightStudio;
    scene.lightStyle = jlimit<int> (smoothLights, puckLights, picture.lightStyle);
    scene.lightFrom = jlimit<int> (lightsAbove, lightsAllRound, picture.lightFrom);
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
    return scene;
}

FillType getFrameFill (const String& frameWood)
{
    if (frameWood == KelvaneBoxPictureOptions::whiteFrame)
        return Colour (0xffefede8);

    KelvaneDesign wood;
    return frameWood.isNotEmpty() && wood.setWood (frameWood) ? getWallFill (describeMaterial (wood))
                                                              : FillType (Colour (0xff1c1b1a));
}

Pieces frameLayers (const KelvaneExportProject& project, const KelvaneBoxPictureOptions& picture,
                    KelvaneBoxScene& scene)
{
    const auto layers = collectExportLayers (project, true, false, true);
    Pieces flat;

    for (const auto& layer : layers)
        if (! layer.outline.isEmpty())
            flat.push_back (makePiece (layer.outline, layer.colour));

    const auto foamMM = picture.spacerMM > 0 ? picture.spacerMM : KelvaneBoxPictureOptions::defaultFoamMM;
    std::vector<KelvaneBoxLayerRange> gaps;
    auto pieces = KelvaneAssemblyRender::stackPapercutLayers (flat, project.document.widthMM, project.document.heightMM,
                                                              foamMM, getFrameFill (picture.frameWood), &gaps);

    if (pieces.empty())
        return {};

    if (scene.inFrontScene == leftoversBackdrop)
        scene.leftovers = collectLeftoverPaper (layers, project.getPage(), picture.leftoverSeed);

    if (picture.lights && ! gaps.empty())
    {
        scene.litLayers = scene.spacerLayers = gaps;

        if (! picture.lightEachLayer || picture.lightFrom != lightsBelow)
            scene.litLayers.resize (1);
    }

    scene.tableTexture = loadWoodTexture (picture.tableWood);
    return pieces;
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

        if (picture.lightEachLayer && picture.lightFrom == lightsBelow)
            scene.litLayers.push_back (scene.spacerLayers.back());
    }
}

using ScenePieces = std::vector<KelvaneScenePiece>;

void collectPartPieces (ScenePieces& pieces, const std::vector<KelvaneExportPartGroup>& groups, const char* name,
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
        scene.surfaceTexture = loadWoodTexture (piecesTableWood);
        scene.thicknessMM = thicknessMM;
    }

    void addPiecesGroup (const String& label, ScenePieces pieces)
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
    pictures.addPiecesGroup (label, std::move (pieces));
    return pictures.groups;
}

std::vector<KelvanePiecesGroup> collectLightboxPieces (const KelvaneExportProject& project,
                                                       const KelvaneSvgExportOptions& options,
                                                       const KelvaneLightboxPlan& plan, const String& label)
{
    const auto sheets = collectStackSheetPieces (project, options, plan);
    std::vector<KelvaneExportPartGroup> parts;

    if (! buildLightboxPartGroups (project, options, plan, true, parts))
        return {};

    PiecesPictures pictures (options.getThicknessMM());
    const auto& boxFill = sheets.back().fill;
    ScenePieces layers, box, inside;

    for (const auto& sheet : sheets)
        layers.push_back ({ sheet.outline, sheet.engraving, sheet.fill });

    collectPartPieces (box, parts, "Back panel", boxFill);
    collectPartPieces (box, parts, "Walls", getWallFill (getTopMaterial (project)));
    collectPartPieces (inside, parts, "Backdrop", project.getBackdropFill());
    const bool hasBackdrop = ! inside.empty();
    collectPartPieces (inside, parts, "Spacers", boxFill);
    const bool hasSpacers = plan.spacerGaps > 0;

    pictures.addPiecesGroup (label, std::move (layers));
    pictures.addPiecesGroup ("Box", std::move (box));
    pictures.addPiecesGroup (! hasBackdrop  ? "Spacers"
                             : ! hasSpacers ? "Backdrop"
                                            : "Backdrop and Spacers",
                             std::move (inside));
    return pictures.groups;
}
}

std::vector<KelvaneAssemblyPiece> buildAssembledStack (const KelvaneExportProject& project,
                                                       const KelvaneSvgExportOptions& options,
                                                       const KelvaneLightboxPlan& plan, const String& boxWood,
                                                       double spacerMM)
{
    return listExportSheetLayers (project).empty() ? Pieces()
                                                   : StackBuilder (project, options, plan, boxWood, spacerMM).build();
}

std::vector<KelvaneAssemblyPiece> buildDigitalBoxScene (const KelvaneExportProject& project,
                                                        const KelvaneSvgExportOptions& exported,
                                                        const KelvaneBoxPictureOptions& picture, KelvaneBoxScene& scene)
{
    auto options = exported;
    options.style = lightboxStyle;
    options.box = options.backdrop = options.bottomAsBack = true;
    options.lightHole = exported.box && exported.backdrop && exported.bottomAsBack && exported.lightHole;
    options.lightSpaceMM = jmax (10.0, exported.box ? exported.lightSpaceMM : 20.0);
    options.spacers = picture.spacers ? squareSpacers : noSpacers;
    scene = startScene (picture);

    const auto plan = planLightbox (project, options);
    const auto thickness = options.getThicknessMM();
    const auto spacer = picture.spacerMM > 0 ? jlimit (0.5, 30.0, picture.spacerMM) : thickness;
    auto pieces = buildAssembledStack (project, options, plan, picture.frameWood, spacer);

    if (pieces.empty())
        return {};

    if (scene.inFrontScene == leftoversBackdrop)
        scene.leftovers = collectLeftoverPieces (project, thickness, picture.leftoverSeed);

    placeLights (plan, picture, thickness, spacer, scene);
    scene.tableTexture = loadWoodTexture (picture.tableWood);
    return pieces;
}

std::vector<KelvaneAssemblyPiece> buildPapercutFrameScene (const KelvaneExportProject& project,
                                                           const KelvaneBoxPictureOptions& picture,
                                                           KelvaneBoxScene& scene)
{
    scene = startScene (picture);
    scene.inFrontScene = picture.backdrop == leftoversBackdrop ? leftoversBackdrop : studioBackdrop;
    scene.seenShadowDistance = jlimit (0.0, 2.0, picture.seenShadowDistance);
    return frameLayers (project, picture, scene);
}

Image loadWoodTexture (const String& name)
{
    KelvaneDesign design;
    design.setWood (name);
    return design.woodImage;
}

std::vector<KelvanePiecesGroup> collectPiecesPictureGroups (const KelvaneExportProject& project,
                                                            const KelvaneSvgExportOptions& options,
                                                            const KelvaneLightboxPlan& plan)
{
    const auto count = listExportSheetLayers (project).size();

    if (count == 0)
        return {};

    const String label = count == 1 ? "Layer" : "Layers";

    switch (options.style)
    {
        case lightboxStyle: return collectLightboxPieces (project, options, plan, label);
        case papercutStyle: return collectPapercutPieces (project, label);
        case edgeLitSignStyle:
        case stickerStyle:
        case magnetStyle:
        case windowClingStyle:
        case imageTransferStyle: break;
    }

    return {};
}
