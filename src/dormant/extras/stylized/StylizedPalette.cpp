#include "dormant/extras/stylized/StylizedPalette.h"

#include "engine/vectorize/RegionPalette.h"
#include "engine/vectorize/RegionSimplification.h"

float mapPaletteHue (float hue)
{
    static constexpr Point<float> knots[] = { { 0, 0 },     { 20, 14 },   { 40, 35 },   { 60, 54 },   { 90, 105 },
                                              { 120, 142 }, { 150, 168 }, { 180, 188 }, { 210, 220 }, { 240, 250 },
                                              { 270, 282 }, { 300, 308 }, { 330, 336 }, { 360, 360 } };

    for (size_t i = 1; i < std::size (knots); ++i)
        if (hue <= knots[i].x)
            return jmap (hue, knots[i - 1].x, knots[i].x, knots[i - 1].y, knots[i].y);

    return hue;
}

namespace StylizedRenderer
{
namespace
{
constexpr size_t mostCustomColours = 27;

uint32 scramble (uint32 x)
{
    x = (x ^ (x >> 16)) * 0x7feb352d;
    x = (x ^ (x >> 15)) * 0x846ca68b;
    return x ^ (x >> 16);
}

uint32 draw (uint32 index, uint32 seed) { return scramble (scramble (index) ^ seed); }

float smoothStep (float x)
{
    x = clampUnit (x, 0);
    return x * x * (3 - 2 * x);
}

cv::Vec3f convert (cv::Vec3f colour, cv::ColorConversionCodes code)
{
    cv::Mat converted;
    cv::cvtColor (cv::Mat (1, 1, CV_32FC3, colour.val), converted, code);
    return converted.at<cv::Vec3f>();
}

void saturate (Rgb& colour)
{
    const auto [low, high] = std::minmax ({ colour[0], colour[1], colour[2] });

    if (high == low)
        return;

    const float gain = jmin ((float) high / (float) (high - low), 3.0f);

    for (auto& channel : colour)
        channel = cv::saturate_cast<uint8> ((float) (channel - high) * gain + high);
}

cv::Vec3f paintColour (const cv::Vec3f& original, bool bold)
{
    const auto hsv = convert (original, cv::COLOR_RGB2HSV);
    const float s = hsv[1], v = hsv[2];

    const float saturation = bold ? jmin (3 * s, 1.0f) : 1 - std::pow (1 - s, 4.0f);
    const float value = bold ? std::pow (v, 0.62f) : std::pow (v + 0.6f * v * (1 - v) * (2 * v - 1), 0.9f);
    auto colour = convert ({ mapPaletteHue (hsv[0]), saturation, value }, cv::COLOR_HSV2RGB);

    // Greys take most of the two tints; black and white stay.
    const float greyness = 1 - smoothStep ((s - 0.04f) / 0.26f);
    const float shadow = (1 - smoothStep ((v - 0.07f) / 0.38f)) * smoothStep (v / 0.06f)
                         * (bold ? 0.48f * greyness + 0.18f : 0.28f * greyness + 0.1f);
    const float highlight = (1 - smoothStep ((v - 0.94f) / 0.06f)) * smoothStep ((v - 0.35f) * 2)
                            * (bold ? 0.33f * greyness + 0.07f : 0.16f * greyness + 0.035f);

    colour += (cv::Vec3f (0.25f, 0.3f, 1.0f) * value - colour) * shadow;
    colour += (cv::Vec3f (1.0f, 0.84f, 0.52f) * value - colour) * highlight;
    return bold ? original + 2 * (colour - original) : colour;
}

std::vector<Rgb> makePalette (const PaletteSettings& settings, const std::vector<Rgb>& groups)
{
    auto palette = settings.mode == customPalette ? settings.colours : groups;

    if (palette.empty())
        palette = defaultPalette();

    if (settings.mode == customPalette)
        palette.resize (jmin (palette.size(), mostCustomColours));
    else if (settings.mode == saturated)
        std::for_each (palette.begin(), palette.end(), saturate);
    else if (settings.mode >= painterly && settings.mode <= shuffledPainterly)
        applyPaletteLook (palette, settings.mode);

    return palette;
}

std::vector<Rgb> shuffled (std::vector<Rgb> palette, uint32 seed)
{
    if (seed != unshuffledSeed)
        for (auto i = (uint32) palette.size(); i >= 2; --i)
            std::swap (palette[i - 1], palette[draw (i, seed) % i]);

    return palette;
}

/** For each group the nearest colour of the palette or, with a seed, one at random. */
std::vector<Rgb> matchColours (const std::vector<Rgb>& groups, const std::vector<Rgb>& palette, uint32 seed)
{
    const auto paletteLab = toLab (palette);
    std::vector<Rgb> colours;

    for (auto& group : toLab (groups))
    {
        const uint32 offset = seed != unshuffledSeed ? draw ((uint32) colours.size() + 0x9e3779b9, seed) : 0;
        colours.push_back (palette[(offset + (uint32) findNearestPoint3Index (group, paletteLab)) % palette.size()]);
    }

    return colours;
}
} // namespace

std::vector<Rgb> defaultPalette()
{
    return { { 255, 24, 32 }, { 255, 232, 0 }, { 0, 144, 255 }, { 255, 255, 255 }, { 17, 20, 124 } };
}

std::vector<cv::Point3f> toLab (const std::vector<Rgb>& colours)
{
    std::vector<cv::Point3f> result;

    for (auto colour : colours)
    {
        cv::Mat lab;
        cv::cvtColor (cv::Mat (1, 1, CV_8UC3, colour.data()), lab, cv::COLOR_RGB2Lab);
        result.push_back (toLabColour (lab.at<cv::Vec3b>()));
    }

    return result;
}

void applyPaletteLook (std::vector<Rgb>& colours, uint32 mode)
{
    for (auto& colour : colours)
    {
        const auto painted = paintColour (cv::Vec3f (colour[0], colour[1], colour[2]) / 255.0f, mode == boldPainterly);

        for (int c = 0; c < 3; ++c)
            colour[(size_t) c] = cv::saturate_cast<uint8> (painted[c] * 255);
    }
}

RegionColours buildRegionColors (const PaletteSettings& settings, int numRegions,
                                 const RegionColorGrouping::Result& grouping, uint32 seed)
{
    if (settings.mode != groupColours && settings.mode != customPalette && settings.mode != shuffledPainterly)
        seed = unshuffledSeed;

    const auto palette = makePalette (settings, grouping.palette);
    const auto ofGroups =
        settings.mode == customPalette ? matchColours (grouping.palette, palette, seed) : shuffled (palette, seed);

    RegionColours result { std::vector<Rgb> ((size_t) jmax (0, numRegions), palette[0]),
                           clampUnit (settings.strength, 1) };

    for (size_t region = 0; region < jmin (result.colours.size(), grouping.regionColors.size()); ++region)
        if (const int group = grouping.regionColors[region]; group >= 0)
            result.colours[region] = ofGroups[(size_t) group];

    return result;
}
} // namespace StylizedRenderer
