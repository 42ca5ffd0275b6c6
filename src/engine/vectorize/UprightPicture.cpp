#include "engine/vectorize/UprightPicture.h"

#include "engine/vectorize/PictureResampling.h"
#include "framework/image/JpegFile.h"

Image turnUpright (const Image& picture, const MemoryBlock& data)
{
    JpegFile jpeg;
    MemoryInputStream stream (data, false);
    jpeg.readJpegSections (stream);

    const auto orientation = jpeg.metadata.orientation;
    const auto rotation = orientation == 3   ? cv::ROTATE_180
                          : orientation == 6 ? cv::ROTATE_90_CLOCKWISE
                          : orientation == 8 ? cv::ROTATE_90_COUNTERCLOCKWISE
                                             : -1;

    if (rotation < 0 || picture.isNull())
        return picture;

    const bool liesOnSide = rotation != cv::ROTATE_180;
    Image turned (picture.getFormat(), liesOnSide ? picture.getHeight() : picture.getWidth(),
                  liesOnSide ? picture.getWidth() : picture.getHeight(), false);
    const Image::BitmapData from (picture, Image::BitmapData::readOnly), to (turned, Image::BitmapData::writeOnly);
    auto pixels = wrapPixels (to);
    cv::rotate (wrapPixels (from), pixels, rotation);
    return turned;
}
