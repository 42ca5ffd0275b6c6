#pragma once

#include "framework/core/SxRgbaPixel.h"

#include <lcms2.h>

// The same colour in sRGB and in the terms of makeWideProfile.
constexpr SxRgbaPixel plainColour (255, 200, 60, 40), wideColour (255, 173, 62, 45);

/** That of Adobe RGB. */
inline MemoryBlock makeWideProfile()
{
    const cmsCIExyY white { 0.3127, 0.3290, 1 };
    const cmsCIExyYTRIPLE primaries { { 0.64, 0.33, 1 }, { 0.21, 0.71, 1 }, { 0.15, 0.06, 1 } };
    auto* gamma = cmsBuildGamma (nullptr, 2.2);
    cmsToneCurve* curves[] = { gamma, gamma, gamma };
    auto* profile = cmsCreateRGBProfile (&white, &primaries, curves);

    MemoryBlock data (4096);
    auto size = (cmsUInt32Number) data.getSize();
    cmsSaveProfileToMem (profile, data.getData(), &size);
    cmsCloseProfile (profile);
    cmsFreeToneCurve (gamma);
    return { data.getData(), size };
}

/** What the marker of a JPEG file holds when the profile needs only one. */
inline MemoryBlock toProfileMarker (const MemoryBlock& profile)
{
    MemoryBlock marker ("ICC_PROFILE\0\1\1", 14);
    marker.append (profile.getData(), profile.getSize());
    return marker;
}
