#include "engine/export/pictures/ProductPicture.h"

#include "engine/export/parts/CutLine.h"
#include "engine/export/parts/EdgeLitParts.h"
#include "engine/export/pictures/AssemblyScenes.h"
#include "engine/export/pictures/PrintPicture.h"
#include "engine/export/plan/ExportSheets.h"

namespace
{
constexpr uint32 blankColours[] = { 0xfff3f1ec, 0xffc9c8c4, 0xff1d1d1f, 0xff3d3e42, 0xff1f2a44, 0xffb3262e,
                                    0xff2a4fa0, 0xff2f4a35, 0xff5a1f2b, 0xffd8c9a8, 0xff9cbcd9, 0xffe7aeb8 };

/** Of a grid of 8 x 8 pixels. */
uint32 hashPicture (const Image& picture)
{
    uint32 hash = 2166136261u;

    for (int row = 1; row <= 8; ++row)
        for (int column = 1; column <= 8; ++column)
        {
            const auto pixel = picture.getPixelAt (picture.getWidth() * column / 9, picture.getHeight() * row / 9);
            hash = (hash ^ pixel.getARGB()) * 16777619u;
        }

    return hash;
}

Image drawTransferPrint (const KelvaneExportProject& project, const Path& piece)
{
    try
    {
        return renderTransferPrint (collectExportLayers (project, true, false, false), piece);
    }
    catch (const std::runtime_error&)
    {
        return {};
    }
}

KelvaneEdgeLitSign planSign (const KelvaneExportProject& project, const KelvaneExportSheets& sheets,
                             const KelvaneSvgExportOptions& options)
{
    KelvaneEdgeLitSign sign;
    sign.artwork = sheets.backgroundOuter;

    if (options.edgeLitBase)
    {
        const auto base = buildLedBase (sheets, options, jmax (1, (int) sheets.sheets.size()));
        sign.baseWidthMM = base.widthMM;
        sign.baseHeightMM = base.totalHeightMM;
        sign.baseTexture = loadWoodTexture ("natural_birch_t");
    }

    try
    {
        for (const auto& layer : collectExportLayers (project, false, false, false))
            sign.sheetOutlines.push_back (buildPanelEngraving (layer));
    }
    catch (const std::runtime_error&)
    {
        sign.sheetOutlines.clear();
    }

    return sign;
}

void layOutPrint (KelvaneProductScene& scene, const KelvaneProductPlan& plan, const Image& documentPicture)
{
    const auto print = renderPrintImage (documentPicture, plan.pageMM, plan.outline, plan.cutLine, false);

    if (print.isNull())
        return;

    const auto bounds = plan.cutLine.getBounds();
    const auto toPage = AffineTransform::scale (bounds.getWidth() / (float) print.getWidth(),
                                                bounds.getHeight() / (float) print.getHeight())
                            .translated (bounds.getPosition());
    scene.pieces.push_back ({ plan.cutLine, {}, FillType (print, toPage) });
    scene.sceneMode = printedPieceScene;

    if (plan.style == magnetStyle)
    {
        scene.thicknessMM = 2.5;
        scene.surfaceKind = tableSurface;
        scene.surfaceColour = Colour (0xff201e1c);
        scene.margin = 0.16;
    }
    else
    {
        scene.thicknessMM = 0.2;
        scene.surfaceKind = plan.style == stickerStyle ? slabSurface : glassSurface;
        scene.surfaceColour = Colour (0xfff4f2ee);
    }
}

void layOutTransfer (KelvaneProductScene& scene, const KelvaneProductPlan& plan)
{
    if (plan.transferPrint.isNull())
        return;

    const Colour blank (blankColours[((uint32) scene.seed >> 7) % std::size (blankColours)]);
    const auto bounds = plan.outline.getBounds();
    scene.pieces.push_back (KelvaneAssemblyRender::makeTransferBlankPiece (plan.transferPrint, bounds.getWidth(),
                                                                           bounds.getHeight(), blank));
    scene.thicknessMM = 1.2;
    scene.surfaceKind = tableSurface;
    scene.sceneMode = transferBlankScene;
    scene.surfaceColour = blank.darker (0.25f);
    scene.margin = 0.1;
}
}

KelvaneProductPlan planProductPicture (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                                       const KelvaneBoxPictureOptions& papercut, int imageSize)
{
    const auto sheets = collectExportSheets (project);
    KelvaneProductPlan plan;
    plan.style = options.style;
    plan.imageSize = jlimit (64, 8192, imageSize);
    plan.pageMM = project.getPage();
    plan.outline = sheets.backgroundOuter;

    if (isPrintedStyle (plan.style))
        plan.cutLine = buildCutLine (sheets, options);

    if (plan.style == magnetStyle || plan.style == imageTransferStyle)
        plan.surfaceTexture = loadWoodTexture (piecesTableWood);

    if (plan.style == imageTransferStyle)
        plan.transferPrint = drawTransferPrint (project, plan.outline);

    if (plan.style == edgeLitSignStyle)
        plan.sign = planSign (project, sheets, options);

    if (plan.style == papercutStyle)
    {
        KelvaneBoxScene scene;
        const auto pieces = buildPapercutFrameScene (project, papercut, scene);
        plan.papercutScene = KelvaneAssemblyRender::prepareLitBox (pieces, scene, plan.imageSize, litBoxSamples, false);
    }

    return plan;
}

KelvaneProductScene buildPrintedScene (const KelvaneProductPlan& plan, const Image& documentPicture)
{
    KelvaneProductScene scene;

    if (documentPicture.isNull())
        return scene;

    scene.seed = (int) hashPicture (documentPicture);
    scene.surfaceTexture = plan.surfaceTexture;

    if (plan.style == imageTransferStyle)
        layOutTransfer (scene, plan);
    else if (isPrintedStyle (plan.style))
        layOutPrint (scene, plan, documentPicture);

    return scene;
}

Image renderProductPicture (const KelvaneProductPlan& plan, const Image& documentPicture)
{
    using namespace KelvaneAssemblyRender;

    if (plan.style == papercutStyle)
        return render (plan.papercutScene);

    if (plan.style == edgeLitSignStyle)
        return renderEdgeLitSign (plan.sign, plan.imageSize);

    const auto scene = prepareScene (buildPrintedScene (plan, documentPicture), plan.imageSize, tableSceneSamples);
    return render (scene);
}
