// How rasters are kept outside of memory. All numbers are little-endian; sides are 16 bits wide without a sign.

#include "framework/core/Attempt.h"
#include "framework/core/ByteText.h"
#include "framework/core/HeldImages.h"
#include "framework/core/ProductFolder.h"
#include "framework/core/ReplaceFile.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

namespace
{
const bool registered = registerImageCoding<SxImageRgbaBytes>() && registerImageCoding<SxImageAlphaByte>();

constexpr int chunkTag = 0x47414d49; // "IMAG"
constexpr int longestSide = 65535;

template <class Raster>
size_t getPixelSize (const Raster& raster)
{
    return raster.getNumPixels() * sizeof (*raster.pixels);
}

template <class Raster>
bool canBeStored (const Raster& raster)
{
    return jmax (raster.width, raster.height) <= longestSide
           && (raster.pixels != nullptr || raster.getNumPixels() == 0);
}

template <class Raster>
bool writeSizeAndPixels (const Raster& raster, OutputStream& stream)
{
    return stream.writeShort ((short) raster.width) && stream.writeShort ((short) raster.height)
           && (raster.pixels == nullptr || stream.write (raster.pixels, getPixelSize (raster)));
}

/** Reads as many bytes as there are, in pieces that an int can count. */
size_t readBytes (InputStream& stream, void* dest, size_t size)
{
    constexpr size_t pieceSize = 1 << 24;
    size_t done = 0;

    while (done < size)
    {
        const int count = stream.read (static_cast<char*> (dest) + done, (int) jmin (pieceSize, size - done));

        if (count <= 0)
            break;

        done += (size_t) count;
    }

    return done;
}

int readSide (InputStream& stream)
{
    uint8 bytes[2];
    return readBytes (stream, bytes, 2) == 2 ? (int) ByteOrder::littleEndianShort (bytes) : 0;
}

/** Null when there is not enough memory. */
template <class Raster>
SxRef<Raster> allocateRaster (int width, int height)
{
    SxRef<Raster> raster;
    attempt ("No picture", [&] { raster = makeRef<Raster> (width, height); });
    return raster;
}

/** Without pixels when a side is 0; null when there is not enough memory, or when the size is damaged.
    @param packedSize  how many bytes hold the picture; negative when that is not known */
template <class Raster>
SxRef<Raster> readSizeAndPixels (InputStream& stream, int64 packedSize, bool* complete = nullptr)
{
    // Deflate packs at most 1032 bytes into one. The rest is for pictures cut short: they come with what is left.
    constexpr int64 mostPixelsPerByte = 4096;

    const int width = readSide (stream);
    const int height = width != 0 ? readSide (stream) : 0;

    if (height == 0)
        return makeRef<Raster>();

    if (packedSize >= 0 && (int64) width * height > packedSize * mostPixelsPerByte)
        return nullptr;

    const auto raster = allocateRaster<Raster> (width, height);

    if (raster == nullptr)
        return nullptr;

    const auto size = getPixelSize (*raster);
    const bool gotAll = readBytes (stream, raster->pixels, size) == size;

    if (complete != nullptr)
        *complete = gotAll;

    return raster;
}

/** A flag byte, 0 for pixels in the order of the rasters, then size and pixels, as a zlib stream. */
template <class Raster>
bool writeCompressed (const Raster& raster, OutputStream& stream, int level)
{
    GZIPCompressorOutputStream compressor (stream, level);
    return compressor.writeByte (0) && writeSizeAndPixels (raster, compressor);
}

template <class Raster>
void saveRaster (const Raster& raster, PropertySet& set, const String& key, bool raw)
{
    if (! canBeStored (raster))
        return;

    if (raw)
    {
        set.setValue (key + "_width", raster.width);
        set.setValue (key + "_height", raster.height);
        set.setValue (key + "_data", MemoryBlock (raster.pixels, getPixelSize (raster)).toBase64Encoding());
        return;
    }

    MemoryOutputStream memory;
    writeCompressed (raster, memory, 9);
    set.setValue (key + "_data", memory.getMemoryBlock().toBase64Encoding());
}

template <class Raster>
SxRef<Raster> loadRaw (const PropertySet& set, const String& key, const MemoryBlock& data)
{
    const auto width = set.getDoubleValue (key + "_width"), height = set.getDoubleValue (key + "_height");

    if (! (width >= 1 && height >= 1 && width <= longestSide && height <= longestSide))
        return makeRef<Raster>();

    const auto raster = allocateRaster<Raster> ((int) width, (int) height);

    if (raster != nullptr)
        data.copyTo (raster->pixels, 0, jmin (data.getSize(), getPixelSize (*raster)));

    return raster;
}

/** @param flag  gets the byte in front of the size */
template <class Raster>
SxRef<Raster> loadRaster (const PropertySet& set, const String& key, bool raw, uint8& flag)
{
    const auto text = set.getValue (key + "_data");
    MemoryBlock data;
    const bool whole = bytesFromText (text, data);

    if (raw)
        return loadRaw<Raster> (set, key, data);

    if (! whole || text.isEmpty())
        return nullptr;

    MemoryInputStream memory (data, false);
    GZIPDecompressorInputStream decompressor (memory);
    flag = (uint8) decompressor.readByte();
    return readSizeAndPixels<Raster> (decompressor, (int64) data.getSize());
}

File getAppDataFile (const String& name) { return getProductFolder().getChildFile (name); }

bool writeAppDataFile (const SxImageRgbaBytes& raster, const String& name)
{
    if (raster.pixels == nullptr || ! canBeStored (raster))
        return false;

    const auto file = getAppDataFile (name);
    file.getParentDirectory().createDirectory();
    return replaceFile (file, [&] (OutputStream& stream) { return writeSizeAndPixels (raster, stream); });
}

/** Null unless every pixel was there. */
SxRef<SxImageRgbaBytes> readAppDataFile (const String& name)
{
    FileInputStream stream (getAppDataFile (name));
    bool complete = false;

    if (! stream.openedOk())
        return nullptr;

    auto raster = readSizeAndPixels<SxImageRgbaBytes> (stream, stream.getTotalLength(), &complete);
    return complete ? raster : nullptr;
}
}

void deleteAppDataFile (const String& name) { getAppDataFile (name).deleteFile(); }

void SxImageRgbaBytes::saveToProperty (PropertySet& set, const String& key, bool raw) const
{
    saveRaster (*this, set, key, raw);
}

void SxImageAlphaByte::saveToProperty (PropertySet& set, const String& key, bool raw) const
{
    saveRaster (*this, set, key, raw);
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::createFromProperty (const PropertySet& set, const String& key, bool raw)
{
    uint8 flag = 0;
    auto raster = loadRaster<SxImageRgbaBytes> (set, key, raw, flag);

    // The flag marks pixels that were stored as blue, green, red, alpha.
    if (raster != nullptr && flag != 0)
        for (size_t i = 0; i < raster->getNumPixels(); ++i)
            raster->pixels[i] = SxRgbaPixel (ByteOrder::swap (raster->pixels[i].getPacked()));

    return raster;
}

SxRef<SxImageAlphaByte> SxImageAlphaByte::createFromProperty (const PropertySet& set, const String& key, bool raw)
{
    uint8 flag = 0;
    return loadRaster<SxImageAlphaByte> (set, key, raw, flag);
}

bool SxImageRgbaBytes::writeImageChunk (OutputStream& stream) const
{
    if (! canBeStored (*this))
        return false;

    MemoryOutputStream body;
    const bool compressed = writeCompressed (*this, body, 1);

    return body.getDataSize() <= (size_t) std::numeric_limits<int>::max() && stream.writeInt (chunkTag)
           && stream.writeInt ((int) body.getDataSize()) && stream.write (body.getData(), body.getDataSize())
           && compressed;
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::readImageChunk (InputStream& stream)
{
    const auto start = stream.getPosition();

    if (stream.readInt() != chunkTag)
    {
        // Older files hold the compressed body alone.
        stream.setPosition (start);
        const auto packedSize = stream.getNumBytesRemaining();
        GZIPDecompressorInputStream decompressor (stream);
        decompressor.readByte();
        return readSizeAndPixels<SxImageRgbaBytes> (decompressor, packedSize);
    }

    const int length = stream.readInt();
    const auto left = stream.getNumBytesRemaining();

    if (length < 0 || (left >= 0 && length > left))
        return nullptr;

    MemoryBlock body;

    if (stream.readIntoMemoryBlock (body, length) != (size_t) length)
        return nullptr;

    MemoryInputStream memory (body, false);
    GZIPDecompressorInputStream decompressor (memory);
    decompressor.readByte();
    auto raster = readSizeAndPixels<SxImageRgbaBytes> (decompressor, length);
    return raster != nullptr && raster->pixels != nullptr ? raster : nullptr;
}

bool SxImageRgbaBytes::swapOut (bool force, bool shouldFreePixels)
{
    if (! ownsPixels || pixels == nullptr || id.isEmpty())
        return false;

    const bool upToDate = swappedOut && ! force;

    if (! upToDate)
    {
        deleteAppDataFile (id + ".tmp"); // out of date, and its room may be needed
        swappedOut = writeAppDataFile (*this, id + ".tmp");
    }

    if (shouldFreePixels)
        freeSwappedPixels();

    return ! upToDate && swappedOut;
}

void SxImageRgbaBytes::freeSwappedPixels()
{
    if (ownsPixels && swappedOut)
        freePixels();
}

bool SxImageRgbaBytes::swapIn (bool deleteFile)
{
    if (! swappedOut || pixels != nullptr)
        return false;

    const auto stored = readAppDataFile (id + ".tmp");

    if (stored == nullptr)
        return false;

    takePixelsOf (*stored);

    if (deleteFile)
    {
        deleteAppDataFile (id + ".tmp");
        swappedOut = false;
    }

    return true;
}

bool SxImageRgbaBytes::saveRawToAppDataFile (const String& name) const { return writeAppDataFile (*this, name); }

bool SxImageRgbaBytes::loadRawFromAppDataFile (const String& name, bool deleteFile)
{
    if (swappedOut && id.isNotEmpty())
        deleteAppDataFile (id + ".tmp");

    freePixels();
    width = height = 0;
    ownsPixels = true;
    swappedOut = false;
    id = {};

    const auto stored = readAppDataFile (name);

    if (stored == nullptr)
        return false;

    takePixelsOf (*stored);

    if (deleteFile)
        deleteAppDataFile (name);

    return true;
}
