#include "studio/editor/shelf/UserShapeList.h"

#include "framework/core/Resources.h"
#include "studio/editor/shelf/ShapeThumbnail.h"

/** A dashed frame with a picture and a plus sign. */
static Image makeImportTileImage()
{
    Image tile (Image::RGB, shapeThumbnailSize, shapeThumbnailSize, true);
    Graphics g (tile);

    Path frame, dashed;
    frame.addRoundedRectangle (30, 22, 140, 132, 12);
    const float dashes[] = { 9, 6 };
    PathStrokeType (2.5f).createDashedStroke (dashed, frame, dashes, 2);
    g.setColour (Colour (0xff7a7a7a));
    g.fillPath (dashed);

    g.setOpacity (1.0f);
    g.drawImageWithin (getInterfaceImage ("icon_segment_image2"), 64, 40, 72, 72, RectanglePlacement::centred);

    g.setColour (Colour (0xff00baca));
    g.fillRoundedRectangle (96, 116, 8, 28, 2);
    g.fillRoundedRectangle (86, 126, 28, 8, 2);
    return tile;
}

UserShapeList::UserShapeList()
    : GenericImageList (false, false, {}, false)
    , importTile (makeImportTileImage())
{
}

void UserShapeList::setShapes (const std::vector<UserShapeEntry>& newShapes)
{
    shapes = newShapes;
    itemNames = { "Import Graphic" };

    for (const auto& shape : shapes)
        itemNames.add (shape.file.getFileName());

    itemCount = itemNames.size();
}

const UserShapeEntry* UserShapeList::getShape (int item) const
{
    return isPositiveAndBelow (item - 1, (int) shapes.size()) ? &shapes[(size_t) item - 1] : nullptr;
}

int UserShapeList::findShape (const String& name) const
{
    for (size_t i = 0; i < shapes.size(); ++i)
        if (shapes[i].name == name)
            return (int) i + 1;

    return -1;
}

Image UserShapeList::getItemImage (int index)
{
    const auto* shape = getShape (index);
    return shape != nullptr ? shape->thumbnail : importTile;
}
