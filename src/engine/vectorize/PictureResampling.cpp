#include "engine/vectorize/PictureResampling.h"

#include "framework/core/CheckedImage.h"

cv::Mat wrapPixels (const Image::BitmapData& pixels)
{
    return { pixels.height, pixels.width, CV_8UC (pixels.pixelStride), pixels.data, (size_t) pixels.lineStride };
}

Image resamplePicture (const Image& picture, juce::Rectangle<float> area, int width, int height)
{
    const auto source = picture.isSingleChannel() ? picture.convertedToFormat (Image::ARGB) : picture;
    area *= Point<float> ((float) source.getWidth(), (float) source.getHeight());
    const auto pixelArea = area.toNearestIntEdges();
    const auto left = jlimit (0, source.getWidth() - 1, pixelArea.getX());
    const auto top = jlimit (0, source.getHeight() - 1, pixelArea.getY());

    Image result = createCheckedImage (Image::ARGB, width, height, false);
    const Image::BitmapData from (source, left, top, jlimit (1, source.getWidth() - left, pixelArea.getRight() - left),
                                  jlimit (1, source.getHeight() - top, pixelArea.getBottom() - top));
    const Image::BitmapData to (result, Image::BitmapData::writeOnly);
    auto pixels = wrapPixels (to);
    cv::Mat small;
    cv::resize (wrapPixels (from), small, pixels.size(), 0, 0, cv::INTER_AREA);

    if (small.channels() == 3)
        cv::cvtColor (small, pixels, cv::COLOR_BGR2BGRA);
    else
        small.copyTo (pixels);

    return result;
}
