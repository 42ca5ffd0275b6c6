#include "MaterialTextures.h"

#include "framework/core/Parallel.h"

namespace
{
uint32_t scatter (uint32_t a, uint32_t b, uint32_t seed)
{
    auto h = a * 0x9e3779b1u ^ b * 0x85ebca77u ^ seed * 0xc2b2ae3du;
    h = (h ^ (h >> 15)) * 0x2c1b3c6du;
    h = (h ^ (h >> 12)) * 0x297a2d39u;
    return h ^ (h >> 15);
}

/** Smooth noise between -1 and 1 that repeats after 1 in both directions: across and along are its waves there. */
float noise (float u, float v, int across, int along, uint32_t seed)
{
    const auto x = u * (float) across, y = v * (float) along;
    const auto x0 = (int) std::floor (x), y0 = (int) std::floor (y);
    const auto ease = [] (float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const auto fx = ease (x - (float) x0), fy = ease (y - (float) y0);

    const auto wrap = [] (int i, int count)
    { return (uint32_t) (isPositiveAndBelow (i, count) ? i : negativeAwareModulo (i, count)); };
    const auto left = wrap (x0, across), right = wrap ((int) left + 1, across);
    const auto upper = wrap (y0, along), lower = wrap ((int) upper + 1, along);
    const auto at = [seed] (uint32_t i, uint32_t j) { return (float) scatter (i, j, seed) / 2147483648.0f - 1; };

    return jmap (fy, jmap (fx, at (left, upper), at (right, upper)), jmap (fx, at (left, lower), at (right, lower)));
}

// Wood is as large as a board, so that no repeat shows on a sheet or along a plank of a table.
constexpr int boardWidth = 1536, boardLength = 4096, paperSide = 1024;

float fraction (float value) { return value - std::floor (value); }

/** A growth ring begins pale, darkens into its late wood and ends sharply. */
float lateWood (float season)
{
    constexpr float end = 0.9f;
    return season < end ? std::pow (season / end, 3.0f) : (1 - season) / (1 - end);
}

/** Streaks of a few pixels, each column of which begins somewhere else, or they would stand in rows. */
float streaks (float u, float v, int across, int along, uint32_t seed)
{
    return noise (u, v + 3 * noise (u, 0, across / 2, 1, seed + 100), across, along, seed);
}

/** The age of the wood in years. The board is a cut along a trunk, off its middle: the rings crowd towards its sides,
    and where the cut grazes them they open into arches that follow one another up the board. */
float getAge (const MaterialTexture& wood, float u, float v, uint32_t seed)
{
    constexpr float pi = MathConstants<float>::pi;
    const auto fromHeart = std::sin (pi * (u - 0.5f + 0.05f * noise (u, v, 2, 3, seed + 1)));
    const auto radius = std::asin (0.97f * std::sqrt (square (fromHeart) * 0.93f + 0.07f)) / pi;
    const auto wander = noise (u, v, 3, 3, seed + 2) + 0.4f * noise (u, v, 7, 6, seed + 3)
                        + 0.1f * noise (u, v, 24, 14, seed + 4) + 0.05f * streaks (u, v, 220, 36, seed + 5);
    return wood.rings * radius + wood.arches * v + wood.sway * wander;
}

float getWoodShade (const MaterialTexture& wood, float u, float v, uint32_t seed)
{
    // The arches bring the same years back at the top of the board.
    const auto overYears = [&] (float age, int waves, uint32_t salt)
    { return noise (age / wood.arches, u, waves, 5, seed + salt); };

    auto age = getAge (wood, u, v, seed);
    age += 0.3f * overYears (age, (int) wood.arches, 6); // good and poor years
    const auto season = fraction (age);
    const auto ring = lateWood (season) * (1 + 0.55f * overYears (age, (int) wood.arches, 7));

    const auto fibre = 0.45f * streaks (u, v, 170, 14, seed + 8) + 0.4f * streaks (u, v, 420, 40, seed + 9)
                       + 0.3f * streaks (u, v, 700, 150, seed + 10);
    const auto bands = 0.16f * noise (u, v, 6, 2, seed + 11) + 0.11f * noise (u, v, 34, 4, seed + 12);
    auto shade = 0.27f + wood.contrast * ring * (0.6f + 0.45f * fibre) + 0.36f * wood.fibres * fibre + bands;

    // Pores gather along the border of two rings.
    if (wood.pores > 0)
    {
        const auto edge = 1 - 2.4f * std::sqrt (wood.pores) * (0.45f + 2.4f * square (season - 0.5f) + 0.3f * ring);
        shade += jlimit (0.0f, 0.6f, (streaks (u, v, 560, 110, seed + 13) - edge) * 2.2f);
    }

    return shade;
}

float getPaperShade (const MaterialTexture& paper, float u, float v, uint32_t seed)
{
    constexpr int size = paperSide;
    const auto fibre = noise (u, v, size / 5, 10, seed + 4) * 0.6f + noise (u, v, size / 2, 24, seed + 5) * 0.4f;
    const auto flecks = 0.22f * noise (u, v, size / 2, size / 2, seed + 8)
                        + jlimit (0.0f, 0.5f, noise (u, v, size / 7, size / 9, seed + 9) * 3 - 2.35f);
    return 0.35f + paper.fibres * 0.38f * fibre + 0.12f * noise (u, v, 3, 2, seed + 6) + paper.speckle * flecks;
}

/** Shades beyond 0 and 1 go on in the same direction. */
Colour getColour (const MaterialTexture& texture, float shade)
{
    const auto mix = [shade] (uint8 light, uint8 dark)
    { return (uint8) jlimit (0, 255, roundToInt (light + (dark - light) * shade)); };

    return { mix (texture.light.getRed(), texture.dark.getRed()),
             mix (texture.light.getGreen(), texture.dark.getGreen()),
             mix (texture.light.getBlue(), texture.dark.getBlue()) };
}
}

const std::vector<MaterialTexture>& getMaterialTextures()
{
    static const std::vector<MaterialTexture> textures {
        { "white_oak_t", Colour (0xffd9bd92), Colour (0xffa88356), 62, 7, 1.5f, 0.55f, 0.6f, 0.05f },
        { "golden_teak_t", Colour (0xffb98650), Colour (0xff7c4f24), 54, 6, 1.6f, 0.55f, 0.65f, 0.035f },
        { "natural_birch_t", Colour (0xffeddcbf), Colour (0xffd3b88f), 40, 5, 1.7f, 0.5f, 0.5f, 0.004f },
        { "dark_walnut_t", Colour (0xff7a5439), Colour (0xff442b1b), 50, 6, 1.9f, 0.6f, 0.6f, 0.03f },
        { "red_cherry_t", Colour (0xffbf7e54), Colour (0xff92502d), 46, 6, 1.6f, 0.55f, 0.45f, 0.008f },
        { "light_maple_t", Colour (0xfff0dcb9), Colour (0xffd8b98a), 48, 5, 1.4f, 0.45f, 0.4f, 0.0f },
        { "kraft_card_t", Colour (0xffc39d70), Colour (0xffa98152), 0, 0, 0, 0, 0.25f, 0, 1.0f },
        { "ivory_paper_t", Colour (0xfff4eee0), Colour (0xffe6dcc6), 0, 0, 0, 0, 0.12f, 0, 0.7f }
    };
    return textures;
}

Image drawMaterialTexture (const MaterialTexture& texture)
{
    const bool isWood = texture.rings > 0;
    Image image (Image::RGB, isWood ? boardWidth : paperSide, isWood ? boardLength : paperSide, true,
                 SoftwareImageType());
    Image::BitmapData pixels (image, Image::BitmapData::writeOnly);
    const auto seed = (uint32_t) texture.name.hashCode();
    const auto getShade = isWood ? getWoodShade : getPaperShade;

    parallelFor (pixels.height,
                 [&] (int y)
                 {
                     const auto v = (float) y / (float) pixels.height;

                     for (int x = 0; x < pixels.width; ++x)
                         pixels.setPixelColour (
                             x, y, getColour (texture, getShade (texture, (float) x / (float) pixels.width, v, seed)));
                 });

    return image;
}
