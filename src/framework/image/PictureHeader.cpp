#include "framework/image/PictureHeader.h"

// The stream gives zeros behind the end of the data.

namespace
{
bool readPngSize (MemoryInputStream& stream, PictureHeader& header)
{
    constexpr auto signature = "\x89PNG\r\n\x1a\n";
    char start[16] {};

    if (stream.getTotalLength() < 24 || stream.read (start, 16) != 16 || std::memcmp (start, signature, 8) != 0
        || std::memcmp (start + 12, "IHDR", 4) != 0)
        return false;

    constexpr auto tooLong = (uint32) std::numeric_limits<int>::max();
    header.width = (int) jmin (tooLong, (uint32) stream.readIntBigEndian());
    header.height = (int) jmin (tooLong, (uint32) stream.readIntBigEndian());
    return true;
}

bool skip (MemoryInputStream& stream, int64 count)
{
    return count <= stream.getNumBytesRemaining() && stream.setPosition (stream.getPosition() + count);
}

bool readGifSize (MemoryInputStream& stream, PictureHeader& header)
{
    char start[6] {};

    if (stream.getTotalLength() < 13 || stream.read (start, 6) != 6
        || (std::memcmp (start, "GIF87a", 6) != 0 && std::memcmp (start, "GIF89a", 6) != 0))
        return false;

    const int64 screenWidth = (uint16) stream.readShort();
    header.screenPixels = screenWidth * (uint16) stream.readShort();
    const auto flags = (uint8) stream.readByte();
    stream.setPosition (13);

    if ((flags & 0x80) != 0 && ! skip (stream, 3 * (2 << (flags & 7))))
        return false;

    while (! stream.isExhausted())
    {
        const auto block = stream.readByte();

        if (block == ',')
        {
            if (stream.getNumBytesRemaining() < 9)
                return false;

            stream.skipNextBytes (4);
            header.width = (uint16) stream.readShort();
            header.height = (uint16) stream.readShort();
            return true;
        }

        if (block != '!')
            return false;

        stream.readByte();

        while (const auto length = (uint8) stream.readByte())
            if (! skip (stream, length))
                return false;
    }

    return false;
}

bool readJpegSize (MemoryInputStream& stream, PictureHeader& header)
{
    if (stream.getTotalLength() < 6 || (uint16) stream.readShortBigEndian() != 0xffd8)
        return false;

    while (! stream.isExhausted() && (uint8) stream.readByte() == 0xff)
    {
        int marker = 0xff;

        while (marker == 0xff && ! stream.isExhausted())
            marker = (uint8) stream.readByte();

        if (marker == 0x01 || (marker >= 0xd0 && marker <= 0xd7))
            continue; // no length follows

        if (marker == 0xd9 || marker == 0xda)
            return false;

        const auto length = (uint16) stream.readShortBigEndian();

        if (length < 2 || length - 2 > stream.getNumBytesRemaining())
            return false;

        const bool isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;

        if (isFrame && length > 7)
        {
            stream.readByte();
            header.height = (uint16) stream.readShortBigEndian();
            header.width = (uint16) stream.readShortBigEndian();
            return true;
        }

        skip (stream, length - 2);
    }

    return false;
}
} // namespace

PictureHeader readPictureHeader (const MemoryBlock& data)
{
    PictureHeader header;

    for (auto* read : { readPngSize, readGifSize, readJpegSize })
        if (MemoryInputStream stream (data, false); ! header.hasSize)
            header.hasSize = read (stream, header);

    return header;
}

bool readImageHeaderSize (const MemoryBlock& data, int& width, int& height)
{
    const auto header = readPictureHeader (data);
    width = header.width;
    height = header.height;
    return header.hasSize;
}
