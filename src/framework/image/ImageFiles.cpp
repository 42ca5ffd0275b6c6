#include "framework/image/ImageFiles.h"

#include "framework/core/Attempt.h"
#include "framework/core/RegularFile.h"
#include "framework/core/Resources.h"
#include "framework/core/SxImageCaches.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/RasterTools.h"
#include "framework/image/TiffFile.h"

static SxRef<SxImageRgbaBytes> readImageFile (const File& file, NamedValueSet& properties)
{
    if (file.getFileName().endsWithIgnoreCase ("TIF") || file.getFileName().endsWithIgnoreCase ("TIFF"))
        return readTiffFile (file, properties);

    FileInputStream stream (file);
    return stream.openedOk() ? decodePicture (stream, properties) : nullptr;
}

SxRef<SxImageRgbaBytes> loadImageFile (const File& file)
{
    NamedValueSet properties;
    return loadImageFile (file, properties);
}

SxRef<SxImageRgbaBytes> loadImageFile (const File& file, NamedValueSet& properties)
{
    properties.clear();
    SxRef<SxImageRgbaBytes> image;

    if (isRegularFile (file))
        attempt ("No picture", [&] { image = readImageFile (file, properties); });

    return image;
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
    static auto& cache = *new SxColorImageCache; // never deleted: its timer must not outlive the toolkit
    return cache.findOrLoad (name, [&] { return loadEmbeddedImage (name); });
}

SxImageAlphaByte* getCachedEmbeddedAlphaImage (const String& name)
{
    static auto& cache = *new SxGrayImageCache;
    return cache.findOrLoad (name, [&] { return loadEmbeddedAlphaImage (name); });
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

    const auto file = File::getCurrentWorkingDirectory().getChildFile (name);

    const auto stream = openRegularFile (file);
    return stream != nullptr ? loadAlphaImageFromData (nullptr, 0, stream.get()) : nullptr;
}
