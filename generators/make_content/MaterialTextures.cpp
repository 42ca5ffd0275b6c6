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

    const auto at = [&] (int i, int j)
    {
        const auto wrapped =
            scatter ((uint32_t) ((i % across + across) % across), (uint32_t) ((j % along + along) % along), seed);
        return (float) wrapped / 2147483648.0f - 1;
    };

    const auto top = at (x0, y0) + (at (x0 + 1, y0) - at (x0, y0)) * fx;
    const auto bottom = at (x0, y0 + 1) + (at (x0 + 1, y0 + 1) - at (x0, y0 + 1)) * fx;
    return top + (bottom - top) * fy;
}

// A growth ring darkens slowly and ends at a sharp line of late wood.
float ringShade (float phase)
{
    const auto t = phase - std::floor (phase);
    return t < 0.88f ? t * t * 0.9f : (1 - t) / 0.12f * 0.7f;
}
}

const std::vector<MaterialTexture>& getMaterialTextures()
{
    static const std::vector<MaterialTexture> textures {
        { "white_oak_t", Colour (0xffd9bd92), Colour (0xffae8a5b), 26, 2.0f, 0.7f, 0.5f, 0.035f },
        { "golden_teak_t", Colour (0xffc08a4c), Colour (0xff83521f), 22, 2.2f, 0.75f, 0.55f, 0.03f },
        { "natural_birch_t", Colour (0xffecdabc), Colour (0xffd8bf98), 16, 1.9f, 0.55f, 0.35f, 0.0f },
        { "dark_walnut_t", Colour (0xff775036), Colour (0xff442b1b), 24, 2.3f, 0.75f, 0.55f, 0.03f },
        { "red_cherry_t", Colour (0xffbd7a50), Colour (0xff95522f), 18, 2.0f, 0.55f, 0.4f, 0.008f },
        { "light_maple_t", Colour (0xffeed9b4), Colour (0xffdcbf92), 18, 1.6f, 0.4f, 0.3f, 0.0f },
        { "kraft_card_t", Colour (0xffc39d70), Colour (0xffa98152), 0, 0, 0, 0.25f, 0, 1.0f },
        { "ivory_paper_t", Colour (0xfff4eee0), Colour (0xffe6dcc6), 0, 0, 0, 0.12f, 0, 0.7f }
    };
    return textures;
}

Image drawMaterialTexture (const MaterialTexture& texture, int size)
{
    Image image (Image::RGB, size, size, true, SoftwareImageType());
    Image::BitmapData pixels (image, Image::BitmapData::writeOnly);
    const auto seed = (uint32_t) texture.name.hashCode();

    parallelFor (
        size,
        [&] (int y)
        {
            const auto v = (float) y / (float) size;

            for (int x = 0; x < size; ++x)
            {
                const auto u = (float) x / (float) size;
                float shade = 0.35f;

                if (texture.rings > 0)
                {
                    const auto sway = noise (u, v, 2, 1, seed) + 0.45f * noise (u, v, 4, 2, seed + 1)
                                      + 0.12f * noise (u, v, 9, 5, seed + 2);
                    const auto width = 1 + 0.35f * noise (u, v, 5, 1, seed + 3); // wide and narrow years
                    shade = ringShade (u * texture.rings + texture.sway * sway) * texture.contrast * width;
                }

                // Fibres are a few pixels wide and run far along the grain.
                const auto fibre =
                    noise (u, v, size / 5, 10, seed + 4) * 0.6f + noise (u, v, size / 2, 24, seed + 5) * 0.4f;
                shade += texture.fibres * 0.38f * fibre;
                shade += 0.12f * noise (u, v, 3, 2, seed + 6);

                if (texture.pores > 0)
                {
                    // Each column of pores begins somewhere else, or they would stand in rows.
                    const auto start = noise (u, 0, size / 3, 1, seed + 10);
                    const auto pore = noise (u, v + start, size / 3, size / 26, seed + 7);
                    const auto edge = 1 - 2.2f * std::sqrt (texture.pores);
                    shade += jlimit (0.0f, 0.5f, (pore - edge) * 2.4f);
                }

                if (texture.speckle > 0)
                {
                    shade += texture.speckle * 0.22f * noise (u, v, size / 2, size / 2, seed + 8);
                    shade +=
                        texture.speckle * jlimit (0.0f, 0.5f, noise (u, v, size / 7, size / 9, seed + 9) * 3 - 2.35f);
                }

                pixels.setPixelColour (x, y, texture.light.interpolatedWith (texture.dark, jlimit (0.0f, 1.3f, shade)));
            }
        });

    return image;
}
