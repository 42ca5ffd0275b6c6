#pragma once

#include "framework/core/toolkit.h"

/** One pixel, or a colour, with straight alpha. Packed into a 32-bit word alpha is the low byte: opaque black is
    0x000000FF. */
struct SxRgbaPixel
{
    constexpr SxRgbaPixel() = default;
    constexpr SxRgbaPixel (uint8 a, uint8 r, uint8 g, uint8 b)
        : alpha (a)
        , red (r)
        , green (g)
        , blue (b)
    {
    }
    constexpr explicit SxRgbaPixel (uint32 packed)
        : alpha ((uint8) packed)
        , red ((uint8) (packed >> 8))
        , green ((uint8) (packed >> 16))
        , blue ((uint8) (packed >> 24))
    {
    }

    constexpr uint32 getPacked() const
    {
        return (uint32) alpha | (uint32) red << 8 | (uint32) green << 16 | (uint32) blue << 24;
    }

    constexpr bool operator== (const SxRgbaPixel& other) const { return getPacked() == other.getPacked(); }
    constexpr bool operator!= (const SxRgbaPixel& other) const { return getPacked() != other.getPacked(); }

    /** Moves each of the four bytes towards the colour's by the share t, 0 to 1. */
    void blendToward (SxRgbaPixel colour, float t);

    uint8 alpha = 0, red = 0, green = 0, blue = 0;

    //==================================================================================================================
    // The effect library. These bodies lie in src/dormant: whoever calls one links the folder that its group names.

    // Laying a colour over this pixel (effects/records)
    void blendOver (SxRgbaPixel colour, uint8 coverage); // the coverage stands in for the colour's alpha
    void blendOverWithOpacity (SxRgbaPixel colour, uint8 opacity);

    // Hue in the red byte, lightness in the green and saturation in the blue one (effects/colour). A hue shift of 1 is
    // 100 of the circle's 256 steps; the other shifts run from -1 to 1.
    void rgbToHsl();
    void hslToRgb();
    void rotateHue (float shift);
    void rotateHueAndShiftSaturation (float shift, float saturationShift);
    void rotateHueAndShiftLightness (float shift, float lightnessShift);

    // Tints, tone and grain (effects/colour, effects/tone, effects/textures)
    void tintByLightness (SxRgbaPixel colour); // as strong as the colour's alpha; makes this pixel opaque
    void tintTowardByLightness (SxRgbaPixel colour, float amount);
    void applyRandomToneCurves (int seed, float redStrength, float greenStrength, float blueStrength);
    SxRgbaPixel& addGrain (uint8 grain, float strength);
    SxRgbaPixel& addGrainPerChannel (uint8 redGrain, uint8 greenGrain, uint8 blueGrain, float strength);

    //==================================================================================================================
    // Shading and strokes (dormant/shading)

    void paintOver (SxRgbaPixel colour, float factor); // the factor scales the colour's alpha

    // End of shading and strokes
};

static_assert (sizeof (SxRgbaPixel) == 4);
