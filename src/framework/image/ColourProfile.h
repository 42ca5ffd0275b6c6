#pragma once

#include "framework/image/SxImageRgbaBytes.h"

// Inside the program every picture is sRGB; a file may hold its colours in the terms of an ICC profile. Any thread.

/** Longer profiles are not read: those of RGB take a few megabytes at most. */
constexpr size_t mostProfileBytes = 4 << 20;

/** Converts rows of pixels from the profile to sRGB or back. */
class ColourTransform
{
public:
    enum class Pixels
    {
        argb, // alpha stays as it is
        rgb
    };

    ColourTransform (const MemoryBlock& profile, bool toSrgb, Pixels);
    ~ColourTransform();

    /** False when it is no RGB profile, or damaged. */
    bool isUsable() const { return transform != nullptr; }

    void apply (void* pixels, size_t count) const;

private:
    void* transform = nullptr;
    bool changesColours = false;

    JUCE_DECLARE_NON_COPYABLE (ColourTransform)
};

/** Converts a whole picture. False, and no change, when it is no usable RGB profile. */
bool convertColours (SxImageRgbaBytes&, const MemoryBlock& profile, bool toSrgb);

/** Joins the colour profile that JPEG markers carry in pieces; empty when a piece is missing. */
MemoryBlock profileFromMarkers (const NamedValueSet& properties);

void dropProfileMarkers (NamedValueSet& properties);
