#include "studio/editor/shelf/ShapeThumbnail.h"

Image makeShapeThumbnail (const Path& outline, const Path& engrave)
{
    const auto area = Rectangle<int> (shapeThumbnailSize, shapeThumbnailSize).toFloat();
    const auto fit = RectanglePlacement().getTransformToFit (outline.getBounds(), area.reduced (8));

    Image thumbnail (Image::RGB, shapeThumbnailSize, shapeThumbnailSize, true);
    Graphics g (thumbnail);
    g.setColour (Colours::white);
    g.fillPath (outline, fit);
    g.setColour (Colour (0xff808080));
    g.fillPath (engrave, fit);
    return thumbnail;
}
