#include "framework/image/ImageDecoder.h"

#include "framework/core/Attempt.h"
#include "framework/core/RegularFile.h"
#include "framework/image/ColourProfile.h"
#include "framework/image/ExifReader.h"
#include "framework/image/ImageCodecs.h"
#include "framework/image/PixelArea.h"
#include "framework/image/PixelArithmetic.h"

bool isPlausibleSize (uint64 width, uint64 height, size_t fileSize, uint64 mostPixelsPerByte)
{
    constexpr uint64 mostPixels = 1 << 28; // one gigabyte in memory

    return width > 0 && height > 0 && width <= mostPixels && height <= mostPixels && width * height <= mostPixels
           && width * height <= (uint64) fileSize * mostPixelsPerByte;
}

void takeRgbaPixels (SxImageRgbaBytes& picture, bool multiplied)
{
    picture.convertRgbaToArgbOrder();

    forEachRow (0, picture.height - 1, picture.width,
                [&] (int y)
                {
                    for (auto *p = picture.getRowPointer (y), *end = p + picture.width; p != end; ++p)
                        *p = multiplied ? divideByAlphaRounded (*p) : p->alpha == 0 ? SxRgbaPixel() : *p;
                });
}

void setResolution (NamedValueSet& properties, float x, float y, int unit)
{
    if (x > 0 && y > 0 && unit != 1)
    {
        const float factor = unit == 3 ? 2.54f : 1.0f;
        properties.set ("resX", (double) (x * factor));
        properties.set ("resY", (double) (y * factor));
    }
}

void readExif (DecodedPicture& picture, const uint8* exif, size_t size)
{
    // With the length and the label that stand before it in a photograph.
    std::vector<uint8> section { 0, 0, 'E', 'x', 'i', 'f', 0, 0 };
    section.insert (section.end(), exif, exif + size);

    JpegMetadata photo;
    ExifReader (photo).parseExifSection (section);
    picture.orientation = photo.orientation;
    setResolution (picture.properties, photo.xResolution, photo.yResolution, photo.resolutionUnit);
}

SxRef<SxImageRgbaBytes> turnUpright (SxRef<SxImageRgbaBytes> image, int orientation)
{
    const auto isOneOf = [=] (std::initializer_list<int> values)
    { return std::find (values.begin(), values.end(), orientation) != values.end(); };

    if (isOneOf ({ 5, 6, 7, 8 }))
        image = image->rotatedClockwise();

    if (isOneOf ({ 2, 3, 5, 8 }))
        image->flip (true);

    if (isOneOf ({ 3, 4, 7, 8 }))
        image->flip (false);

    return image;
}

namespace
{
using Decoder = DecodedPicture (*) (const uint8*, size_t);

constexpr int signatureBytes = 8;

/** @returns null for other formats */
Decoder findDecoder (const MemoryBlock& start)
{
    static const std::pair<std::string, Decoder> formats[] = {
        { "\x89PNG", decodePng }, { "\xff\xd8", decodeJpeg }, { "GIF8", decodeGif }, { "JRA", decodeRawImage }
    };

    for (auto& [signature, decoder] : formats)
        if (start.getSize() > signature.size()
            && std::memcmp (start.getData(), signature.data(), signature.size()) == 0)
            return decoder;

    return nullptr;
}

DecodedPicture decode (InputStream& stream)
{
    MemoryBlock file;

    // The rest is read only from what begins as a picture.
    stream.readIntoMemoryBlock (file, signatureBytes);
    const auto decoder = findDecoder (file);

    if (decoder == nullptr)
        return {};

    stream.readIntoMemoryBlock (file);
    return decoder (static_cast<const uint8*> (file.getData()), file.getSize());
}

/** The toolkit's pixels are multiplied by their alpha. */
Image toToolkitImage (const SxImageRgbaBytes& picture, bool hasAlpha)
{
    Image image (hasAlpha ? Image::ARGB : Image::RGB, picture.width, picture.height, false);
    const Image::BitmapData bitmap (image, Image::BitmapData::writeOnly);

    if (bitmap.data == nullptr) // the toolkit does not tell when memory runs out
        return {};

    forEachRow (0, picture.height - 1, picture.width,
                [&] (int y)
                {
                    auto* out = bitmap.getLinePointer (y);

                    for (auto *p = picture.getRowPointer (y), *end = p + picture.width; p != end;
                         ++p, out += bitmap.pixelStride)
                    {
                        out[0] = (uint8) multiplyBytes (p->blue, p->alpha);
                        out[1] = (uint8) multiplyBytes (p->green, p->alpha);
                        out[2] = (uint8) multiplyBytes (p->red, p->alpha);

                        if (hasAlpha)
                            out[3] = p->alpha;
                    }
                });

    return image;
}
} // namespace

SxRef<SxImageRgbaBytes> decodePicture (InputStream& stream, NamedValueSet& properties)
{
    SxRef<SxImageRgbaBytes> pixels;
    attempt ("No picture",
             [&]
             {
                 auto picture = decode (stream);
                 properties = std::move (picture.properties);

                 // The markers go back into a file that is saved.
                 if (picture.pixels != nullptr && ! convertColours (*picture.pixels, picture.colourProfile, true))
                     dropProfileMarkers (properties);

                 if (picture.pixels != nullptr)
                     pixels = turnUpright (picture.pixels, picture.orientation);
             });
    return pixels;
}

Image decodeImage (InputStream& stream)
{
    NamedValueSet properties;
    const auto picture = decodePicture (stream, properties);

    if (picture == nullptr)
        return {};

    auto image = toToolkitImage (*picture, properties["originalImageHadAlpha"]);

    if (image.isValid())
        *image.getProperties() = std::move (properties);

    return image;
}

bool isKnownPictureFormat (const MemoryBlock& start) { return findDecoder (start) != nullptr; }

Image decodeImage (const File& file)
{
    const auto stream = openRegularFile (file);
    return stream != nullptr ? decodeImage (*stream) : Image();
}
