#include "framework/image/ColourProfile.h"

#include "framework/core/ByteText.h"

#include <lcms2.h>

namespace
{
constexpr int colourProfileMarker = 0xE2;
constexpr char profileLabel[] = "ICC_PROFILE"; // with its zero byte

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

/** The profiles of sRGB itself differ from one another in the last bit, which is no reason to touch a picture. */
bool changesMoreThanRounding (cmsHTRANSFORM transform, size_t pixelSize)
{
    constexpr int steps = 18;
    std::vector<uint8> colours;

    for (int i = 0; i < steps * steps * steps; ++i)
    {
        colours.resize (colours.size() + pixelSize - 3);

        for (const int step : { i % steps, i / steps % steps, i / steps / steps })
            colours.push_back ((uint8) (step * 255 / (steps - 1)));
    }

    auto converted = colours;
    cmsDoTransform (transform, colours.data(), converted.data(), (cmsUInt32Number) (colours.size() / pixelSize));
    return ! std::equal (colours.begin(), colours.end(), converted.begin(),
                         [] (int a, int b) { return std::abs (a - b) <= 1; });
}
} // namespace

ColourTransform::ColourTransform (const MemoryBlock& profile, bool toSrgb, Pixels pixels)
{
    using Profile = std::unique_ptr<void, decltype (&cmsCloseProfile)>;

    if (profile.isEmpty() || profile.getSize() > mostProfileBytes)
        return;

    const Profile own (cmsOpenProfileFromMem (profile.getData(), (cmsUInt32Number) profile.getSize()),
                       &cmsCloseProfile);

    if (own == nullptr || cmsGetColorSpace (own.get()) != cmsSigRgbData)
        return;

    const Profile srgb (cmsCreate_sRGBProfile(), &cmsCloseProfile);
    auto *from = toSrgb ? own.get() : srgb.get(), *to = toSrgb ? srgb.get() : own.get();
    const auto format = pixels == Pixels::argb ? TYPE_ARGB_8 : TYPE_RGB_8;
    transform = cmsCreateTransform (from, format, to, format, INTENT_PERCEPTUAL, cmsFLAGS_COPY_ALPHA);
    changesColours = transform != nullptr && changesMoreThanRounding (transform, pixels == Pixels::argb ? 4 : 3);
}

ColourTransform::~ColourTransform()
{
    if (transform != nullptr)
        cmsDeleteTransform (transform);
}

void ColourTransform::apply (void* pixels, size_t count) const
{
    if (changesColours)
        cmsDoTransform (transform, pixels, pixels, (cmsUInt32Number) count);
}

bool convertColours (SxImageRgbaBytes& picture, const MemoryBlock& profile, bool toSrgb)
{
    const ColourTransform transform (profile, toSrgb, ColourTransform::Pixels::argb);
    transform.apply (picture.pixels, picture.getNumPixels());
    return transform.isUsable();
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

        const auto* bytes = static_cast<const uint8*> (data.getData()) + sizeof (profileLabel);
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
