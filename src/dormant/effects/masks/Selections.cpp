#include "dormant/effects/masks/Selections.h"

#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/colour/HueModels.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
/** Writes the value where isSelected (pixel) says so and leaves the other bytes. */
template <class Raster, class IsSelected>
void select (const Raster& image, SxImageAlphaByte& mask, uint8 value, IsSelected isSelected)
{
    pixelsOf (mask, image).forEach ([&] (uint8& out, const auto& pixel) { out = isSelected (pixel) ? value : out; });
}

void clearFor (SxImageAlphaByte& mask, uint8 value) { std::fill_n (mask.pixels, mask.getNumPixels(), (uint8) ~value); }

SxRgbaFloatPixel labOf (SxRgbaPixel colour)
{
    SxRgbaFloatPixel lab;
    colourToLab (colour, lab);
    return lab;
}

auto nearAnyOf (const std::vector<SxRgbaPixel>& colours, float distance)
{
    std::vector<SxRgbaFloatPixel> labs (colours.size());
    std::transform (colours.begin(), colours.end(), labs.begin(), labOf);

    return [labs, distance] (const SxRgbaFloatPixel& p)
    {
        return std::any_of (labs.begin(), labs.end(),
                            [&] (const SxRgbaFloatPixel& lab)
                            {
                                return std::sqrt (squared (p.red - lab.red) + squared (p.green - lab.green)
                                                  + squared (p.blue - lab.blue))
                                       < distance;
                            });
    };
}
}

float pixelBrightness (SxRgbaPixel pixel) { return (float) greyOf (pixel) / 255; }

float pixelBandWeight (SxRgbaPixel pixel, float low, float high)
{
    const float brightness = pixelBrightness (pixel), half = (high - low) * 0.5f, above = brightness - low;

    if (brightness >= high || brightness <= low)
        return 0;

    return above > half ? 1 - smoothStep ((above - half) / half) : smoothStep (above / half);
}

float pixelHighlightWeight (SxRgbaPixel pixel, float edge, float width)
{
    const float brightness = pixelBrightness (pixel);
    return brightness >= edge ? 1 : (brightness <= edge - width ? 0 : 1 - smoothStep ((edge - brightness) / width));
}

void SxImageRgbaBytes::selectColourRange (SxImageAlphaByte& mask, SxRgbaPixel colour, int tolerance, uint8 value) const
{
    clearFor (mask, value);
    select (*this, mask, value,
            [=] (SxRgbaPixel p)
            {
                return jmax (std::abs (p.red - colour.red), std::abs (p.green - colour.green),
                             std::abs (p.blue - colour.blue))
                       < tolerance;
            });
}

void SxImageRgbaBytes::selectHueRange (SxImageAlphaByte& mask, int hueDegrees, int toleranceDegrees, uint8 value) const
{
    constexpr int weakestSaturation = 50;

    select (*this, mask, value,
            [=] (SxRgbaPixel p)
            {
                const HsvColour hsv (p);
                return hueDistance (hsv.degrees, hueDegrees) < toleranceDegrees && hsv.saturation > weakestSaturation;
            });
}

void SxImageRgbaBytes::selectLabDistance (SxImageAlphaByte& mask, const std::vector<SxRgbaPixel>& colours,
                                          float distance) const
{
    select (*this, mask, 255, [isNear = nearAnyOf (colours, distance)] (SxRgbaPixel p) { return isNear (labOf (p)); });
}

void SxImageRgbaFloat::selectLabDistance (SxImageAlphaByte& mask, const std::vector<SxRgbaPixel>& colours,
                                          float distance) const
{
    select (*this, mask, 255, nearAnyOf (colours, distance));
}

void SxImageRgbaBytes::selectHueOfColours (SxImageAlphaByte& mask, const std::vector<SxRgbaPixel>& colours,
                                           int toleranceDegrees, int brightnessLimit, uint8 value) const
{
    clearFor (mask, value);

    // The limit is a whole number on the scale 0 to 1: it lets everything pass, or nothing.
    if (brightnessLimit < 1)
        return;

    std::array<bool, 360> isWanted {};

    for (auto colour : colours)
        for (int degrees = 0, own = HsvColour (colour).degrees; degrees < 360; ++degrees)
            isWanted[(size_t) degrees] |= hueDistance (degrees, own) < toleranceDegrees;

    select (*this, mask, value, [&isWanted] (SxRgbaPixel p) { return isWanted[(size_t) HsvColour (p).degrees]; });
}
