#include "engine/render/geometry/AlphaMask.h"

#include "framework/core/CheckedImage.h"

namespace KelvaneAssemblyRender
{
AlphaMask rasterisePathCoverage (int width, int height, const Path& path, const AffineTransform& toPixels,
                                 float strokeWidth)
{
    const Image image = createCheckedImage (Image::SingleChannel, width, height, true);

    {
        Graphics g (image);
        g.setColour (Colours::white);

        if (strokeWidth > 0)
            g.strokePath (path, PathStrokeType (strokeWidth), toPixels);
        else
            g.fillPath (path, toPixels);
    }

    const Image::BitmapData pixels (image, Image::BitmapData::readOnly);
    AlphaMask mask { width, height, {} };
    mask.bytes.reserve ((size_t) width * (size_t) height);

    for (int y = 0; y < height; ++y)
        mask.bytes.insert (mask.bytes.end(), pixels.getLinePointer (y), pixels.getLinePointer (y) + width);

    return mask;
}
}
