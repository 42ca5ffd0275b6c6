#include "dormant/shading/relief/ReliefShadows.h"
#include "dormant/shading/shadows/ShadowPixels.h"

namespace
{
float blurExtentOf (const SxLight& light, float scale) { return (light.shadowRadius * 0.85f + 3) * scale; }
int blurMarginOf (const SxLight& light, float scale) { return toInt (blurExtentOf (light, scale) * 1.125f + 4); }

PixelArea united (const PixelArea& a, const PixelArea& b)
{
    if (a.isEmpty() || b.isEmpty())
        return a.isEmpty() ? b : a;

    return { jmin (a.left, b.left), jmin (a.top, b.top), jmax (a.right, b.right), jmax (a.bottom, b.bottom) };
}

PixelArea shared (const PixelArea& a, const PixelArea& b)
{
    return { jmax (a.left, b.left), jmax (a.top, b.top), jmin (a.right, b.right), jmin (a.bottom, b.bottom) };
}

/** Where one light throws the points of an object that floats above the ground. */
struct Projection
{
    Projection (const SxShading& shading, size_t lightIndex, float floatingHeight, float pixelsPerHeight)
    {
        shading.shiftTowardShadow (base, floatingHeight, (float) lightIndex);
        shading.shiftTowardShadow (perHeight, pixelsPerHeight, (float) lightIndex);
    }

    /** The box around the shadows of a point at several heights, which leaves no gaps beside a steep slope. */
    PixelArea boxOf (int x, int y, std::initializer_list<float> heights) const
    {
        const auto [lowest, highest] = std::minmax (heights);
        const auto place = [] (int at, float shift, float shiftPerHeight, float height)
        { return toInt ((float) at + shift + height * shiftPerHeight); };
        const int x1 = place (x, base.x, perHeight.x, lowest), x2 = place (x, base.x, perHeight.x, highest);
        const int y1 = place (y, base.y, perHeight.y, lowest), y2 = place (y, base.y, perHeight.y, highest);
        return { jmin (x1, x2), jmin (y1, y2), jmax (x1, x2), jmax (y1, y2) };
    }

    SxPoint base, perHeight;
};

/** One light's shadow at the object's size, and the part of it that is to be painted. */
struct Shadow
{
    SxRef<SxImageAlphaByte> coverage;
    PixelArea area;
};

struct ShadowCaster
{
    Shadow cast (size_t lightIndex) const
    {
        const auto& light = *shading.lights[lightIndex];
        const float extent = blurExtentOf (light, scale), fineScale = scale * (float) fineness;
        auto shadow =
            rasterise ({ shading, lightIndex, light.shadowHeight * fineScale, heightFactor * 10 * 0.35f * fineScale },
                       toInt ((extent + 20) * 3 * (float) fineness));

        if (shadow.area.isEmpty())
            return shadow;

        const PixelArea coarse { shadow.area.left / fineness, shadow.area.top / fineness, shadow.area.right / fineness,
                                 shadow.area.bottom / fineness };
        scaleShadows (*shadow.coverage, silhouette.width, silhouette.height);
        SxImageAlphaByte::fractionalBoxBlurInto (*shadow.coverage, *shadow.coverage, extent);
        return { shadow.coverage, shared (grown (coarse, blurMarginOf (light, scale)), area) };
    }

    /** Sharp and supersampled, of the object's points up to a margin around the area. */
    Shadow rasterise (const Projection& projection, int margin) const
    {
        Shadow shadow { makeRef<SxImageAlphaByte> (silhouette.width * fineness, silhouette.height * fineness) };
        auto& fine = *shadow.coverage;
        const PixelArea scanned { area.left * fineness, area.top * fineness, area.right * fineness,
                                  area.bottom * fineness };

        const auto castPoint = [&] (int fineX, int fineY)
        {
            const int x = fineX / fineness, y = fineY / fineness;
            const auto coverage = pixelAt (silhouette, x, y);

            if (coverage == 0)
                return;

            const float own = clampedPixel (heights, x, y);
            const auto heightAt = [&] (int column, int row)
            { return clampedPixel (silhouette, column, row) != 0 ? clampedPixel (heights, column, row) : own; };
            const auto box = projection.boxOf (fineX, fineY, { own, heightAt (x - 1, y - 1), heightAt (x, y - 1) })
                                 .within (fine.width, fine.height);

            forEachPositionInOrder (box, [&] (int u, int v)
                                    { pixelAt (fine, u, v) = jmax (pixelAt (fine, u, v), coverage); });
            shadow.area = united (shadow.area, box);
        };

        forEachPositionInOrder (grown (scanned, margin).within (fine.width, fine.height), castPoint);
        return shadow;
    }

    const SxShading& shading;
    const SxImageAlphaByte& silhouette;
    const SxFloatPlane& heights;
    PixelArea area;
    float scale, heightFactor;
    int fineness; // samples along one pixel
};

int finenessFor (const SxShading& shading, float scale)
{
    constexpr float blurThatHidesSteps = 7;
    const auto isSharp = [scale] (const std::unique_ptr<SxLight>& light)
    { return blurExtentOf (*light, scale) <= blurThatHidesSteps; };
    return std::any_of (shading.lights.begin(), shading.lights.end(), isSharp) ? (scale > 2 ? 2 : 3) : 1;
}
}

SxRect& SxShading::castShadowBounds (SxRect& out, SxRect& region, const SxFloatPlane& heights, float scale,
                                     float heightFactor) const
{
    const auto casting = areaOf (&region, heights);
    out = region = clippedRect (region, heights.width, heights.height);

    for (size_t index = 0; index < lights.size() && ! casting.isEmpty(); ++index)
    {
        const Projection projection (*this, index, lights[index]->shadowHeight * scale,
                                     heightFactor * 10 * reliefDepth);
        auto reached = casting;

        forEachPositionInOrder (casting,
                                [&] (int x, int y)
                                {
                                    const auto box =
                                        projection.boxOf (x, y,
                                                          { pixelAt (heights, x, y), clampedPixel (heights, x, y - 1),
                                                            clampedPixel (heights, x - 1, y - 1) });
                                    reached = united (reached, { box.left, box.top, box.right + 1, box.bottom + 1 });
                                });

        reached = grown (reached, blurMarginOf (*lights[index], scale));
        out.expandToInclude ({ (float) reached.left, (float) reached.top });
        out.expandToInclude ({ (float) reached.right, (float) reached.bottom });
    }

    return out = clippedRect (out, heights.width, heights.height);
}

void SxShading::renderCastShadows (SxImageRgbaBytes& image, const SxImageAlphaByte* silhouette,
                                   const SxFloatPlane& heights, const SxRect* rect, float scale, float heightFactor,
                                   bool supersample) const
{
    SxImageAlphaByte ownAlpha;

    if (silhouette == nullptr)
        ownAlpha.copyAlphaOf (image);

    const auto& object = silhouette != nullptr ? *silhouette : ownAlpha;
    const auto area = areaOf (rect, image, object);

    if (area.isEmpty() || heights.getNumPixels() == 0)
        return;

    const ShadowCaster caster {
        *this, object, heights, area, scale, heightFactor, supersample ? finenessFor (*this, scale) : 1
    };
    SxImageRgbaBytes shadows (area.getWidth(), area.getHeight());
    const auto shadowAt = [&] (int x, int y) -> SxRgbaPixel& { return pixelAt (shadows, x - area.left, y - area.top); };
    PixelArea shaded;

    for (size_t index = 0; index < lights.size(); ++index)
    {
        const auto shadow = caster.cast (index);
        const auto paint = paintOf (*lights[index]);
        forEachPosition (shadow.area, [&] (int x, int y)
                         { shadowAt (x, y).blendOverWithOpacity (paint, pixelAt (*shadow.coverage, x, y)); });
        shaded = united (shaded, shadow.area);
    }

    forEachPosition (shaded,
                     [&] (int x, int y)
                     {
                         auto& pixel = pixelAt (image, x, y);

                         if (const int inside = pixelAt (object, x, y); inside < 255)
                         {
                             if (silhouette != nullptr)
                                 pixel.alpha = (uint8) multiplyBytes (pixel.alpha, inside);

                             putBehind (pixel, shadowAt (x, y));
                         }
                     });
}

void SxShading::renderCastShadowsFromAlpha (SxImageRgbaBytes& image, const SxFloatPlane& heights, const SxRect* rect,
                                            float scale, float heightFactor) const
{
    renderCastShadows (image, nullptr, heights, rect, scale, heightFactor, true);
}
