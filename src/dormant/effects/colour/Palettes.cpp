#include "dormant/effects/colour/Palettes.h"

#include "dormant/effects/colour/HueModels.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/core/SharedHelpers.h"

#include <unordered_set>

namespace
{
/** The first index from the given one on with the smallest distance (index). */
template <class Distance>
size_t nearestIndex (size_t first, size_t count, Distance&& distanceOf)
{
    size_t nearest = first;
    int smallest = std::numeric_limits<int>::max();

    for (size_t i = first; i < count; ++i)
    {
        if (const int distance = distanceOf (i); distance < smallest)
        {
            smallest = distance;
            nearest = i;
        }
    }

    return nearest;
}

void sortByLuminance (std::vector<SxRgbaPixel>& palette)
{
    const auto luminance = [] (SxRgbaPixel p) { return 0.3 * p.red + 0.59 * p.green + 0.11 * p.blue; };
    std::stable_sort (palette.begin(), palette.end(),
                      [&] (SxRgbaPixel a, SxRgbaPixel b) { return luminance (a) < luminance (b); });
}

std::array<float, 3> nearestOnSegment (SxRgbaPixel from, SxRgbaPixel to, SxRgbaPixel p)
{
    const int r = to.red - from.red, g = to.green - from.green, b = to.blue - from.blue;
    const int along = (p.red - from.red) * r + (p.green - from.green) * g + (p.blue - from.blue) * b;
    const float t = toUnit ((float) along / (float) jmax (1, r * r + g * g + b * b));
    return { from.red + t * (float) r, from.green + t * (float) g, from.blue + t * (float) b };
}

void fillCell (SxImageRgbaBytes& image, int left, int top, int right, int bottom, SxRgbaPixel colour)
{
    forEachPosition (PixelArea { left, top, right, bottom }.within (image.width, image.height),
                     [&] (int x, int y) { pixelAt (image, x, y) = colour; });
}
}

std::vector<SxRgbaPixel> collectUniqueColours (const SxImageRgbaBytes& image)
{
    std::vector<SxRgbaPixel> colours;
    std::unordered_set<uint32> seen;

    pixelsOf (image).inOrder (
        [&] (SxRgbaPixel p)
        {
            if (seen.insert (p.getPacked()).second)
                colours.push_back (p);
        });

    return colours;
}

int findPaletteColour (const std::vector<SxRgbaPixel>& palette, SxRgbaPixel pixel)
{
    const auto found = std::find (palette.begin(), palette.end(), pixel);
    return found == palette.end() ? -1 : (int) (found - palette.begin());
}

int nearestPaletteIndex (const std::vector<SxRgbaPixel>& palette, SxRgbaPixel pixel)
{
    return (int) nearestIndex (0, palette.size(),
                               [&] (size_t i)
                               {
                                   const auto entry = palette[i];
                                   return (int) (squared (0.3 * (pixel.red - entry.red))
                                                 + squared (0.59 * (pixel.green - entry.green))
                                                 + squared (0.11 * (pixel.blue - entry.blue)));
                               });
}

int nearestOnPaletteRamp (const std::vector<SxRgbaPixel>& palette, SxRgbaPixel& pixel)
{
    if (palette.size() < 2)
        return 0;

    const auto end = nearestIndex (1, palette.size(),
                                   [&] (size_t i)
                                   {
                                       const auto point = nearestOnSegment (palette[i - 1], palette[i], pixel);
                                       return (int) (squared (pixel.green - point[1]) + squared (pixel.red - point[0])
                                                     + squared (pixel.blue - point[2]));
                                   });

    const auto point = nearestOnSegment (palette[end - 1], palette[end], pixel);
    pixel = { 255, toByte (point[0]), toByte (point[1]), toByte (point[2]) };
    return (int) end;
}

int nearestHue (const std::vector<int>& hues, int degrees)
{
    return hues.empty()
               ? degrees
               : hues[nearestIndex (0, hues.size(), [&] (size_t i) { return hueDistance (degrees, hues[i]); })];
}

void SxImageRgbaBytes::replaceColours (std::vector<SxRgbaPixel>& palette, bool sortPalette)
{
    if (sortPalette)
        sortByLuminance (palette);

    if (! palette.empty())
        pixelsOf (*this).forEach ([&palette] (SxRgbaPixel& p)
                                  { p = palette[(size_t) nearestPaletteIndex (palette, p)]; });
}

void SxImageRgbaBytes::replaceColoursThreaded (std::vector<SxRgbaPixel>& palette, bool sortPalette)
{
    replaceColours (palette, sortPalette);
}

void SxImageRgbaBytes::mapToPaletteRamp (const std::vector<SxRgbaPixel>& palette)
{
    if (palette.empty())
        return;

    pixelsOf (*this).inOrder (
        [&palette] (SxRgbaPixel& p)
        {
            auto onRamp = p;
            nearestOnPaletteRamp (palette, onRamp);
            p = mapColours ([] (int level) { return (randomUnitFloat() - 0.5f) * 3 + (float) level; },
                            withAlpha (onRamp, p.alpha));
        });
}

void SxImageRgbaBytes::snapHues (const std::vector<int>& huesInDegrees)
{
    if (huesInDegrees.empty())
        return;

    std::array<int, 360> snapped;

    for (int degrees = 0; degrees < 360; ++degrees)
        snapped[(size_t) degrees] = negativeAwareModulo (nearestHue (huesInDegrees, degrees), 360);

    pixelsOf (*this).forEach (
        [&snapped] (SxRgbaPixel& p)
        {
            const HsvColour hsv (p);
            int r = snapped[(size_t) hsv.degrees], g = hsv.saturation, b = hsv.value;
            hsvToRgbInt (r, g, b);
            p = { p.alpha, toByte (r), toByte (g), toByte (b) };
        });
}

void SxImageRgbaBytes::snapHuesToPalette (const std::vector<SxRgbaPixel>& palette)
{
    std::vector<int> hues;

    for (auto colour : palette)
        hues.push_back (HsvColour (colour).degrees);

    snapHues (hues);
}

void SxImageRgbaBytes::drawColourSwatches (const std::vector<SxRgbaPixel>& palette)
{
    constexpr int perColumn = 11;
    const int side = width / 20;

    for (int i = 0; i < (int) palette.size(); ++i)
    {
        const int left = i / perColumn * side, top = i % perColumn * side;
        fillCell (*this, left, top, left + side, top + side, palette[(size_t) i]);
    }
}

void SxImageRgbaBytes::drawColourGrid (const std::vector<SxRgbaPixel>& palette)
{
    fill ({ 255, 0, 0, 0 });

    if (palette.empty())
        return;

    const int count = (int) palette.size(), columns = count / (int) std::sqrt (count),
              rows = (count + columns - 1) / columns;
    const int cellWidth = width / columns, cellHeight = height / rows;

    for (int i = 0; i < count; ++i)
    {
        const int left = i % columns * cellWidth, top = i / columns * cellHeight;
        fillCell (*this, left, top, left + cellWidth - 1, top + cellHeight - 1, palette[(size_t) i]);
    }
}
