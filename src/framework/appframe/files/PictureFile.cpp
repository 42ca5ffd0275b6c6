#include "framework/appframe/files/PictureFile.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/ImageEncoder.h"
#include "framework/image/ImageFiles.h"

#include <tiffio.h>

namespace
{
double dpiOf (const NamedValueSet& properties, const char* key)
{
    const double dpi = properties.getWithDefault (key, 72.0);
    return std::isfinite (dpi) && dpi > 0 ? dpi : 72.0;
}

/** A stream as the TIFF library writes to it. */
struct TiffOutput
{
    OutputStream& stream;
    juce::int64 size = 0;

    TIFF* open()
    {
        const auto read = [] (thandle_t, void*, tmsize_t) -> tmsize_t { return 0; };
        const auto close = [] (thandle_t) { return 0; };
        const auto getSize = [] (thandle_t handle) { return (toff_t) of (handle).size; };
        return TIFFClientOpen ("picture", "w", this, read, write, seek, close, getSize, nullptr, nullptr);
    }

    static TiffOutput& of (thandle_t handle) { return *static_cast<TiffOutput*> (handle); }

    static tmsize_t write (thandle_t handle, void* data, tmsize_t count)
    {
        auto& self = of (handle);
        const bool written = self.stream.write (data, (size_t) count);
        self.size = jmax (self.size, self.stream.getPosition());
        return written ? count : -1;
    }

    static toff_t seek (thandle_t handle, toff_t offset, int whence)
    {
        auto& self = of (handle);
        const auto from = whence == SEEK_END ? self.size : whence == SEEK_CUR ? self.stream.getPosition() : 0;
        const auto position = from + (juce::int64) offset;
        return (toff_t) (self.stream.setPosition (position) ? position : -1);
    }
};

/** Straight alpha, resolution in inches. */
bool writeTiff (const SxImageRgbaBytes& picture, const PictureInfo& info, OutputStream& stream)
{
    TiffOutput output { stream };
    const std::unique_ptr<TIFF, decltype (&TIFFClose)> tiff (output.open(), TIFFClose);

    if (tiff == nullptr)
        return false;

    const uint16_t alphaKind = EXTRASAMPLE_UNASSALPHA;
    auto* t = tiff.get();
    TIFFSetField (t, TIFFTAG_IMAGEWIDTH, (uint32_t) picture.width);
    TIFFSetField (t, TIFFTAG_IMAGELENGTH, (uint32_t) picture.height);
    TIFFSetField (t, TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField (t, TIFFTAG_SAMPLESPERPIXEL, 4);
    TIFFSetField (t, TIFFTAG_EXTRASAMPLES, 1, &alphaKind);
    TIFFSetField (t, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField (t, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField (t, TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
    TIFFSetField (t, TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    TIFFSetField (t, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    TIFFSetField (t, TIFFTAG_XRESOLUTION, (float) info.dpiX);
    TIFFSetField (t, TIFFTAG_YRESOLUTION, (float) info.dpiY);
    TIFFSetField (t, TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize (t, 0));

    std::vector<juce::uint8> row ((size_t) picture.width * 4);

    for (int y = 0; y < picture.height; ++y)
    {
        const auto* source = picture.getRowPointer (y);

        for (int x = 0; x < picture.width; ++x)
        {
            auto* pixel = row.data() + x * 4;
            pixel[0] = source[x].red;
            pixel[1] = source[x].green;
            pixel[2] = source[x].blue;
            pixel[3] = source[x].alpha;
        }

        if (TIFFWriteScanline (t, row.data(), (uint32_t) y, 0) != 1)
            return false;
    }

    return TIFFFlush (t) == 1;
}
}

SxRef<SxImageRgbaBytes> readPictureFile (const File& file, PictureInfo& info)
{
    auto picture = loadImageFile (file, info.properties);

    if (picture == nullptr)
        return {};

    info.dpiX = dpiOf (info.properties, "resX");
    info.dpiY = dpiOf (info.properties, "resY");
    return picture;
}

bool writePictureFile (const SxImageRgbaBytes& picture, const PictureInfo& info, const File& file)
{
    if (file.hasFileExtension ("tif;tiff"))
        return replaceFile (file, [&] (OutputStream& out) { return writeTiff (picture, info, out); });

    auto properties = info.properties;
    properties.set ("resX", info.dpiX);
    properties.set ("resY", info.dpiY);

    if (file.hasFileExtension ("png") || file.getFileExtension().isEmpty())
        return replaceFile (file, [&] (OutputStream& out) { return encodePng (picture, properties, out); });

    if (! file.hasFileExtension ("jpg;jpeg"))
        return false;

    SxImageRgbaBytes copy (picture);
    copy.flattenOntoColour ({ 255, 255, 255, 255 });
    Image image;
    copy.toJuceImage (image);
    *image.getProperties() = std::move (properties);
    return replaceFile (file, [&] (OutputStream& out) { return encodeJpeg (image, out, 0.95f); });
}
