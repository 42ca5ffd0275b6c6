#include "image/ImageFiles.h"

#include "core/Resources.h"
#include "core/SxImageCaches.h"
#include "image/ImageCodecs.h"
#include "image/ImageDecoder.h"
#include "image/JpegFile.h"
#include "image/RasterTools.h"

#include <tiffio.h>

namespace
{
SxRef<SxImageRgbaBytes> loadTiffFile (const File& file)
{
    static const bool silent = [] {
        TIFFSetErrorHandler (nullptr);
        TIFFSetWarningHandler (nullptr);
        return true;
    }();
    ignoreUnused (silent);

    const std::unique_ptr<TIFF, decltype (&TIFFClose)> tiff (TIFFOpen (file.getFullPathName().toRawUTF8(), "r"), TIFFClose);
    uint32 width = 0, height = 0;

    // A blank row of a fax takes a single bit.
    if (tiff == nullptr || TIFFGetField (tiff.get(), TIFFTAG_IMAGEWIDTH, &width) == 0
        || TIFFGetField (tiff.get(), TIFFTAG_IMAGELENGTH, &height) == 0
        || ! isPlausibleSize (width, height, (size_t) file.getSize(), 1 << 20))
        return nullptr;

    auto image = makeRef<SxImageRgbaBytes> ((int) width, (int) height);
    std::vector<uint32> rows (image->getNumPixels());

    if (TIFFReadRGBAImage (tiff.get(), width, height, rows.data(), 0) == 0)
        return nullptr;

    for (uint32 y = 0; y < height; ++y)
    {
        const auto* in = rows.data() + (size_t) (height - 1 - y) * width; // the bottom row comes first
        std::transform (in, in + width, image->getRowPointer ((int) y), [] (uint32 p) {
            return SxRgbaPixel ((uint8) TIFFGetA (p), (uint8) TIFFGetR (p), (uint8) TIFFGetG (p), (uint8) TIFFGetB (p));
        });
    }

    image->unpremultiply();
    return image;
}

/** The picture as it has to be held. */
SxRef<SxImageRgbaBytes> turnUpright (SxRef<SxImageRgbaBytes> image, const File& file)
{
    JpegFile jpeg;
    jpeg.readJpegFile (file.getFullPathName());

    switch (jpeg.metadata.orientation)
    {
        case 3: return image->rotated180();
        case 6: return image->rotatedClockwise();
        case 8: return image->rotatedCounterClockwise();
        default: return image;
    }
}

bool nameEndsWith (const File& file, std::initializer_list<const char*> endings)
{
    return std::any_of (endings.begin(), endings.end(),
                        [&] (const char* ending) { return file.getFileName().endsWithIgnoreCase (ending); });
}

template <class Image, class Load>
Image* findOrLoad (const String& name, Load&& load)
{
    static TimedImageCache<Image> cache;

    if (auto* held = cache.find (name))
        return held;

    auto image = load (name);

    if (image == nullptr)
        return nullptr;

    auto* lent = image.get();
    cache.add (name, image.detach());
    return lent;
}
}

SxRef<SxImageRgbaBytes> loadImageFile (const File& file)
{
    try
    {
        if (nameEndsWith (file, { "TIF", "TIFF" }))
            return loadTiffFile (file);

        const auto decoded = decodeImage (file);

        if (decoded.isNull())
            return nullptr;

        auto image = makeRef<SxImageRgbaBytes> (decoded);
        return nameEndsWith (file, { "JPG", "JPEG" }) ? turnUpright (std::move (image), file) : image;
    }
    catch (const std::bad_alloc&)
    {
        return nullptr;
    }
}

SxRef<SxImageRgbaBytes> loadEmbeddedImage (const String& name)
{
    const void* data = nullptr;
    int length = 0;
    getEmbeddedResource (name, data, length);
    return SxImageRgbaBytes::createFromImageData (data, length);
}

SxRef<SxImageAlphaByte> loadEmbeddedAlphaImage (const String& name)
{
    const void* data = nullptr;
    int length = 0;
    getEmbeddedResource (name, data, length);
    return loadAlphaImageFromData (data, length);
}

SxImageRgbaBytes* getCachedEmbeddedImage (const String& name)
{
    return findOrLoad<SxImageRgbaBytes> (name, loadEmbeddedImage);
}

SxImageAlphaByte* getCachedEmbeddedAlphaImage (const String& name)
{
    return findOrLoad<SxImageAlphaByte> (name, loadEmbeddedAlphaImage);
}

SxRef<SxImageRgbaBytes> loadRegisteredImage (const String& name)
{
    const void* data = nullptr;
    int length = 0;
    getBuiltInImageRegistry().find (name, data, length);
    return SxImageRgbaBytes::createFromImageData (data, length);
}

SxRef<SxImageRgbaBytes> loadNamedImage (const String& name)
{
    if (auto image = loadRegisteredImage (name))
        return image;

    int length = 0;
    const auto* data = getLargeEmbeddedResource (name.toRawUTF8(), length);

    if (auto image = SxImageRgbaBytes::createFromImageData (data, length))
        return image;

    return loadImageFile (File::getCurrentWorkingDirectory().getChildFile (name));
}

SxRef<SxImageAlphaByte> loadNamedAlphaImage (const String& name)
{
    const void* data = nullptr;
    int length = 0;
    getBuiltInImageRegistry().find (name, data, length);

    if (auto image = loadAlphaImageFromData (data, length))
        return image;

    FileInputStream stream (File::getCurrentWorkingDirectory().getChildFile (name));
    return stream.openedOk() ? loadAlphaImageFromData (nullptr, 0, &stream) : nullptr;
}
