#include "engine/design/GreyPicture.h"

#include "framework/core/CheckedImage.h"

bool pictureToGrayImages (const Image& picture, Image& cut, Image& engrave, int low, int high)
{
    constexpr int paperFrom = 192; // luminance from which a pixel belongs to the ground
    const auto width = picture.getWidth(), height = picture.getHeight();
    std::vector<uint8> greys;
    greys.reserve ((size_t) width * (size_t) height);

    {
        const Image::BitmapData pixels (picture, Image::BitmapData::readOnly);

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const auto c = pixels.getPixelColour (x, y);
                const auto grey = 0.2126 * c.getRed() + 0.7152 * c.getGreen() + 0.0722 * c.getBlue();
                greys.push_back (c.getAlpha() >= 128 ? (uint8) std::nearbyint (grey) : (uint8) 255);
            }
    }

    const auto greyAt = [&] (int x, int y)
    { return (int) greys[(size_t) jlimit (0, height - 1, y) * (size_t) width + (size_t) jlimit (0, width - 1, x)]; };

    const auto isFlatGrey = [&] (int x, int y)
    {
        const auto grey = greyAt (x, y);
        return grey < paperFrom && grey >= low && grey < high
               && std::abs (greyAt (x, y + 1) - greyAt (x, y - 1)) + std::abs (greyAt (x + 1, y) - greyAt (x - 1, y))
                      < 48;
    };

    Image cutMask = createCheckedImage (Image::RGB, width, height, false),
          engraveMask = createCheckedImage (Image::RGB, width, height, false);
    int64 numFlatPixels = 0;

    {
        Image::BitmapData cutPixels (cutMask, Image::BitmapData::writeOnly);
        Image::BitmapData engravePixels (engraveMask, Image::BitmapData::writeOnly);

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const bool flat = isFlatGrey (x, y);
                numFlatPixels += flat ? 1 : 0;
                cutPixels.setPixelColour (x, y, greyAt (x, y) < paperFrom ? Colours::black : Colours::white);
                engravePixels.setPixelColour (x, y, flat ? Colours::black : Colours::white);
            }
    }

    if (numFlatPixels < jmax ((int64) 64, (int64) width * height / 2000))
        return false;

    cut = cutMask;
    engrave = engraveMask;
    return true;
}
