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

/** With its label; empty when the marker is of another kind. */
MemoryBlock readProfileMarker (const NamedValueSet& properties, int index)
{
    MemoryBlock data;
    const bool isProfile = (int) properties["Marker" + String (index)] == colourProfileMarker
                           && bytesFromText (properties["MarkerData" + String (index)].toString(), data)
                           && data.getSize() >= sizeof (profileLabel)
                           && std::memcmp (data.getData(), profileLabel, sizeof (profileLabel)) == 0;
    return isProfile ? data : MemoryBlock();
}

void dropProfileMarkers (NamedValueSet& properties)
{
    const int count = properties.getWithDefault ("markerCount", 0);
    int kept = 0;

    for (int i = 0; i < count; ++i)
    {
        if (! readProfileMarker (properties, i).isEmpty())
            continue;

        for (auto* key : { "Marker", "MarkerData" })
            properties.set (key + String (kept), var (properties[key + String (i)]));

        ++kept;
    }

    if (kept != count)
        properties.set ("markerCount", kept);
}
}

MemoryBlock profileFromMarkers (const NamedValueSet& properties)
{
    std::map<int, MemoryBlock> parts;
    int expected = 0;

    for (int i = 0; i < (int) properties.getWithDefault ("markerCount", 0); ++i)
    {
        const auto data = readProfileMarker (properties, i);

        if (data.getSize() < sizeof (profileLabel) + 2)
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
    {
        info.colourProfile.reset();
        dropProfileMarkers (info.properties);
    }

    return picture;
}

bool writePictureFile (const SxImageRgbaBytes& picture, const PictureInfo& info, const File& file)
{
    if (file.hasFileExtension ("tif;tiff"))
        return replaceFile (file, [&] (OutputStream& out) { return writeTiff (picture, info, out); });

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
