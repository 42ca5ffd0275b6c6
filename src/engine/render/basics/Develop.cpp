#include "engine/render/basics/Develop.h"

#include "engine/render/basics/Hashes.h"
#include "engine/render/basics/Srgb.h"
#include "framework/core/CheckedImage.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr double glowShare = 0.1;

RenderBuffer makeQuarterImage (const RenderBuffer& source, const Workers& workers)
{
    RenderBuffer quarter (jmax (source.width / 4, 1), jmax (source.height / 4, 1));

    quarter.fill (workers,
                  [&] (const PixelRun& run)
                  {
                      for (int x = run.begin; x < run.end; ++x)
                      {
                          Rgb sum;

                          for (int i = 0; i < 16; ++i)
                              sum += source.at (jmin (4 * x + i % 4, source.width - 1),
                                                jmin (4 * run.row + i / 4, source.height - 1));

                          run.pixels[x] = sum * 0.0625;
                      }
                  });

    return quarter;
}

/** A quarter as wide and as high as the picture. */
RenderBuffer makeGlow (const RenderBuffer& source, const Workers& workers)
{
    struct Scale
    {
        double radius; // in picture widths
        float weight;
    };

    const auto quarter = makeQuarterImage (source, workers);
    RenderBuffer glow (quarter.width, quarter.height);

    for (const auto [radius, weight] : { Scale { 0.004, 0.45f }, Scale { 0.014, 0.33f }, Scale { 0.05, 0.22f } })
    {
        const auto spread = blurred (quarter, jmax (roundToInt (quarter.width * radius), 1), workers);

        for (size_t i = 0; i < glow.pixels.size(); ++i)
        {
            glow.pixels[i].r += weight * spread.pixels[i].r;
            glow.pixels[i].g += weight * spread.pixels[i].g;
            glow.pixels[i].b += weight * spread.pixels[i].b;
        }
    }

    return glow;
}

Rgb glowAt (const RenderBuffer& glow, int x, int y)
{
    const auto place = [] (int pixel, int size)
    { return jlimit (0.0, jmax (size - 1.001, 0.0), 0.25 * (pixel + 0.5) - 0.5); };

    const auto gx = place (x, glow.width), gy = place (y, glow.height);
    const auto left = (int) gx, top = (int) gy;
    const auto right = jmin (left + 1, glow.width - 1), bottom = jmin (top + 1, glow.height - 1);
    return bilinear (glow.at (left, top), glow.at (right, top), glow.at (left, bottom), glow.at (right, bottom),
                     gx - left, gy - top);
}

double toneCurve (double v) { return v * (2.51 * v + 0.03) / (v * (2.43 * v + 0.59) + 0.14); }

template <typename LightAt>
Image encode (int width, int height, double ditherSteps, const Workers& workers, LightAt lightAt)
{
    Image image = createCheckedImage (Image::RGB, width, height, false);
    const Image::BitmapData pixels (image, Image::BitmapData::writeOnly);

    workers.forEach (height,
                     [&] (int y)
                     {
                         for (int x = 0; x < width; ++x)
                         {
                             const auto light = lightAt (x, y);
                             const auto dither =
                                 (toUnit (ditherHash ((uint32) x, (uint32) y)) - 0.5) * ditherSteps / 255;
                             reinterpret_cast<PixelRGB*> (pixels.getPixelPointer (x, y))
                                 ->setARGB (255, toSrgbByte (light.r, dither), toSrgbByte (light.g, dither),
                                            toSrgbByte (light.b, dither));
                         }
                     });

    return image;
}
}

Image develop (const RenderBuffer& source, double exposure, const Workers& workers)
{
    const auto glow = makeGlow (source, workers);

    const auto developed = [&] (int x, int y)
    {
        const auto vignette =
            1 - (0.8 * square (offCentre (x, source.width)) + square (offCentre (y, source.height))) * 0.16;
        const auto light = (glowAt (glow, x, y) * glowShare + source.at (x, y) * (1 - glowShare)) * exposure * vignette;
        return Rgb { toneCurve (light.r), toneCurve (light.g), toneCurve (light.b) };
    };

    return encode (source.width, source.height, 1.6, workers, developed);
}

Image encodePlainly (const RenderBuffer& source, const Workers& workers)
{
    return encode (source.width, source.height, 1, workers, [&] (int x, int y) { return source.at (x, y); });
}
}
