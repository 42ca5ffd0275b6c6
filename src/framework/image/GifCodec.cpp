#include "framework/image/ImageCodecs.h"

namespace
{
/** Reads bytes up to the end of the file and zeros behind it. */
class Bytes
{
public:
    Bytes (const uint8* start, size_t size)
        : next (start)
        , end (start + size)
    {
    }

    bool atEnd() const { return next >= end; }
    int read() { return atEnd() ? 0 : *next++; }
    int readShort()
    {
        const int low = read();
        return low | read() << 8;
    }
    void skip (int count) { next += jlimit ((ptrdiff_t) 0, end - next, (ptrdiff_t) count); }

    void skipBlocks()
    {
        while (const int length = read())
            skip (length);
    }

private:
    const uint8* next;
    const uint8* end;
};

using Palette = std::array<SxRgbaPixel, 256>;

void readPalette (Bytes& bytes, int count, Palette& palette)
{
    for (int i = 0; i < count; ++i)
    {
        const auto red = (uint8) bytes.read(), green = (uint8) bytes.read(), blue = (uint8) bytes.read();
        palette[(size_t) i] = SxRgbaPixel (255, red, green, blue);
    }
}

/** Takes codes of a growing number of bits out of a chain of data blocks. */
class CodeReader
{
public:
    explicit CodeReader (Bytes& b)
        : bytes (b)
    {
    }

    /** -1 when the data have ended. */
    int read (int bits)
    {
        while (numHeld < bits)
        {
            if (blockLeft == 0 && (blockLeft = bytes.read()) == 0)
                return -1;

            if (bytes.atEnd())
                return -1;

            held |= (uint32) bytes.read() << numHeld;
            numHeld += 8;
            --blockLeft;
        }

        const int code = (int) (held & ((1u << bits) - 1));
        held >>= bits;
        numHeld -= bits;
        return code;
    }

private:
    Bytes& bytes;
    uint32 held = 0;
    int numHeld = 0, blockLeft = 0;
};

/** Undoes the LZW compression; false when the codes make no sense or end before all pixels are there. */
bool readIndices (Bytes& bytes, std::vector<uint8>& indices)
{
    constexpr int tableSize = 4096;
    const int rootBits = bytes.read();

    if (rootBits < 1 || rootBits > 8)
        return false;

    const int clearCode = 1 << rootBits, endCode = clearCode + 1;
    std::array<uint16, tableSize> previous {};
    std::array<uint8, tableSize> last {};
    std::array<uint8, tableSize> text;
    CodeReader codes (bytes);

    int bits = rootBits + 1, nextCode = clearCode + 2, lastCode = -1, firstIndex = 0;
    size_t filled = 0;

    while (filled < indices.size())
    {
        const int code = codes.read (bits);

        if (code == clearCode)
        {
            bits = rootBits + 1;
            nextCode = clearCode + 2;
            lastCode = -1;
            continue;
        }

        if (code < 0 || code == endCode || code > nextCode || (code == nextCode && lastCode < 0))
            return false;

        // The text of a code is read backwards, from its last index to its first.
        size_t length = 0;
        int part = code;

        if (code == nextCode)
        {
            text[length++] = (uint8) firstIndex;
            part = lastCode;
        }

        while (part > endCode)
        {
            text[length++] = last[(size_t) part];
            part = previous[(size_t) part];
        }

        firstIndex = part;
        text[length++] = (uint8) part;

        while (length > 0 && filled < indices.size())
            indices[filled++] = text[--length];

        if (lastCode >= 0 && nextCode < tableSize)
        {
            previous[(size_t) nextCode] = (uint16) lastCode;
            last[(size_t) nextCode] = (uint8) firstIndex;
            ++nextCode;

            if (nextCode == 1 << bits && bits < 12)
                ++bits;
        }

        lastCode = code;
    }

    return true;
}

/** The row of the picture that comes at this place in an interlaced file. */
std::vector<int> interlacedRows (int height)
{
    std::vector<int> rows;

    for (auto [first, step] : { std::pair (0, 8), std::pair (4, 8), std::pair (2, 4), std::pair (1, 2) })
        for (int y = first; y < height; y += step)
            rows.push_back (y);

    return rows;
}

DecodedPicture readPicture (Bytes& bytes, size_t fileSize, Palette palette, int transparentIndex)
{
    bytes.skip (4);
    const int width = bytes.readShort(), height = bytes.readShort(), flags = bytes.read();

    if (! isPlausibleSize ((uint64) width, (uint64) height, fileSize, 4096))
        return {};

    if ((flags & 0x80) != 0)
        readPalette (bytes, 2 << (flags & 7), palette);

    for (auto& colour : palette)
        colour.alpha = transparentIndex < 0 ? 255 : colour.alpha; // also where the file gives no colour

    if (transparentIndex >= 0)
        palette[(size_t) transparentIndex] = {};

    std::vector<uint8> indices ((size_t) width * (size_t) height);

    if (! readIndices (bytes, indices))
        return {};

    DecodedPicture picture;
    picture.pixels = makeRef<SxImageRgbaBytes> (width, height);
    picture.properties.set ("originalImageHadAlpha", transparentIndex >= 0);
    const auto interlaced = (flags & 0x40) != 0 ? interlacedRows (height) : std::vector<int>();
    const uint8* index = indices.data();

    for (int y = 0; y < height; ++y)
    {
        auto* out = picture.pixels->getRowPointer (interlaced.empty() ? y : interlaced[(size_t) y]);

        for (int x = 0; x < width; ++x)
            out[x] = palette[*index++];
    }

    return picture;
}
} // namespace

// Only the first picture of an animation.
DecodedPicture decodeGif (const uint8* data, size_t size)
{
    Bytes bytes (data, size);
    bytes.skip (10);

    const int flags = bytes.read();
    bytes.skip (2);

    Palette palette {};
    int transparentIndex = -1;

    if ((flags & 0x80) != 0)
        readPalette (bytes, 2 << (flags & 7), palette);

    while (! bytes.atEnd())
    {
        const int block = bytes.read();

        if (block == ',')
            return readPicture (bytes, size, palette, transparentIndex);

        if (block == ';')
            break;

        if (block == '!')
        {
            constexpr int graphicControl = 0xf9;

            if (bytes.read() == graphicControl)
            {
                const int length = bytes.read();
                const int controlFlags = bytes.read();
                bytes.skip (2);
                const int index = bytes.read();
                bytes.skip (length - 4);

                if ((controlFlags & 1) != 0)
                    transparentIndex = index;
            }

            bytes.skipBlocks();
        }
    }

    return {};
}
