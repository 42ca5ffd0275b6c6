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

KelvaneEdgeLitSign planSign (const KelvaneExportProject& project, const KelvaneExportSheets& sheets,
                             const KelvaneSvgExportOptions& options)
{
    KelvaneEdgeLitSign sign;
    sign.artwork = buildPanelAboveTab (sheets);

    if (options.edgeLitBase)
    {
        const auto base = buildLedBase (sheets, options, jmax (1, (int) sheets.sheets.size()));
        sign.baseWidthMM = base.widthMM;
        sign.baseHeightMM = base.totalHeightMM;
        sign.baseTexture = loadWoodTexture ("natural_birch_t");
    }

    for (const auto& layer : collectExportLayers (project, false, false, false))
        sign.sheetOutlines.push_back (buildPanelEngraving (layer));

    return sign;
}

std::shared_ptr<KelvaneAssemblyRender::Prepared>
preparePapercut (const KelvaneExportProject& project, const KelvaneBoxPictureOptions& picture, int imageSize)
{
    KelvaneBoxScene scene;
    const auto pieces = buildPapercutFrameScene (project, picture, scene);
    return KelvaneAssemblyRender::prepareLitBox (pieces, scene, imageSize, litBoxSamples, false);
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

    scene.thicknessMM = 0.2;
    scene.surfaceColour = Colour (0xfff4f2ee);

    switch (plan.style)
    {
        case stickerStyle: scene.surfaceKind = slabSurface; break;
        case windowClingStyle: scene.surfaceKind = glassSurface; break;
        case magnetStyle:
            scene.thicknessMM = 2.5;
            scene.surfaceKind = tableSurface;
            scene.surfaceColour = Colour (0xff201e1c);
            scene.margin = 0.16;
            break;
        case lightboxStyle:
        case edgeLitSignStyle:
        case papercutStyle:
        case imageTransferStyle: break; // no prints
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

    switch (plan.style)
    {
        case stickerStyle:
        case windowClingStyle: plan.cutLine = buildCutLine (sheets, options); break;
        case magnetStyle:
            plan.cutLine = buildCutLine (sheets, options);
            plan.surfaceTexture = loadWoodTexture (piecesTableWood);
            break;
        case imageTransferStyle:
            plan.surfaceTexture = loadWoodTexture (piecesTableWood);
            plan.transferPrint = renderTransferPrint (collectExportLayers (project, true, false, false), plan.outline);
            break;
        case edgeLitSignStyle: plan.sign = planSign (project, sheets, options); break;
        case papercutStyle: plan.papercutScene = preparePapercut (project, papercut, plan.imageSize); break;
        case lightboxStyle: break;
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

    switch (plan.style)
    {
        case papercutStyle: return render (plan.papercutScene);
        case edgeLitSignStyle: return renderEdgeLitSign (plan.sign, plan.imageSize);
        case stickerStyle:
        case magnetStyle:
        case windowClingStyle:
        case imageTransferStyle:
            return render (prepareScene (buildPrintedScene (plan, documentPicture), plan.imageSize, tableSceneSamples));
        case lightboxStyle: break;
    }

    return {};
}
