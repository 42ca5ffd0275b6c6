#include "dormant/shading/relief/ReliefShadows.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/ResampleMode.h"
#include "framework/image/SxImageRgbaBytes.h"

namespace
{
/** One step of a ray that runs from a pixel towards a light. */
struct RayStep
{
    double x = 0, y = 0, rise = 0;

    double getLength() const { return std::hypot (x, y); }
    RayStep scaled (double factor) const { return { x * factor, y * factor, rise * factor }; }
};

/** It covers the shadow of a share of the range of heights, and rises through that range in so many steps. Without a
    length, as on a flat plane or under a light at the zenith, there is no shadow. */
RayStep rayStepFor (const SxShading& shading, size_t lightIndex, const SxFloatPlane& heights, const SxPoint& range,
                    float heightShare, int stepsThroughRange)
{
    const float span = std::abs (range.y - range.x);
    SxPoint offset;
    shading.shiftByLightShadow (offset, span * heightShare * sizeScale (heights), (float) lightIndex);
    return std::isfinite (offset.x + offset.y) ? RayStep { offset.x, offset.y, (double) span / stepsThroughRange }
                                               : RayStep();
}

/** The height of the last pixel that so many steps from a pixel reach, alike on all sides; null beyond the plane. */
const float* heightAlong (const SxFloatPlane& plane, int x, int y, const RayStep& step, int steps)
{
    const auto wholePixels = [] (double distance)
    {
        constexpr double nudge = 0.001; // for a distance that should be whole
        return std::trunc (distance + std::copysign (nudge, distance));
    };

    const double column = x + wholePixels (step.x * steps), row = y + wholePixels (step.y * steps);
    const bool isInside = column >= 0 && row >= 0 && column < plane.width && row < plane.height;
    return isInside ? plane.getRowPointer ((int) row) + (int) column : nullptr;
}

template <class IsShadowed>
SxRef<SxImageAlphaByte> markShadows (const PixelArea& area, const RayStep& step, IsShadowed isShadowed)
{
    constexpr int costOfRay = 16; // in pixels of a plain filter
    auto shadows = makeRef<SxImageAlphaByte> (area.getWidth(), area.getHeight());

    if (step.getLength() > 0)
        forEachRow (area.top, area.bottom, (int64) area.getWidth() * costOfRay,
                    [&] (int y)
                    {
                        for (int x = area.left; x <= area.right; ++x)
                            shadows->getRowPointer (y - area.top)[x - area.left] = isShadowed (x, y) ? 255 : 0;
                    });

    return shadows;
}

/** Two thin sheets, which may be one. Heights are compared in whole 255ths. */
struct SheetMarch
{
    const SxFloatPlane &first, &second;
    SxPoint range;
    RayStep step;
    int startClearance; // in tolerances: how far a ray has to be from where it began

    static int64 level (double height) { return toInt (height * 255); }

    SxRef<SxImageAlphaByte> findShadows (const PixelArea& area) const
    {
        return markShadows (area, step, [this] (int x, int y) { return isShadowed (x, y); });
    }

    bool isShadowed (int x, int y) const
    {
        const auto tolerance = level (2 * step.rise), clearance = level (2 * step.rise * startClearance);
        const float start = first.getRowPointer (y)[x], secondStart = second.getRowPointer (y)[x];

        for (int steps = 1; start + step.rise * (steps - 1) < range.y; ++steps)
        {
            const auto* height = heightAlong (first, x, y, step, steps);

            if (height == nullptr)
                return false;

            const auto ray = level (start + step.rise * steps);
            const auto distanceTo = [ray] (float a, float b)
            { return jmin (std::abs (ray - level (a)), std::abs (ray - level (b))); };

            if (distanceTo (*height, second.pixels[height - first.pixels]) <= tolerance
                && distanceTo (start, secondStart) > clearance)
                return std::abs (ray - level (range.x)) > tolerance;
        }

        return false;
    }
};
}

void SxShading::shiftByLightShadow (SxPoint& point, float height, float lightIndex) const
{
    shiftTowardShadow (point, height, lightIndex);
    point.x = -point.x;
    point.y = -point.y;
}

void SxShading::shiftTowardShadow (SxPoint& point, float height, float lightIndex) const
{
    if (! (lightIndex >= 0 && lightIndex < (float) lights.size()))
        return;

    constexpr float pi = 3.141592f, lowestElevation = 0.35f, longestShadow = 10;
    const auto& light = *lights[(size_t) lightIndex];
    const float lowest = jmax (light.lightElevationLowerModifier, lowestElevation);
    const float elevation = lowest + (light.lightElevationUpperModifier - lowest) * light.lightDirection.elevation;
    const float length = height * jmin (std::tan ((1 - elevation) * pi / 2), longestShadow);

    point.x -= length * std::cos (light.lightDirection.azimuth * 2 * pi);
    point.y -= length * std::sin (light.lightDirection.azimuth * 2 * pi);
}

SxRef<SxImageAlphaByte> findSolidShadows (const SxShading& shading, int lightIndex, const SxFloatPlane& heights,
                                          float strength)
{
    const auto range = rangeOf (heights);
    const auto step = rayStepFor (shading, (size_t) lightIndex, heights, range, 0.15f * strength, 50);

    return markShadows (PixelArea::whole (heights.width, heights.height), step,
                        [&] (int x, int y)
                        {
                            for (int steps = 1;; ++steps)
                            {
                                const auto* height = heightAlong (heights, x, y, step, steps);
                                const double ray = heights.getRowPointer (y)[x] + step.rise * steps;

                                if (height == nullptr || ! (ray <= range.y))
                                    return false;

                                if (ray <= *height)
                                    return true;
                            }
                        });
}

void scaleShadows (SxImageAlphaByte& shadows, int width, int height)
{
    if (shadows.getNumPixels() > 0 && width > 0 && height > 0 && (shadows.width != width || shadows.height != height))
        shadows.resizeInPlace (width, height, ResampleMode::areaAverage);
}

void paintShadows (SxImageRgbaBytes& image, const SxImageAlphaByte& shadows, const SxImageAlphaByte* mask,
                   const SxLight& light, int left, int top)
{
    const int strength = toByte (light.shadowStrength * 255);
    auto area =
        PixelArea { left, top, left + shadows.width - 1, top + shadows.height - 1 }.within (image.width, image.height);

    if (mask != nullptr)
        area = area.within (mask->width, mask->height);

    for (int y = area.top; y <= area.bottom; ++y)
    {
        for (int x = area.left; x <= area.right; ++x)
        {
            const int share = multiplyBytes (shadows.getRowPointer (y - top)[x - left],
                                             mask != nullptr ? mask->getRowPointer (y)[x] : 255);
            image.getRowPointer (y)[x].paintOver (withAlpha (light.shadowColor, share * strength / 255), 1);
        }
    }
}

void SxShading::castReliefShadowsTolerant (SxImageRgbaBytes& image, const SxImageAlphaByte* mask,
                                           const SxFloatPlane& heights, float strength) const
{
    const auto range = rangeOf (heights);

    for (size_t index = 0; index < lights.size(); ++index)
    {
        const auto step = rayStepFor (*this, index, heights, range, 6.5f / 255 * strength, 255);
        const auto halfPixel = step.getLength() > 0 ? step.scaled (0.5 / step.getLength()) : step;
        const auto shadows = SheetMarch { heights, heights, range, halfPixel, 5 }.findShadows (
            PixelArea::whole (heights.width, heights.height));
        scaleShadows (*shadows, image.width, image.height);
        paintShadows (image, *shadows, mask, *lights[index]);
    }
}

void SxShading::renderShadowPaper (SxImageRgbaBytes& image, const SxImageAlphaByte* mask, const SxFloatPlane& heights,
                                   const SxFloatPlane& secondHeights, float strength) const
{
    renderShadowPaperRows (image, mask, heights, secondHeights, strength, nullptr);
}

void SxShading::renderShadowPaperRows (SxImageRgbaBytes& image, const SxImageAlphaByte* mask,
                                       const SxFloatPlane& heights, const SxFloatPlane& secondHeights, float strength,
                                       const SxRect* planeRect) const
{
    if (heights.getNumPixels() == 0 || secondHeights.width != heights.width || secondHeights.height != heights.height)
        return;

    const auto area = areaOf (planeRect, heights);
    const auto imageX = [&] (int x) { return (int) ((int64) x * image.width / heights.width); };
    const auto imageY = [&] (int y) { return (int) ((int64) y * image.height / heights.height); };
    const int left = imageX (area.left), top = imageY (area.top), width = imageX (area.right + 1) - left,
              height = imageY (area.bottom + 1) - top;
    const auto range = rangeOf (heights);

    for (size_t index = 0; index < lights.size() && width > 0 && height > 0; ++index)
    {
        const auto step = rayStepFor (*this, index, heights, range, 5.5f / 255 * strength, 255);
        const double length = step.getLength();
        const auto shadows =
            SheetMarch { heights, secondHeights, range, length > 0 && length < 1 ? step.scaled (1 / length) : step, 3 }
                .findShadows (area);
        scaleShadows (*shadows, width, height);
        paintShadows (image, *shadows, mask, *lights[index], left, top);
    }
}
