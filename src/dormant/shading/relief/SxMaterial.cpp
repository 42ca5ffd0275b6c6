#include "dormant/shading/relief/SxMaterial.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/ResampleMode.h"

void SxMaterial::prepare (const SxFloatPlane* plane, bool fullStrength)
{
    heightPlane = plane;
    textureAtFullStrength = fullStrength;
    specularExponent = squared ((1 - (glossiness * 0.65f + 0.2f) + 0.1f) * 10);
    specularScale = (1 - glossiness * 0.75f) * 2 + 1;
    pixelScale = plane != nullptr ? sizeScale (*plane) : 1;
}

float SxMaterial::textureHeightAt (float x, float y, float width, float height) const
{
    if (bumpTexture == nullptr || bumpTexture->getNumPixels() == 0)
        return 0;

    if (bulge != 0 && heightPlane != nullptr)
        displaceByHeight (x, y, *heightPlane, bulge);

    const auto inTexture = [this] (float position, float offset, float pictureSize, float size)
    {
        const float texel = textureTiled ? std::fmod ((position + offset) / textureScale / pixelScale, size)
                                         : size / pictureSize * position;
        return std::min (std::max (0.0f, texel), size - 1);
    };

    uint8 value = 0;
    bumpTexture->sample (value, inTexture (x, textureOffset.x, width, (float) bumpTexture->width),
                         inTexture (y, textureOffset.y, height, (float) bumpTexture->height), ResampleMode::bilinear);

    return (textureAtFullStrength ? 1.0f : 1.35f) * 0.03f * value * textureDepth * 0.1f;
}

float SxMaterial::highlightFor (float cosine) const
{
    return cosine > 0 ? std::pow (cosine, specularExponent) * specularScale * (specularStrength * 2) : 0;
}
