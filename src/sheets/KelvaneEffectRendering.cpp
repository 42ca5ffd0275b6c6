#include "sheets/KelvaneEffect.h"

#include "image/PixelArea.h"
#include "layers/LayerRenderParams.h"
#include "sheets/SheetHost.h"
#include "widgets/Palette.h"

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
        return;
    }

    const auto clip =
        hasPicture && ! request.area.isUnset() ? getPixelClip (request.area, *workingImage) : wholeOf (*workingImage);
    workingImage->copyRegionFrom (*request.input, clip, { clip.left, clip.top });
    drawDropShadow (*workingImage, clip, false);
    drawContent (*workingImage, clip, ! request.fullResolution);
}

void KelvaneEffect::renderInto (SxImageRgbaBytes& picture)
{
    const auto clip = wholeOf (picture);
    drawDropShadow (picture, clip, true);
    drawContent (picture, clip, false);
}

void KelvaneEffect::drawContent (SxImageRgbaBytes& target, const SxRect& clip, bool mayUseFlattenedGroup)
{
    if (kind != SheetKind::image)
    {
        drawSheetInto (target, clip, 1.0f);
        return;
    }

    const auto children = getChildSheets();

    if (mayUseFlattenedGroup && flattenedGroup != nullptr && flattenedGroup->draw (target, clip, children, sheetItem))
        return;

    for (auto* child : children)
        if (child->isVisible())
            child->drawSheetInto (target, clip, child->opacity);
}

/** The board covers everything below it, so its drawing is the layer's picture. */
void KelvaneEffect::renderBoard()
{
    deriveBackgroundSeed();
    const auto page = getPageSizeMM();
    design.colour = toColour (fillColour);
    design.widthMM = page.x;
    design.heightMM = page.y;

    const Rectangle<int> area (workingImage->width, workingImage->height);
    const auto toPicture =
        AffineTransform::scale ((float) (area.getWidth() / page.x), (float) (area.getHeight() / page.y));
    const SheetPicture::Source source {
        area, toPicture, getCutoutOutline(), {}, fillColour, design.getMaterialImage()
    };

    const auto draw = [&] (Graphics& g)
    {
        if (source.material.isValid())
            g.setFillType (design.getMaterialFill (toPicture));
        else
            g.setColour (design.colour);

        if (source.outline.isEmpty())
            g.fillAll();
        else
            g.fillPath (source.outline, toPicture);
    };

    SheetPicture once;
    workingImage = (atFullResolution ? once : sheetPicture).update (source, draw);
}

void KelvaneEffect::drawSheetInto (SxImageRgbaBytes& target, const SxRect& clip, float sheetOpacity)
{
    const Rectangle<int> whole (target.width, target.height);
    SheetPicture once;
    auto& cache = atFullResolution ? once : sheetPicture;

    if (kind == SheetKind::text && textSheet.isSheet)
    {
        const SheetPicture::Source source { whole, {}, getTextSheetOutlineOnLayer(), {}, fillColour, {} };
        const auto draw = [&] (Graphics& g)
        {
            g.setColour (toColour (fillColour));
            g.fillPath (source.outline);
        };

        compositeImageOver (target, clip, *cache.update (source, draw), {}, sheetOpacity);
        return;
    }

    if (! (sheetItem.scale.x > 0 && sheetItem.scale.y > 0))
        return;

    const auto toTarget = placementUnitTransform (sheetItem);
    const auto area = Rectangle<float> (1.0f, 1.0f)
                          .transformedBy (toTarget)
                          .getSmallestIntegerContainer()
                          .expanded (margin)
                          .getIntersection (whole);

    if (area.isEmpty())
        return;

    SheetPicture::Source source { area, toTarget, kind == SheetKind::text ? textOutline : outline, {}, fillColour, {} };

    if (kind == SheetKind::design)
    {
        source.engraving = buildResult.engraving;
        source.material = design.getMaterialImage();
    }

    const auto draw = [&] (Graphics& g) { drawArtwork (g, toTarget.translated (-area.getPosition().toFloat())); };
    compositeImageOver (target, clip, *cache.update (source, draw), area.getPosition(), sheetOpacity);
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
        svgDrawable->drawWithin (g, { 1.0f, 1.0f }, RectanglePlacement::stretchToFit, 1.0f);
    }
    else
    {
        g.fillPath (getOutlineOnSheet(), sheetToPicture);
    }
}

void KelvaneEffect::drawDropShadow (SxImageRgbaBytes& target, const SxRect& clip, bool overlay)
{
    const auto& settings = *findBackgroundLayer();

    if (kind != SheetKind::design || ! settings.shadowEnabled)
        return;

    const auto page = getPageSizeMM();
    const Point<double> pixelsPerMM (target.width / page.x, target.height / page.y);
    const bool isDiagonal = settings.shadowDirection == 2;
    const double distance =
        isDiagonal ? settings.shadowDistanceMM / MathConstants<double>::sqrt2 : settings.shadowDistanceMM;

    SheetShadow::Look look;
    look.opacity = settings.shadowOpacity;
    look.blur = pixelsPerMM * settings.shadowSoftnessMM;
    look.offset = { isDiagonal ? distance * pixelsPerMM.x : 0, distance * pixelsPerMM.y };

    SheetShadow once;
    (atFullResolution ? once : shadow).draw (target, clip, getPlacedOutline(), look, overlay);
}
