#include "studio/sheets/KelvaneEffect.h"

#include "framework/image/PixelArea.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerRenderParams.h"
#include "framework/widgets/looks/Palette.h"
#include "studio/sheets/SheetHost.h"

namespace
{
constexpr uint32 engravingColour = 0x8c3a2410;
constexpr int margin = 2; // what smooth edges need

SxRect wholeOf (const SxImageRgbaBytes& image) { return wholeRect (image.width, image.height); }

/** The requested part of a picture in whole pixels. */
SxRect getPixelClip (const SxRect& area, const SxImageRgbaBytes& image)
{
    const SxRect outer (std::floor (area.left), std::floor (area.top), std::ceil (area.right), std::ceil (area.bottom));
    return clippedRect (outer, image.width, image.height);
}
}

void KelvaneEffect::render (LayerRenderParams& request)
{
    if (request.input == nullptr)
        return;

    const bool hasPicture = workingImage != nullptr && workingImage->width == request.input->width
                            && workingImage->height == request.input->height;
    SubLayer::render (request);

    if (isBackground())
    {
        renderBoard();

        if (! atFullResolution)
            prepareAllShadows();

        return;
    }

    const auto clip =
        hasPicture && ! request.area.isUnset() ? getPixelClip (request.area, *workingImage) : wholeOf (*workingImage);
    drawOver (*workingImage, request.input, clip);

    if (kind == SheetKind::image)
        drawChildren (*workingImage, clip, ! request.fullResolution);
}

void KelvaneEffect::renderInto (SxImageRgbaBytes& picture)
{
    const auto clip = wholeOf (picture);
    drawOver (picture, nullptr, clip);

    if (kind == SheetKind::image)
        drawChildren (picture, clip, false);
}

/** Draws the sheet and its shadow, with below onto a copy of that picture. Bands of a few rows stay in the processor's
    cache from one step to the next. */
void KelvaneEffect::drawOver (SxImageRgbaBytes& target, const SxImageRgbaBytes* below, const SxRect& clip)
{
    constexpr int rowsPerBand = 32;

    SheetShadow shadowOnce;
    auto& sheetShadow = atFullResolution ? shadowOnce : shadow;
    const bool hasShadow = prepareShadow (sheetShadow, target);
    const auto sheet = kind != SheetKind::image ? updateSheetPicture (target) : PlacedPicture();
    const int rows = (int) clip.bottom - (int) clip.top + 1;

    parallelFor ((rows + rowsPerBand - 1) / rowsPerBand,
                 [&] (int band)
                 {
                     const float top = clip.top + (float) (band * rowsPerBand);
                     const SxRect part (clip.left, top, clip.right, jmin (clip.bottom, top + rowsPerBand - 1));

                     if (below != nullptr)
                         target.copyRegionFrom (*below, part, { part.left, part.top });

                     if (hasShadow)
                         sheetShadow.lay (target, part, below == nullptr);

                     if (sheet.picture != nullptr)
                         compositeImageOver (target, part, *sheet.picture, sheet.position, 1.0f);
                 });
}

void KelvaneEffect::drawChildren (SxImageRgbaBytes& target, const SxRect& clip, bool mayUseFlattenedGroup)
{
    const auto children = getChildSheets();

    if (mayUseFlattenedGroup && flattenedGroup != nullptr && flattenedGroup->draw (target, clip, children, sheetItem))
        return;

    for (auto* child : children)
        if (child->isVisible())
            child->drawSheetInto (target, clip, child->opacity);
}

void KelvaneEffect::drawSheetInto (SxImageRgbaBytes& target, const SxRect& clip, float sheetOpacity)
{
    if (const auto sheet = updateSheetPicture (target); sheet.picture != nullptr)
        compositeImageOver (target, clip, *sheet.picture, sheet.position, sheetOpacity);
}

/** The board covers everything below it, so its drawing is the layer's picture. */
void KelvaneEffect::renderBoard()
{
    deriveBackgroundSeed();
    const auto& board = updateBoardDesign();
    const Rectangle<int> area (workingImage->width, workingImage->height);
    const auto toPicture =
        AffineTransform::scale ((float) (area.getWidth() / board.widthMM), (float) (area.getHeight() / board.heightMM));
    const SheetPicture::Source source { area, toPicture, getCutoutOutline(), {}, fillColour, board.getMaterialImage() };

    const auto draw = [&] (Graphics& g)
    {
        if (source.material.isValid())
            g.setFillType (board.getMaterialFill (toPicture));
        else
            g.setColour (board.colour);

        if (source.outline.isEmpty())
            g.fillAll();
        else
            g.fillPath (source.outline, toPicture);
    };

    SheetPicture once;
    workingImage = (atFullResolution ? once : sheetPicture).update (source, draw);
}

/** The sheet as it lies in a target of that size; no picture when there is nothing to see. */
KelvaneEffect::PlacedPicture KelvaneEffect::updateSheetPicture (const SxImageRgbaBytes& target)
{
    const Rectangle<int> whole (target.width, target.height);
    SheetPicture once;
    auto& cache = atFullResolution ? once : sheetPicture;

    if (kind == SheetKind::text && lettering.textSheet.isSheet)
    {
        const SheetPicture::Source source { whole, {}, getTextSheetOutlineOnLayer(), {}, fillColour, {} };
        const auto draw = [&] (Graphics& g)
        {
            g.setColour (toColour (fillColour));
            g.fillPath (source.outline);
        };

        return { cache.update (source, draw), {} };
    }

    if (! (sheetItem.scale.x > 0 && sheetItem.scale.y > 0))
        return {};

    const auto toTarget = placementUnitTransform (sheetItem);

    // Cut while it is made of floats: a stored sheet can reach beyond what an int holds.
    const auto area = Rectangle<float> (1.0f, 1.0f)
                          .transformedBy (toTarget)
                          .expanded (margin)
                          .getIntersection (whole.toFloat())
                          .getSmallestIntegerContainer()
                          .getIntersection (whole);

    if (area.isEmpty())
        return {};

    const auto& artwork = kind == SheetKind::text ? lettering.outline : outline;
    SheetPicture::Source source { area, toTarget, artwork, {}, fillColour, {} };

    if (kind == SheetKind::design)
    {
        source.engraving = buildResult.engraving;
        source.material = design.getMaterialImage();
    }

    const auto draw = [&] (Graphics& g) { drawArtwork (g, toTarget.translated (-area.getPosition().toFloat())); };
    return { cache.update (source, draw), area.getPosition() };
}

void KelvaneEffect::drawArtwork (Graphics& g, const AffineTransform& sheetToPicture)
{
    g.setColour (toColour (fillColour));

    if (kind == SheetKind::design)
    {
        const auto toPicture = AffineTransform::scale ((float) (1 / design.widthMM), (float) (1 / design.heightMM))
                                   .followedBy (sheetToPicture);
        design.drawMaterial (g, buildResult.outline, toPicture);
        g.setColour (Colour (engravingColour));
        g.fillPath (buildResult.engraving, toPicture);
    }
    else if (sourcePicture != nullptr)
    {
        if (! sourceImage.isValid())
            sourceImage = getSourceImage();

        g.drawImageTransformed (sourceImage, AffineTransform::scale (1.0f / (float) sourceImage.getWidth(),
                                                                     1.0f / (float) sourceImage.getHeight())
                                                 .followedBy (sheetToPicture));
    }
    else if (kind != SheetKind::text && svgDrawable != nullptr)
    {
        g.addTransform (sheetToPicture);
        svgDrawable->draw (g, { 1.0f, 1.0f });
    }
    else
    {
        g.fillPath (getOutlineOnSheet(), sheetToPicture);
    }
}

/** After a change of the Background, as when a project or preset comes, all sheets blur their shadows at once, and
    draw the material that those fall from. */
void KelvaneEffect::prepareAllShadows()
{
    std::vector<KelvaneEffect*> sheets;

    if (layerManager != nullptr)
        for (auto* layer : layerManager->getLayers())
            if (auto* sheet = dynamic_cast<KelvaneEffect*> (layer); sheet != nullptr && sheet->isVisible())
                sheets.push_back (sheet);

    parallelFor ((int) sheets.size(),
                 [&] (int i)
                 {
                     auto& sheet = *sheets[(size_t) i];
                     sheet.prepareShadow (sheet.shadow, *workingImage);

                     if (sheet.kind == SheetKind::design)
                         sheet.updateSheetPicture (*workingImage);
                 });
}

bool KelvaneEffect::prepareShadow (SheetShadow& sheetShadow, const SxImageRgbaBytes& target)
{
    const auto& settings = findBackgroundLayer()->dropShadow;

    if (kind != SheetKind::design || ! settings.shadowEnabled)
        return false;

    const auto page = getPageSizeMM();
    const Point<double> pixelsPerMM (target.width / page.x, target.height / page.y);
    const bool isDiagonal = settings.shadowDirection == 2;
    const double distance =
        isDiagonal ? settings.shadowDistanceMM / MathConstants<double>::sqrt2 : settings.shadowDistanceMM;

    SheetShadow::Look look;
    look.opacity = settings.shadowOpacity;
    look.blur = pixelsPerMM * settings.shadowSoftnessMM;
    look.offset = { isDiagonal ? distance * pixelsPerMM.x : 0, distance * pixelsPerMM.y };

    return sheetShadow.prepare ({ target.width, target.height }, getPlacedOutline(), look);
}
