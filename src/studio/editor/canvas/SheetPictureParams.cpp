#include "studio/editor/canvas/SheetPictureParams.h"

#include "framework/core/CheckedImage.h"

Image SheetPictureParams::render (const KelvaneSheetResult& sheet, Colour colour) const
{
    if (base.isNull())
        return {};

    auto picture = createCheckedImage (base.getFormat(), base.getWidth(), base.getHeight(), false);
    Graphics g (picture);
    g.drawImageAt (base, 0, 0);

    if (material.isValid())
        g.setFillType (FillType (material, {}));
    else
        g.setColour (colour);

    g.fillPath (sheet.outline, sheetToPicture);

    const std::pair<const Path&, uint32> marks[] = { { sheet.engraving, 0x8c3a2410 },
                                                     { sheet.automaticBridgeMaterial, 0x8800baca },
                                                     { sheet.drawnBridgeMaterial, 0x99a05cff },
                                                     { sheet.loosePieces, 0xaaff5050 } };

    for (auto& [path, argb] : marks)
    {
        g.setColour (Colour (argb));
        g.fillPath (path, sheetToPicture);
    }

    if (above.isValid())
    {
        g.setOpacity (aboveOpacity);
        g.drawImageAt (above, 0, 0);
    }

    return picture;
}

bool SheetPictureParams::operator== (const SheetPictureParams& other) const
{
    const auto tie = [] (const SheetPictureParams& p)
    { return std::tie (p.aboveOpacity, p.sheetToPicture, p.area, p.fraction, p.scale, p.displayScale); };

    return base == other.base && material == other.material && above == other.above
           && materialSource == other.materialSource && tie (*this) == tie (other);
}
