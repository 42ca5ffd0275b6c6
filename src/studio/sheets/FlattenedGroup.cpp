#include "studio/sheets/FlattenedGroup.h"

#include "framework/core/CheckedImage.h"
#include "framework/image/PixelArea.h"
#include "studio/sheets/KelvaneEffect.h"
#include "studio/sheets/SheetPicture.h"

namespace
{
constexpr int margin = 2; // what smooth edges need

bool isPlainShape (const KelvaneEffect& sheet)
{
    return sheet.kind == SheetKind::vector && sheet.sourcePicture == nullptr && sheet.svgDrawable == nullptr;
}

Rectangle<int> getPixelBounds (const AffineTransform& placement)
{
    const auto fitsAnInt = Rectangle<float>().expanded (1.0e6f);
    const auto bounds = Rectangle<float> (1.0f, 1.0f).transformedBy (placement);
    return bounds.getIntersection (fitsAnInt).getSmallestIntegerContainer().expanded (margin);
}
}

FlattenedGroup::Piece::Piece (const KelvaneEffect& sheet)
    : layer (&sheet)
    , placement (placementUnitTransform (sheet.sheetItem))
    , outline (sheet.outline)
    , colour (sheet.fillColour)
    , visible (sheet.visible)
    , opacity (sheet.opacity)
{
}

bool FlattenedGroup::Piece::looksAs (const KelvaneEffect& sheet) const
{
    return layer == &sheet && isPlainShape (sheet) && visible == sheet.visible && opacity == sheet.opacity
           && colour == sheet.fillColour && outline == sheet.outline;
}

std::unique_ptr<FlattenedGroup> FlattenedGroup::create (const std::vector<KelvaneEffect*>& sheets,
                                                        const SxPlacement& group, const SxPoint& layerSize)
{
    const Rectangle<int> layer (roundToInt (layerSize.x), roundToInt (layerSize.y));

    if (layer.isEmpty())
        return nullptr;

    auto flattened = std::make_unique<FlattenedGroup>();
    flattened->placement = placementUnitTransform (group);

    for (auto* sheet : sheets)
    {
        const auto& piece = flattened->pieces.emplace_back (*sheet);

        if (! isPlainShape (*sheet) || (piece.visible && ! layer.contains (getPixelBounds (piece.placement))))
            return nullptr;
    }

    SxImageRgbaBytes drawing (layer.getWidth(), layer.getHeight());

    for (auto* sheet : sheets)
        if (sheet->isVisible())
            sheet->drawSheetInto (drawing, wholeRect (drawing.width, drawing.height), sheet->opacity);

    drawing.toJuceImage (flattened->picture);
    return flattened;
}

bool FlattenedGroup::draw (SxImageRgbaBytes& target, const SxRect& clip, const std::vector<KelvaneEffect*>& sheets,
                           const SxPlacement& group) const
{
    constexpr float tolerance = 0.05f;

    if (sheets.size() != pieces.size() || picture.getBounds() != Rectangle<int> (target.width, target.height)
        || placement.isSingularity())
        return false;

    const auto move = placement.inverted().followedBy (placementUnitTransform (group));
    Rectangle<int> area;

    for (size_t i = 0; i < pieces.size(); ++i)
    {
        const auto place = placementUnitTransform (sheets[i]->sheetItem);
        const auto expected = pieces[i].placement.followedBy (move);

        for (const auto corner : { Point<float>(), Point<float> (1, 0), Point<float> (0, 1) })
            if (corner.transformedBy (place).getDistanceFrom (corner.transformedBy (expected)) > tolerance)
                return false;

        if (! pieces[i].looksAs (*sheets[i]))
            return false;

        if (pieces[i].visible)
            area = area.getUnion (getPixelBounds (place));
    }

    area = area.getIntersection ({ target.width, target.height });

    if (area.isEmpty())
        return true;

    const auto moved = createCheckedImage (Image::ARGB, area.getWidth(), area.getHeight(), true);

    {
        Graphics g (moved);
        g.setImageResamplingQuality (Graphics::highResamplingQuality);
        g.drawImageTransformed (picture, move.translated (-area.getPosition().toFloat()));
    }

    compositeImageOver (target, clip, SxImageRgbaBytes (moved), area.getPosition(), 1.0f);
    return true;
}
