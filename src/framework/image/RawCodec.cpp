#include "framework/image/ImageCodecs.h"
#include "framework/image/ImageEncoder.h"

// "JRA", width, height and an alpha flag as 32-bit numbers, then the rows as the toolkit holds them in memory.

namespace
{
constexpr size_t headerSize = 15;
}

DecodedPicture decodeRawImage (const uint8* data, size_t size)
{
    if (size <= headerSize)
        return {};

    const auto width = (int) ByteOrder::littleEndianInt (data + 3);
    const auto height = (int) ByteOrder::littleEndianInt (data + 7);
    const bool hasAlpha = ByteOrder::littleEndianInt (data + 11) != 0;

    if (width <= 0 || height <= 0 || ! isPlausibleSize ((uint64) width, (uint64) height, size, 1))
        return {};

    const size_t pixelSize = hasAlpha ? 4 : 3, rowSize = ((size_t) width * pixelSize + 3) / 4 * 4;

    if ((size - headerSize) / rowSize < (size_t) height)
        return {};

    DecodedPicture picture;
    picture.pixels = makeRef<SxImageRgbaBytes> (width, height);
    picture.properties.set ("originalImageHadAlpha", hasAlpha);

    for (int y = 0; y < height; ++y)
    {
        const auto* in = data + headerSize + (size_t) y * rowSize;
        auto* out = picture.pixels->getRowPointer (y);

        for (int x = 0; x < width; ++x, in += pixelSize)
            out[x] = readStraightPixel (in, hasAlpha);
    }

    return picture;
}

bool encodeRawImage (const Image& source, OutputStream& stream)
{
    if (! source.isValid())
        return false;

    const auto image = source.getFormat() == Image::SingleChannel ? source.convertedToFormat (Image::ARGB) : source;
    const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);

    bool ok = stream.write ("JRA", 3) && stream.writeInt (bitmap.width) && stream.writeInt (bitmap.height)
              && stream.writeInt (bitmap.pixelFormat == Image::RGB ? 0 : 1);

    for (int y = 0; ok && y < bitmap.height; ++y)
        ok = stream.write (bitmap.getLinePointer (y), (size_t) bitmap.lineStride);

    return ok;
}
