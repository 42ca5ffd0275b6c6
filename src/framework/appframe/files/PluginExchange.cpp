#include "framework/appframe/files/PluginExchange.h"

#include "framework/appframe/files/PluginExchangeFile.h"
#include "framework/core/RectangleFitting.h"
#include "framework/core/ReplaceFile.h"
#include "framework/core/SxRect.h"
#include "framework/image/ResampleMode.h"

namespace
{
using Byte = juce::uint8;

constexpr int largestSide = 32767;

// 16-bit values run from 0 to 32768.
int read16 (const Byte* p) { return p[0] | p[1] << 8; }
Byte from16 (int value) { return (Byte) jmin (255, value * 255 / 32768); }
Byte grey16 (int value) { return (Byte) jmin (255, value / 128); }

void write16 (Byte* p, Byte value)
{
    const auto wide = roundToInt (value * 32768.0 / 255.0);
    p[0] = (Byte) wide;
    p[1] = (Byte) (wide >> 8);
}

bool isGrey (const HostImageInfo& info)
{
    return info.imageMode == HostImageInfo::grey8 || info.imageMode == HostImageInfo::grey16;
}

bool isWide (const HostImageInfo& info)
{
    return info.imageMode == HostImageInfo::grey16 || info.imageMode == HostImageInfo::rgb16;
}

int getPlanesInPixel (const HostImageInfo& info) { return info.getBytesPerPixel() / (isWide (info) ? 2 : 1); }
bool hasAlphaPlane (const HostImageInfo& info) { return getPlanesInPixel (info) > (isGrey (info) ? 1 : 3); }
bool hasMaskPlane (const HostImageInfo& info) { return getPlanesInPixel (info) == 5; }

void unpackPixels (const HostImageInfo& info, const Byte* rows, SxImageRgbaBytes& picture, SxImageAlphaByte& mask)
{
    const bool hasAlpha = hasAlphaPlane (info), hasMask = hasMaskPlane (info);

    for (int y = 0; y < picture.height; ++y)
    {
        const auto* source = rows + (size_t) y * (size_t) info.rowBytes;

        for (int x = 0; x < picture.width; ++x, source += info.getBytesPerPixel())
        {
            const auto value = [&] (int plane) -> Byte
            {
                return info.imageMode == HostImageInfo::grey16 ? grey16 (read16 (source))
                       : isWide (info)                         ? from16 (read16 (source + plane * 2))
                                                               : source[plane];
            };

            const auto colours = isGrey (info) ? 1 : 3;
            auto& pixel = picture.getRowPointer (y)[x];
            pixel = { hasAlpha ? value (colours) : (Byte) 255, value (0), value (colours == 3 ? 1 : 0),
                      value (colours == 3 ? 2 : 0) };

            if (hasMask)
                mask.getRowPointer (y)[x] = (Byte) (255 - value (4));
        }
    }
}

/** A copy of the host's size, with the whole picture in the middle. */
SxRef<SxImageRgbaBytes> fittedInto (const HostImageInfo& info, const SxImageRgbaBytes& picture)
{
    const auto fitted = makeRef<SxImageRgbaBytes> (info.getWidth(), info.getHeight());
    SxRect place { 0, 0, (float) picture.width, (float) picture.height };
    aspectFitRectangle (place, { 0, 0, (float) fitted->width, (float) fitted->height });
    fitted->resampleFrom (picture, { 0, 0, (float) picture.width - 1, (float) picture.height - 1 },
                          { place.left, place.top, place.right - 1, place.bottom - 1 }, ResampleMode::automatic);
    return fitted;
}

MemoryBlock packPixels (const HostRequest& request, const SxImageRgbaBytes& picture)
{
    const auto& info = request.info;
    const auto result = fittedInto (info, picture);
    const auto planes = getPlanesInPixel (info), size = info.getBytesPerPixel(), step = size / planes;

    // As in a JPEG.
    if (! hasAlphaPlane (info))
        result->flattenOntoColour ({ 255, 255, 255, 255 });

    MemoryBlock block ((size_t) info.rowBytes * (size_t) info.getHeight(), true);

    for (int y = 0; y < result->height; ++y)
    {
        auto* dest = (Byte*) block.getData() + (size_t) y * (size_t) info.rowBytes;

        for (int x = 0; x < result->width; ++x, dest += size)
        {
            const auto pixel = result->getRowPointer (y)[x];
            const auto grey = (Byte) ((pixel.red + pixel.green + pixel.blue) / 3);
            const Byte rgb[] = { pixel.red, pixel.green, pixel.blue, pixel.alpha,
                                 (Byte) (255 - request.mask->getRowPointer (y)[x]) };
            const Byte greys[] = { grey, pixel.alpha };
            const auto* values = isGrey (info) ? greys : rgb;

            for (int plane = 0; plane < planes; ++plane)
            {
                if (step == 2)
                    write16 (dest + plane * 2, values[plane]);
                else
                    dest[plane] = values[plane];
            }
        }
    }

    return block;
}
}

int HostImageInfo::getBytesPerPixel() const
{
    const auto planes = getNumPlanes();

    switch (imageMode)
    {
        case grey8: return planes == 1 || planes == 2 ? planes : 0;
        case rgb8: return planes >= 3 && planes <= 5 ? planes : 0;
        case grey16: return 2;
        case rgb16: return planes >= 3 && planes <= 5 ? planes * 2 : 0;
        default: return 0;
    }
}

bool readHostRequest (const File& imageFile, HostRequest& request)
{
    FileInputStream stream (imageFile);

    if (! stream.openedOk())
        return false;

    PluginExchangeFile in (stream);
    request.category = in.readString();
    request.replaysActions = in.readBlock().getSize() > 0;

    auto& info = request.info;
    in.readHostImageInfo (info);
    request.colourProfile = in.readBlock();
    const auto pixels = in.readBlock(), maskPixels = in.readBlock();

    const auto isSide = [] (int64 length) { return length > 0 && length <= largestSide; };
    const auto width = (int64) info.right - info.left, height = (int64) info.bottom - info.top;

    if (! in.isOpen() || ! isSide (width) || ! isSide (height) || info.getBytesPerPixel() == 0
        || info.rowBytes < width * info.getBytesPerPixel()
        || (int64) pixels.getSize() < (height - 1) * info.rowBytes + width * info.getBytesPerPixel())
        return false;

    request.picture = makeRef<SxImageRgbaBytes> ((int) width, (int) height);
    request.mask = makeRef<SxImageAlphaByte> ((int) width, (int) height);
    unpackPixels (info, (const Byte*) pixels.getData(), *request.picture, *request.mask);

    if (info.hasMask == 0 || maskPixels.isEmpty())
        return true;

    const auto maskWidth = (int64) info.maskRight - info.maskLeft, maskHeight = (int64) info.maskBottom - info.maskTop;

    if (! isSide (maskWidth) || ! isSide (maskHeight) || info.maskRowBytes < maskWidth
        || (int64) maskPixels.getSize() < (maskHeight - 1) * info.maskRowBytes + maskWidth)
        return false;

    // What goes back to the host is the plane that came with the pixels.
    if (hasMaskPlane (info))
        return true;

    for (int y = 0; y < jmin (maskHeight, height); ++y)
    {
        const auto* row = (const Byte*) maskPixels.getData() + (size_t) y * (size_t) info.maskRowBytes;

        for (int x = 0; x < jmin (maskWidth, width); ++x)
            request.mask->getRowPointer (y)[x] = (Byte) (255 - row[x]);
    }

    return true;
}

bool writeHostReply (const File& imageFile, const HostRequest& request, const SxImageRgbaBytes& result,
                     const String& applicationName, const String& actionData)
{
    return replaceFile (imageFile,
                        [&] (OutputStream& out)
                        {
                            const auto pixels = packPixels (request, result);
                            PluginExchangeFile reply (out);
                            reply.writeString (applicationName);
                            reply.writeString (actionData);
                            reply.writeBlock (pixels.getData(), pixels.getSize());
                            return reply.isOpen();
                        });
}
