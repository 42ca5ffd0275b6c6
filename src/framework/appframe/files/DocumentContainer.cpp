#include "framework/appframe/files/DocumentContainer.h"

#include "framework/core/PropertySetLimits.h"
#include "framework/core/RegularFile.h"
#include "framework/core/ReplaceFile.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/layers/LayerStorage.h"
#include "framework/platform/MemoryLimit.h"

namespace
{
constexpr int tag = 0x33524556; // "VER3"
constexpr int64 headerSize = 12;

struct Header
{
    bool read (InputStream& in)
    {
        const auto size = in.getTotalLength();

        if (size < headerSize || in.readInt() != tag)
            return false;

        thumbnailStart = in.readInt();
        thumbnailLength = in.readInt();
        isComplete = thumbnailStart > headerSize && thumbnailLength > 0 && thumbnailStart + thumbnailLength == size;
        return thumbnailStart > headerSize && thumbnailStart <= size;
    }

    int64 thumbnailStart = 0, thumbnailLength = 0;
    bool isComplete = false;
};
}

bool writeContainerFile (const File& file, const DocumentContainer& container)
{
    return replaceFile (file,
                        [&] (OutputStream& out)
                        {
                            if (! out.writeInt (tag) || ! out.writeInt (0) || ! out.writeInt (0))
                                return false;

                            // The set holds pictures and layers as they are: packing them takes seconds.
                            auto properties = container.properties;
                            packLayers (properties);

                            if (auto* original = properties.getImage (DocumentContainer::originalImageKey))
                                original->saveToProperty (properties, DocumentContainer::originalImageKey, false);

                            if (! canBeReadAgain (properties.getAllProperties()))
                                return false;

                            if (container.compressed)
                                properties.writeCompressedToStream (out);
                            else
                                properties.writeToStream (out);

                            const auto start = out.getPosition();

                            if (container.thumbnail.isNull() || ! encodeJpeg (container.thumbnail, out, 0.85f))
                                return false;

                            const auto length = out.getPosition() - start;

                            return start + length <= std::numeric_limits<int>::max() && out.setPosition (4)
                                   && out.writeInt ((int) start) && out.writeInt ((int) length);
                        });
}

bool readContainerFile (const File& file, SxPropertySet& result)
{
    const auto in = openRegularFile (file);
    Header header;

    if (in == nullptr || ! header.read (*in))
        return false;

    // A region, so that a damaged body cannot run into the thumbnail.
    SubregionStream body (in.get(), headerSize, header.thumbnailStart - headerSize, false);
    BufferedInputStream buffered (body, 1 << 16);

    // A part of a project would sooner or later be saved over the whole one.
    if (! result.readFromStream (buffered))
        result.clear();

    return true;
}

Image readContainerThumbnail (const File& file)
{
    const auto in = openRegularFile (file);
    Header header;

    if (in == nullptr || ! header.read (*in) || ! header.isComplete)
        return {};

    SubregionStream picture (in.get(), header.thumbnailStart, header.thumbnailLength, false);
    return decodeImage (picture);
}

bool isCompleteContainerFile (const File& file)
{
    const auto in = openRegularFile (file);
    Header header;
    return in != nullptr && header.read (*in) && header.isComplete;
}

bool isContainerFile (const File& file)
{
    const auto in = openRegularFile (file);
    return in != nullptr && in->readInt() == tag;
}

// Every layer keeps a picture of the whole canvas at working size, to which a small canvas is enlarged. As much again
// is left for drawing and saving.
bool layersFitIntoMemory (int layerCount, const SxImageRgbaBytes& canvas, const SxRect& largestWorkingSize)
{
    const auto scale = (double) largestWorkingSize.right / jmax (canvas.width, canvas.height);
    const auto layerBytes = (double) canvas.getNumPixels() * scale * scale * sizeof (SxRgbaPixel);
    return 2 * layerCount * layerBytes <= (double) getMemoryLimit();
}
