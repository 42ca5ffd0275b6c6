#include "framework/appframe/files/PictureFile.h"

#include "framework/core/ByteText.h"
#include "framework/core/ReplaceFile.h"
#include "framework/image/ImageEncoder.h"
#include "framework/image/ImageFiles.h"

#include <lcms2.h>
#include <tiffio.h>

namespace
{
constexpr int colourProfileMarker = 0xE2;
constexpr char profileLabel[] = "ICC_PROFILE"; // with its zero byte

double dpiOf (const NamedValueSet& properties, const char* key)
{
    const double dpi = properties.getWithDefault (key, 72.0);
    return std::isfinite (dpi) && dpi > 0 ? dpi : 72.0;
}

/** Straight alpha, resolution in inches. */
bool writeTiff (const SxImageRgbaBytes& picture, const PictureInfo& info, const File& file)
{
    const auto close = [] (TIFF* tiff) { TIFFClose (tiff); };
    const std::unique_ptr<TIFF, decltype (close)> tiff (TIFFOpen (file.getFullPathName().toRawUTF8(), "w"), close);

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

MemoryBlock profileFromMarkers (const NamedValueSet& properties)
{
    std::map<int, MemoryBlock> parts;
    int expected = 0;

    for (int i = 0; i < (int) properties.getWithDefault ("markerCount", 0); ++i)
    {
        MemoryBlock data;

        if ((int) properties["Marker" + String (i)] != colourProfileMarker
            || ! bytesFromText (properties["MarkerData" + String (i)].toString(), data)
            || data.getSize() < sizeof (profileLabel) + 2 || ! data.matches (profileLabel, sizeof (profileLabel)))
            continue;

        const auto* bytes = static_cast<const juce::uint8*> (data.getData()) + sizeof (profileLabel);
        expected = bytes[1];
        parts[bytes[0]] = MemoryBlock (bytes + 2, data.getSize() - sizeof (profileLabel) - 2);
    }

    MemoryBlock profile;

    for (int number = 1; number <= expected; ++number)
    {
        const auto part = parts.find (number);

        if (part == parts.end())
            return {};

        profile.append (part->second.getData(), part->second.getSize());
    }

    return profile;
}

bool convertColours (SxImageRgbaBytes& picture, const MemoryBlock& profile, bool toSrgb)
{
    using Profile = std::unique_ptr<void, decltype (&cmsCloseProfile)>;
    using Transform = std::unique_ptr<void, decltype (&cmsDeleteTransform)>;

    const Profile own (
        profile.isEmpty() ? nullptr : cmsOpenProfileFromMem (profile.getData(), (cmsUInt32Number) profile.getSize()),
        &cmsCloseProfile);

    if (own == nullptr || cmsGetColorSpace (own.get()) != cmsSigRgbData)
        return false;

    const Profile srgb (cmsCreate_sRGBProfile(), &cmsCloseProfile);
    auto *from = toSrgb ? own.get() : srgb.get(), *to = toSrgb ? srgb.get() : own.get();
    const Transform transform (
        cmsCreateTransform (from, TYPE_ARGB_8, to, TYPE_ARGB_8, INTENT_PERCEPTUAL, cmsFLAGS_COPY_ALPHA),
        &cmsDeleteTransform);

    if (transform == nullptr)
        return false;

    cmsDoTransform (transform.get(), picture.pixels, picture.pixels, (cmsUInt32Number) picture.getNumPixels());
    return true;
}

SxRef<SxImageRgbaBytes> readPictureFile (const File& file, PictureInfo& info)
{
    auto picture = loadImageFile (file, info.properties);

    if (picture == nullptr)
        return {};

    info.dpiX = dpiOf (info.properties, "resX");
    info.dpiY = dpiOf (info.properties, "resY");
    info.colourProfile = profileFromMarkers (info.properties);

    if (! convertColours (*picture, info.colourProfile, true))
        info.colourProfile.reset();

    return picture;
}

bool writePictureFile (const SxImageRgbaBytes& picture, const PictureInfo& info, const File& file)
{
    if (file.hasFileExtension ("tif;tiff"))
    {
        // The library writes by name, so the file beside the target is made first and moved over it when it is whole.
        const TemporaryFile beside (file, TemporaryFile::useHiddenFile);
        return writeTiff (picture, info, beside.getFile()) && (! file.existsAsFile() || file.hasWriteAccess())
               && beside.overwriteTargetFileWithTemporary();
    }

    SxImageRgbaBytes copy (picture);
    const bool isJpeg = file.hasFileExtension ("jpg;jpeg");

    if (isJpeg)
    {
        copy.flattenOntoColour ({ 255, 255, 255, 255 });

        // The markers that are written back say that the colours are those of the profile.
        convertColours (copy, info.colourProfile, false);
    }

    Image image;
    copy.toJuceImage (image);
    auto& properties = *image.getProperties();
    properties = info.properties;
    properties.set ("resX", info.dpiX);
    properties.set ("resY", info.dpiY);

    return replaceFile (file, [&] (OutputStream& out)
                        { return isJpeg ? encodeJpeg (image, out, 0.95f) : encodePng (image, out); });
}
