#include "framework/image/ImageDecoder.h"

#include "framework/core/RegularFile.h"
#include "framework/image/ImageCodecs.h"

bool isPlausibleSize (uint64 width, uint64 height, size_t fileSize, uint64 mostPixelsPerByte)
{
    constexpr uint64 mostPixels = 1 << 28; // one gigabyte in memory

    return width > 0 && height > 0 && width <= mostPixels && height <= mostPixels && width * height <= mostPixels
           && width * height <= (uint64) fileSize * mostPixelsPerByte;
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

Image decodeImage (InputStream& stream)
{
    struct Format
    {
        std::string signature;
        Image (*decode) (const uint8*, size_t);
    };

    static const Format formats[] = {
        { "\x89PNG", decodePng }, { "\xff\xd8", decodeJpeg }, { "GIF8", decodeGif }, { "JRA", decodeRawImage }
    };

    constexpr int signatureBytes = 8;
    MemoryBlock file;

    try
    {
        // The rest is read only from what begins as a picture.
        stream.readIntoMemoryBlock (file, signatureBytes);

        for (auto& format : formats)
        {
            if (file.getSize() > format.signature.size()
                && std::memcmp (file.getData(), format.signature.data(), format.signature.size()) == 0)
            {
                stream.readIntoMemoryBlock (file);
                return format.decode (static_cast<const uint8*> (file.getData()), file.getSize());
            }
        }
    }
    catch (const std::bad_alloc&)
    {
    }

    return {};
}

Image decodeImage (const File& file)
{
    const auto stream = openRegularFile (file);
    return stream != nullptr ? decodeImage (*stream) : Image();
}
