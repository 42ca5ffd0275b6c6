#include "engine/vectorize/PictureFileHeader.h"

#include "framework/image/JpegFile.h"

namespace
{
int64 readPixelCount (InputStream& stream)
{
    const auto width = (int64) (uint16) stream.readShort();
    return width * (uint16) stream.readShort();
}

void skipDataBlocks (InputStream& stream)
{
    while (const auto length = (uint8) stream.readByte())
        stream.skipNextBytes (length);
}

/** The larger of the screen and the first picture on it. */
int64 readGifSize (InputStream& stream)
{
    stream.setPosition (6);
    const auto screen = readPixelCount (stream);
    const auto flags = (uint8) stream.readByte();
    stream.skipNextBytes (2 + ((flags & 0x80) != 0 ? 3 * (2 << (flags & 7)) : 0));

    while (! stream.isExhausted())
    {
        const auto block = stream.readByte();

        if (block == ',')
        {
            stream.skipNextBytes (4);
            return jmax (screen, readPixelCount (stream));
        }

        if (block == '!')
        {
            stream.readByte();
            skipDataBlocks (stream);
        }
        else if (block == ';')
        {
            break;
        }
    }

    return screen;
}

int64 readPngSize (InputStream& stream)
{
    stream.setPosition (16);
    const auto width = (uint32) stream.readIntBigEndian(), height = (uint32) stream.readIntBigEndian();
    return (int64) jmin ((uint64) width * height, (uint64) std::numeric_limits<int64>::max());
}
} // namespace

PictureFileHeader readPictureFileHeader (const File& file)
{
    FileInputStream fileStream (file);

    if (! fileStream.openedOk())
        return {};

    BufferedInputStream stream (fileStream, 4096);
    char signature[4] {};
    stream.read (signature, 4);

    if (std::memcmp (signature, "\x89PNG", 4) == 0)
        return { readPngSize (stream), 0 };

    if (std::memcmp (signature, "GIF8", 4) == 0)
        return { readGifSize (stream), 0 };

    if (std::memcmp (signature, "\xff\xd8", 2) != 0)
        return {};

    JpegFile jpeg;
    jpeg.readJpegFile (file.getFullPathName());
    return { (int64) jpeg.metadata.width * jpeg.metadata.height, jpeg.metadata.orientation };
}
