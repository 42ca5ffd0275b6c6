#include "dormant/shading/relief/SxShading.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/Compositing.h"
#include "framework/image/ResampleMode.h"

namespace
{
constexpr int directionalLight = 0, spotLight = 1;

/** A colour, or an amount of light, with 1 for a full byte. */
struct Shade
{
    float alpha = 0, red = 0, green = 0, blue = 0;

    static Shade of (SxRgbaPixel p) { return { p.alpha / 255.0f, p.red / 255.0f, p.green / 255.0f, p.blue / 255.0f }; }
    static Shade of (const SxLight::Terms& terms) { return { terms.intensity, terms.red, terms.green, terms.blue }; }
    static Shade all (float value) { return { value, value, value, value }; }

    Shade operator* (const Shade& o) const { return { alpha * o.alpha, red * o.red, green * o.green, blue * o.blue }; }
    Shade operator+ (const Shade& o) const { return { alpha + o.alpha, red + o.red, green + o.green, blue + o.blue }; }
    Shade operator* (float factor) const { return *this * all (factor); }

    SxRgbaPixel toPixel (float addedAlpha = 0) const
    {
        return { toByte ((addedAlpha + alpha) * 255), toByte (red * 255), toByte (green * 255), toByte (blue * 255) };
    }
};

using Normal = std::array<float, 3>;

float dot (const SxLight::Direction& direction, const float normal[3])
{
    return direction.x * normal[0] + direction.y * normal[1] + direction.z * normal[2];
}

Shade directLight (const SxLight& light, const Shade& surface, float cosine, float highlight)
{
    const auto terms = Shade::of (light.terms);
    return cosine > 0 ? terms * surface * cosine + terms * std::max (0.0f, highlight) : Shade();
}

/** Light that has passed through the surface, as if the normal were mirrored from top to bottom. */
Shade causticLight (const SxLight& light, const Shade& surface, const float normal[3], float caustic)
{
    const float mirrored[] = { normal[0], -normal[1], normal[2] };
    const float cosine = dot (light.cachedDirection, mirrored);

    if (caustic <= 0 || cosine <= 0)
        return {};

    const float amount = jmax (std::sqrt (cosine) * 0.16f + cosine * 0.84000003f - 0.024f, 0.0f) * caustic;
    const auto weight = (float) (light.lightStrength * 0.667);
    const float glint = weight * (std::pow (amount, squared (2.3460002f)) * 2.346f * 0.44000006f);
    return surface * weight * amount + Shade::all (glint);
}

/** 1 in the inner half of a spot light's pool, falling to 0 at its rim. */
float poolShare (const SxLight& light, const SxPoint& imageSize, float x, float y)
{
    const double azimuth = light.lightDirection.azimuth * MathConstants<double>::twoPi;
    const double fromCentre = std::cos (light.lightDirection.elevation * MathConstants<double>::halfPi) * 1.4142133;
    const auto distance = (float) std::hypot (x - imageSize.x / 2 * (std::cos (azimuth) * fromCentre + 1),
                                              y - imageSize.y / 2 * (std::sin (azimuth) * fromCentre + 1));
    const float radius = jmax (imageSize.x, imageSize.y) * light.featherDistance;

    return distance > radius ? 0 : distance <= radius / 2 ? 1 : 1 - smoothStep ((distance - radius / 2) / (radius / 2));
}

Shade withSpots (const Shade& lit, const Shade& spots)
{
    const float alpha = (1 - lit.alpha) * spots.alpha + lit.alpha;
    auto mixed = (spots * spots.alpha + lit * (alpha - spots.alpha)) * (1 / alpha);
    mixed.alpha = alpha;
    return mixed;
}

bool hasPixels (const SxImageRgbaBytes* image) { return image != nullptr && image->getNumPixels() > 0; }

/** Where the normal looks from (x, y): with a lean of 1, a level normal reaches the picture's edge. */
SxRgbaPixel sampleAlongNormal (const SxImageRgbaBytes& image, float x, float y, const float normal[3], float lean)
{
    const auto moved = [lean] (float position, float slope, int size)
    { return position + slope * lean * (slope >= 0 ? (float) size - position : position); };

    return image.sample (moved (x, normal[0], image.width), moved (y, normal[1], image.height), ResampleMode::bilinear);
}

SxRgbaPixel surfaceColour (const SxShading& shading, const SxImageRgbaBytes* source, SxRgbaPixel colour,
                           const float normal[3], const SxMaterial& material, float height, float x, float y)
{
    if (shading.useFixedColour)
        colour.paintOver (shading.fixedColour, 1);

    if (material.refraction > 0 && hasPixels (source))
    {
        auto seen = source->sample (x - height * normal[0] * material.refraction,
                                    y - height * normal[1] * material.refraction, ResampleMode::bilinear);

        if (shading.useFixedColour)
            blendPixelOver (seen, shading.fixedColour);

        colour.paintOver (seen, 1);
    }

    if (auto* texture = material.colourTexture;
        hasPixels (texture) && material.colourTextureMix != 0 && hasPixels (source))
    {
        const float u = (float) texture->width / (float) source->width * x,
                    v = (float) texture->height / (float) source->height * y;
        colour = mixColours (colour, sampleAlongNormal (*texture, u, v, normal, 1), material.colourTextureMix);
    }

    if (hasPixels (material.reflectionImage) && material.reflection != 0)
        colour = mixColours (colour, sampleAlongNormal (*material.reflectionImage, x, y, normal, 0.25f),
                             material.reflection);

    return colour;
}

/** Calls visit (x, y, normal, height) over an area of a picture of that size. Each height is looked up once. */
template <class Visit>
void forEachNormal (const SxFloatPlane* heights, const SxMaterial& material, int width, int height,
                    const PixelArea& area, float steepness, Visit visit)
{
    if (area.isEmpty())
        return;

    const auto rowAt = [&] (int unclampedY)
    {
        const int y = jlimit (0, height - 1, unclampedY);
        std::vector<float> row; // with a column more on each side

        for (int column = area.left - 1; column <= area.right + 1; ++column)
        {
            const int x = jlimit (0, width - 1, column);
            const float level = heights != nullptr && heights->contains (x, y) ? heights->getRowPointer (y)[x] : 0;
            row.push_back (level
                           - (material.textureDepth != 0
                                  ? material.textureHeightAt ((float) x, (float) y, (float) width, (float) height)
                                  : 0));
        }

        return row;
    };

    std::vector<float> previous, current = rowAt (area.top - 1), next = rowAt (area.top);

    for (int y = area.top; y <= area.bottom; ++y)
    {
        previous = std::exchange (current, std::exchange (next, rowAt (y + 1)));

        for (size_t i = 1; i + 1 < current.size(); ++i)
        {
            Normal normal { current[i - 1] - current[i + 1], previous[i] - next[i], steepness * 0.5f };
            normaliseVector3 (normal[0], normal[1], normal[2]);
            visit (area.left + (int) i - 1, y, normal.data(), current[i]);
        }
    }
}

template <class Raster>
PixelArea clipInto (SxRect& rect, const Raster& raster)
{
    const auto area = areaOf (&rect, raster); // before the clipping moves a rectangle that lies outside
    rect.clipTo (wholeRect (raster.width, raster.height));
    return area;
}
}

void SxShading::prepare (const SxImageRgbaBytes& image, const SxMaterial&, bool normalise)
{
    for (auto& light : lights)
    {
        const bool isDirectional = light->lightType == directionalLight;
        const float gain = isDirectional ? light->lightStrength / 0.75f : 1;
        const auto colour = Shade::of (light->lightColor);
        light->cachedDirection = light->getDirection();
        light->terms = { light->lightStrength * colour.alpha * (isDirectional ? gain : 0.7f), colour.red * gain,
                         colour.green * gain, colour.blue * gain };
    }

    const auto ambient = Shade::of (ambientLight);
    ambientTerms = { ambient.alpha, ambient.red * ambient.alpha, ambient.green * ambient.alpha,
                     ambient.blue * ambient.alpha };

    constexpr uint8 testGrey = 64;
    auto test = greyPixel (255, testGrey);
    lightFlatPixel (test, Normal { 0, 0, 1 }.data());
    brightnessNormaliser = normalise && greyOf (test) > 0 ? (float) testGrey / greyOf (test) : 1;

    pixelScale = sizeScale (image);
    normalSteepness = 0.2f / pixelScale / reliefDepth;
    imageSize = { (float) image.width, (float) image.height };
}

void SxShading::lightFlatPixel (SxRgbaPixel& pixel, const float normal[3]) const
{
    const auto surface = Shade::of (pixel);
    auto lit = surface * Shade::of (ambientTerms);

    for (auto& light : lights)
        if (light->lightType == directionalLight)
            lit = lit + directLight (*light, surface, dot (light->cachedDirection, normal), 0);

    pixel = lit.toPixel (surface.alpha);
}

void SxShading::shadePixel (const SxImageRgbaBytes* source, SxRgbaPixel& colour, const float normal[3],
                            const SxMaterial& material, float weight, float height, float x, float y) const
{
    const auto surface = Shade::of (surfaceColour (*this, source, colour, normal, material, height, x, y));
    Shade lit = surface * Shade::of (ambientTerms), spots;

    for (auto& light : lights)
    {
        if (light->lightType == directionalLight)
        {
            const float cosine = dot (light->cachedDirection, normal);
            lit = lit + directLight (*light, surface, cosine, material.highlightFor (cosine))
                  + causticLight (*light, surface, normal, caustic);
        }
        else if (light->lightType == spotLight)
        {
            spots = spots + Shade::of (light->terms) * poolShare (*light, imageSize, x, y);
        }
    }

    lit = lit * brightnessNormaliser;
    colour.blendToward ((spots.alpha > 0 ? withSpots (lit, spots) : lit).toPixel (surface.alpha), weight);
}

void SxShading::render (const SxImageRgbaBytes* source, SxImageRgbaBytes& destination, const SxImageAlphaByte* mask,
                        const SxFloatPlane& heights, const SxMaterial& material, float opacity,
                        const SxRect* rect) const
{
    // Refraction must not show pixels that are lit already.
    const auto unlit =
        source == &destination && material.refraction > 0 ? SxImageRgbaBytes::createCopy (source) : nullptr;

    const auto lightPixel = [&] (int x, int y, const float* normal, float height)
    {
        const float coverage = mask == nullptr ? 1 : mask->contains (x, y) ? mask->getRowPointer (y)[x] / 255.0f : 0;

        if (coverage == 0)
            return;

        auto colour = useFixedColour ? withAlpha (fixedColour, toByte (fixedColour.alpha * coverage))
                                     : destination.getPixel (x, y);
        const auto alpha = colour.alpha;
        shadePixel (unlit ? unlit.get() : source, colour, normal, material, coverage * opacity, height, (float) x,
                    (float) y);
        destination.setPixel (illuminateAsTranslucent ? colour : withAlpha (colour, alpha), x, y);
    };

    forEachNormal (&heights, material, destination.width, destination.height, areaOf (rect, destination),
                   normalSteepness, lightPixel);
}

void SxShading::computeLightPlanes (SxFloatPlane& diffuse, SxFloatPlane& specular, const SxFloatPlane& heights,
                                    const SxMaterial& material, int lightIndex, SxRect& rect) const
{
    if (! isPositiveAndBelow (lightIndex, lights.size()))
        return;

    const auto area =
        clipInto (rect, heights).within (diffuse.width, diffuse.height).within (specular.width, specular.height);

    forEachNormal (&heights, material, heights.width, heights.height, area, normalSteepness,
                   [&] (int x, int y, const float* normal, float)
                   {
                       const float cosine = dot (lights[(size_t) lightIndex]->cachedDirection, normal);
                       diffuse.getRowPointer (y)[x] = cosine;
                       specular.getRowPointer (y)[x] = material.highlightFor (cosine);
                   });
}

void SxShading::applyLightPlanes (SxImageRgbaBytes& image, const SxFloatPlane& diffuse, const SxFloatPlane& specular,
                                  int lightIndex, float opacity, SxRect& rect) const
{
    if (! isPositiveAndBelow (lightIndex, lights.size()))
        return;

    const auto area =
        clipInto (rect, image).within (diffuse.width, diffuse.height).within (specular.width, specular.height);

    for (int y = area.top; y <= area.bottom; ++y)
    {
        for (int x = area.left; x <= area.right; ++x)
        {
            auto& pixel = image.getRowPointer (y)[x];
            const auto surface = Shade::of (pixel);
            const auto lit = surface * Shade::of (ambientTerms)
                             + directLight (*lights[(size_t) lightIndex], surface, diffuse.getRowPointer (y)[x],
                                            specular.getRowPointer (y)[x]);
            pixel = mixPixels (pixel, (lit * brightnessNormaliser).toPixel(), opacity);
        }
    }
}

void SxShading::renderPreviewMask (SxImageAlphaByte& out, const SxFloatPlane* heights, const SxMaterial& material,
                                   SxRect& rect) const
{
    const auto fromTopLeft = SxLight().getDirection();

    forEachNormal (heights, material, out.width, out.height, clipInto (rect, out), normalSteepness,
                   [&] (int x, int y, const float* normal, float)
                   {
                       const float cosine = dot (fromTopLeft, normal);
                       out.getRowPointer (y)[x] =
                           toByte ((cosine * 0.5f + 0.125f + material.highlightFor (cosine) * 0.5f)
                                   * brightnessNormaliser * 255);
                   });
}
