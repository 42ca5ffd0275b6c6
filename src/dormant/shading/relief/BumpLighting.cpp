#include "dormant/shading/relief/BumpLighting.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/ResampleMode.h"
#include "framework/image/SxImageRgbaBytes.h"

namespace
{
SxRef<const SxImageAlphaByte> tiledTo (const SxImageAlphaByte& bump, float scale, int width, int height)
{
    if (scale == 1 && bump.width == width && bump.height == height)
        return SxRef<const SxImageAlphaByte>::share (&bump);

    auto tiled = makeRef<SxImageAlphaByte> (width, height);
    tiled->tileTexture (bump, scale, {});
    return tiled;
}

/** Calls visit (x, y, normal). The kernel spans that column and the next two, and narrows at the right edge. */
template <class Visit>
void forEachSlope (const SxImageAlphaByte& bump, float depth, const SxRect* rect, Visit visit)
{
    const auto area = areaOf (rect, bump);
    const float normalHeight = bumpNormalHeight (sizeScale (bump), depth);

    forEachRow (
        area.top, area.bottom, area.getWidth(),
        [&] (int y)
        {
            const uint8 *up = bump.getRowPointer (jmax (y - 1, 0)), *row = bump.getRowPointer (y),
                        *down = bump.getRowPointer (jmin (y + 1, bump.height - 1));

            for (int x = area.left; x <= area.right; ++x)
            {
                const int span = jlimit (0, 2, bump.width - x - 2), middle = x + jmin (span, 1), right = x + span;
                float normal[] = { (float) (up[x] + row[x] + down[x] - up[right] - row[right] - down[right]),
                                   (float) (up[x] + up[middle] + up[right] - down[x] - down[middle] - down[right]),
                                   normalHeight };
                normaliseVector3 (normal[0], normal[1], normal[2]);
                visit (x, y, normal);
            }
        });
}

float gainOverFlat (const float normal[3], const SxLight& light)
{
    const auto& towards = light.cachedDirection;
    const float length = std::sqrt (squared (normal[0]) + squared (normal[1]) + squared (normal[2]));
    return (normal[0] * towards.x + normal[1] * towards.y + normal[2] * towards.z) / length - towards.z;
}

float wrapped (double position, int size)
{
    const double rest = std::fmod (position, size);
    return std::isfinite (rest) ? (float) (rest < 0 ? rest + size : rest) : 0;
}
}

void SxRgbaPixel::paintOver (SxRgbaPixel colour, float factor)
{
    if (const int coverage = toByte (colour.alpha * factor); coverage > 0)
        *this = laidOver (*this, colour, coverage);
}

SxLight makeBumpLight (float azimuthDegrees, float elevationDegrees)
{
    return SxLight ({ (azimuthDegrees - 90) / 360, elevationDegrees / 360 }, { 255, 255, 255, 255 });
}

float bumpNormalHeight (float pixelScale, float depth)
{
    return 2550 / jmax ((pixelScale + 1) * 0.5f * depth * 0.4f, 0.001f);
}

void bumpLightPixel (SxRgbaPixel& pixel, const float normal[3], float strength, const SxLight& light, float ambient,
                     float highlight)
{
    const float gain = gainOverFlat (normal, light);
    const float added = (gain + (gain > 0 && highlight > 0 ? gain * gain * 16 * highlight : 0)) * strength;
    pixel = mapColours ([&] (float value, float lightValue) { return value + ambient * 255 + lightValue * added; },
                        pixel, light.lightColor);
}

void SxImageAlphaByte::tileTexture (const SxImageAlphaByte& source, float scale, const SxPoint& offset)
{
    if (source.getNumPixels() == 0)
        return;

    // Sampling alone would skip pixels of a texture that shrinks to less than half.
    const auto texture = createCopy (&source);
    const bool isShrunk = scale < 0.5f;

    if (isShrunk)
        texture->resizeInPlace (jmax (1, toInt ((float) source.width * scale)),
                                jmax (1, toInt ((float) source.height * scale)), ResampleMode::bilinear);

    const double pixelsPerTexel = isShrunk ? 1 : scale;

    for (int y = 0; y < height; ++y)
    {
        for (int x = 0; x < width; ++x)
        {
            const float u = wrapped (((float) x + offset.x) / pixelsPerTexel, texture->width),
                        v = wrapped (((float) y + offset.y) / pixelsPerTexel, texture->height);
            texture->sample (getRowPointer (y)[x], jmin (isShrunk ? std::floor (u) : u, (float) texture->width - 1),
                             jmin (isShrunk ? std::floor (v) : v, (float) texture->height - 1), ResampleMode::bilinear);
        }
    }
}

void SxImageRgbaBytes::applyBumpLight (const SxImageAlphaByte& bump, const SxImageAlphaByte* lightMask, float scale,
                                       float azimuth, float elevation, float depth, float ambient, float highlight,
                                       const SxRect* rect)
{
    const auto light = makeBumpLight (azimuth, elevation);

    forEachSlope (*tiledTo (bump, scale, width, height), depth, rect,
                  [&] (int x, int y, const float* normal)
                  {
                      const float strength = lightMask != nullptr && lightMask->contains (x, y)
                                                 ? 1 - lightMask->getRowPointer (y)[x] / 255.0f
                                                 : 1;
                      bumpLightPixel (getRowPointer (y)[x], normal, strength, light, ambient, highlight);
                  });
}

void SxImageAlphaByte::renderBumpShading (const SxImageAlphaByte& bump, float scale, float azimuth, float elevation,
                                          float depth, const SxRect* rect)
{
    const auto light = makeBumpLight (azimuth, elevation);
    const auto copy = &bump == this ? createCopy (this) : nullptr;

    forEachSlope (*tiledTo (copy ? *copy : bump, scale, width, height), depth, rect,
                  [&] (int x, int y, const float* normal)
                  { getRowPointer (y)[x] = toByte (128 + gainOverFlat (normal, light) * 127); });
}

void SxImageRgbaBytes::applyBumpShading (const SxImageAlphaByte& shading, float strength, const SxRect* rect)
{
    const auto area = areaOf (rect, *this, shading);

    for (int y = area.top; y <= area.bottom; ++y)
    {
        for (int x = area.left; x <= area.right; ++x)
        {
            const float added = (float) (shading.getRowPointer (y)[x] - 127) * strength * 2;
            setPixel (mapColours ([added] (float value) { return value + added; }, getPixel (x, y)), x, y);
        }
    }
}

void SxImageRgbaBytes::embossWithMask (const SxImageAlphaByte& bump, float scale, float azimuth, float elevation,
                                       float depth, float shadowLevel)
{
    const auto relief = tiledTo (bump, scale, width, height);
    const double turn = degreesToRadians ((double) azimuth), lift = degreesToRadians ((double) elevation),
                 sine = std::sin (lift);
    const int64 lightX = toInt (std::cos (turn) * std::cos (lift) * 255.9),
                lightY = toInt (std::sin (turn) * std::cos (lift) * 255.9), lightZ = toInt (sine * 255.9);
    const int64 normalZ = toInt (1785 / jmax (sizeScale (*this) * depth, 0.001f));

    const auto shadeFor = [&] (int64 normalX, int64 normalY)
    {
        if (normalX == 0 && normalY == 0)
            return lowByte ((double) lightZ);

        const auto facing = (double) (normalX * lightX + normalY * lightY + normalZ * lightZ);
        return lowByte (
            facing < 0 ? sine * shadowLevel
                       : facing / std::sqrt ((double) (normalX * normalX + normalY * normalY + normalZ * normalZ)));
    };

    for (int y = 1; y < height - 2; ++y)
    {
        const uint8 *up = relief->getRowPointer (y), *row = up + width, *down = row + width;

        for (int x = 0; x < width - 2; ++x)
        {
            const int shade = shadeFor (up[x] + row[x] + down[x] - up[x + 2] - row[x + 2] - down[x + 2],
                                        down[x] + down[x + 1] + down[x + 2] - up[x] - up[x + 1] - up[x + 2]);
            setPixel (mapColours ([&] (int value) { return value * shade / (sine * 255); }, getPixel (x, y)), x, y);
        }
    }
}
