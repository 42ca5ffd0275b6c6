#include "dormant/shading/paper/BevelBorder.h"

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/textures/GreyTextures.h"
#include "dormant/shading/paper/BevelProfiles.h"

namespace
{
/** The two layers that a shape is cut into: the border, and the picture on top of it. */
struct Layers
{
    Layers (const SxImageAlphaByte& shape, int style, float width, float roughness, int seed, float sizeFactor)
        : outer (shape.width, shape.height)
        , inner (shape.width, shape.height)
        , scale (sizeFactor)
    {
        SxBevelStraight straight;
        const auto outerSeed = (int) ((uint32) seed + 2);

        if (style == SxBevelStyle::tornLayers)
        {
            borderWidth = (width * 0.9f + 0.1f) * 30;
            SxImageAlphaByte grown (shape.width, shape.height);
            SxImageAlphaByte::discFilterInto (shape, grown, toInt (scale * borderWidth * 0.5f), true, &straight);
            tear<SxBevelRipOutside> (grown, outer, borderWidth, outerSeed, roughness * 3 + 1.5f, 1.25f);
            tear<SxBevelRipInside> (grown, inner, borderWidth * 1.5f, seed, roughness * 3 + 1.5f, 1);
        }
        else if (style == SxBevelStyle::straight)
        {
            borderWidth = (width * 0.8f + 0.2f) * 10 + 4;
            outer.copyFrom (shape);
            SxImageAlphaByte::discFilterInto (shape, inner, toInt (scale * borderWidth), false, &straight);
        }
        else if (style == SxBevelStyle::tornEdges)
        {
            borderWidth = (width * 0.8f + 0.2f) * 6 + 2;
            tear<SxBevelRipOutside> (shape, outer, borderWidth, outerSeed, roughness * 4 + 4, 0.75f);
            tear<SxBevelRipInside> (shape, inner, borderWidth, seed, roughness * 6 + 4, 0.75f);
        }
        else if (style == SxBevelStyle::plainCutout)
        {
            outer.copyFrom (shape);
            inner.copyFrom (shape);
        }
    }

    template <class Rip>
    void tear (const SxImageAlphaByte& shape, SxImageAlphaByte& layer, float deepest, int seed, float tearSize,
               float blur)
    {
        Rip rip (seed, tearSize * scale * (borderWidth / 20) / 20 * 25);
        SxImageAlphaByte::discFilterInto (shape, layer, toInt (scale * deepest), false, &rip);
        SxImageAlphaByte::fractionalBoxBlurInto (layer, layer, blur * scale);
    }

    void writeHeights (SxFloatPlane& plane, float depth) const
    {
        SxImageAlphaByte ramp (outer.width, outer.height);
        SxImageAlphaByte::discFilterInto (outer, ramp, toInt (borderWidth), false, nullptr);
        SxImageAlphaByte::boxBlurInto (ramp, ramp, 3 * scale);

        if (plane.width != ramp.width || plane.height != ramp.height)
            plane = SxFloatPlane (ramp.width, ramp.height);

        pixelsOf (plane, ramp).forEach ([depth] (float& height, float level) { height = level / 255 * depth; });
    }

    SxImageAlphaByte outer, inner;
    const float scale;
    float borderWidth = 0; // pixels at scale 1
};

void lightOnNewsprint (SxImageRgbaBytes& dest, const SxImageAlphaByte* mask, const SxFloatPlane& heights,
                       SxShading& shading, float scale, float textureDepth, bool textureAtFullStrength)
{
    const auto newsprint = loadGreyTexture ("Generic_Shared_Content", "Newsprint_t");

    SxMaterial material;
    material.bumpTexture = newsprint.get();
    material.textureDepth = textureDepth * 0.1f;
    material.textureTiled = true;
    material.textureScale = 0.35f;
    material.colourTextureMix = 0;
    material.prepare (&heights, textureAtFullStrength);
    material.pixelScale = scale;

    shading.prepare (dest, material, true);
    shading.normalSteepness = 0.2f / scale / shading.reliefDepth;
    shading.render (&dest, dest, mask, heights, material, 1);
}

uint8 alphaThrough (float coverage, SxRgbaPixel pixel) { return toByte (coverage / 255 * pixel.alpha); }
}

void renderBevelBorder (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, SxImageAlphaByte& mask,
                        SxFloatPlane* heightPlane, SxImageAlphaByte* borderMask, float width, float roughness,
                        SxRgbaPixel borderColour, int seed, int style, float depth, float scale,
                        bool textureAtFullStrength, SxShading* shading, float textureDepth)
{
    pixelsOf (mask, source)
        .forEach ([] (uint8& value, SxRgbaPixel pixel) { value = (uint8) multiplyBytes (value, pixel.alpha); });
    const Layers layers (mask, style, width, roughness, seed, scale);

    pixelsOf (dest, source, layers.outer, layers.inner)
        .forEach (
            [=] (SxRgbaPixel& out, SxRgbaPixel in, uint8 outer, uint8 inner)
            {
                out = style == SxBevelStyle::plainCutout
                          ? withAlpha (in, alphaThrough (inner, in))
                          : laidOver (laidOver (out, borderColour, outer), in, alphaThrough (inner, in));
            });

    if (borderMask != nullptr)
        pixelsOf (*borderMask, layers.outer, layers.inner)
            .forEach ([] (uint8& out, int outer, int inner) { out = toByte (outer - inner); });

    if (style == SxBevelStyle::tornLayers)
    {
        SxFloatPlane ownPlane;
        auto& heights = heightPlane != nullptr ? *heightPlane : ownPlane;
        layers.writeHeights (heights, depth);

        if (shading != nullptr)
            lightOnNewsprint (dest, borderMask, heights, *shading, scale, textureDepth, textureAtFullStrength);
    }

    pixelsOf (mask, layers.outer, layers.inner)
        .forEach ([] (uint8& out, int outer, int inner) { out = (uint8) (outer + (255 - outer) * inner / 255); });
}
