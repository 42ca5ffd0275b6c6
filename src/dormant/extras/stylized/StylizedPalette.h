#pragma once

#include "engine/vectorize/RegionStatistics.h"

// The colours that the stylised renderer gives to the groups of a picture.
namespace StylizedRenderer
{
using Rgb = std::array<uint8, 3>;

/** Any other number means the groups' own colours too. */
enum PaletteMode : uint32
{
    groupColours = 1,
    customPalette,
    saturated,
    painterly,
    boldPainterly,
    shuffledPainterly
};

constexpr uint32 unshuffledSeed = 1;

struct PaletteSettings
{
    std::vector<Rgb> colours; // of customPalette; the first 27 count
    uint32 mode = groupColours;
    float strength = 1; // 0 to 1
};

struct RegionColours
{
    std::vector<Rgb> colours; // one for each region or cell
    float strength = 1;
};

std::vector<Rgb> defaultPalette();

/** The seed shuffles the colours in the modes groupColours, customPalette and shuffledPainterly. */
RegionColours buildRegionColors (const PaletteSettings&, int numRegions, const RegionColorGrouping::Result&,
                                 uint32 seed);

/** Richer colours with cool shadows and warm lights, for the three painterly modes. */
void applyPaletteLook (std::vector<Rgb>& colours, uint32 mode);

/** CIELAB with L from 0 to 100. */
std::vector<cv::Point3f> toLab (const std::vector<Rgb>& colours);
} // namespace StylizedRenderer

/** Moves a hue towards those of a painter's pigments; degrees. */
float mapPaletteHue (float hue);
