#include "dormant/gpu/brushes/SpriteRendererTextured_Spill.h"

#include "dormant/effects/records/SxLight.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "dormant/gpu/tiles/Tiles.h"

namespace
{
constexpr int referenceUnit = 5;
constexpr float azimuthShiftTurns = 0.7853981634f;

std::vector<float> getSize (const SxImageRgbaBytes& picture)
{
    return { (float) picture.width, (float) picture.height };
}

/** The pixels of the reference that the texture filter reads for a tile; at least one. */
SxRect getPartUnder (const SxRect& tile, const SxImageRgbaBytes& reference, const SxPoint& scale)
{
    const auto within = [] (float place, int pixels) { return jlimit (0.0f, pixels - 1.0f, std::floor (place)); };

    return { within (tile.left * scale.x - 1, reference.width), within (tile.top * scale.y - 1, reference.height),
             within ((tile.right + 1) * scale.x + 1, reference.width),
             within ((tile.bottom + 1) * scale.y + 1, reference.height) };
}
} // namespace

SpriteRendererTextured_Spill::SpriteRendererTextured_Spill (const SpriteSheetList& sheetsToUse,
                                                            const SxImageAlphaByte* canvas, float scale,
                                                            const SxImageRgbaBytes* reference, float spillStrength,
                                                            const BrushLight& brushLight)
    : SpriteRendererTextured (sheetsToUse, canvas, scale)
    , light (brushLight)
    , referenceImage (reference)
    , spill (spillStrength)
{
}

String SpriteRendererTextured_Spill::baseFragmentShader() const
{
    return hasCanvas() ? ::fragmentShader (sxGpuSpillDabText) : SpriteRenderer::baseFragmentShader();
}

void SpriteRendererTextured_Spill::addReference (SxGpuUniforms& uniforms)
{
    if (referenceImage == nullptr || referenceImage->getNumPixels() == 0)
        return;

    const auto picture = drawingTiles ? resolution : SxPoint ((float) canvasTarget.width, (float) canvasTarget.height);
    const auto scale = stretchesReference() ? SxPoint ((float) referenceImage->width / picture.x,
                                                       (float) referenceImage->height / picture.y)
                                            : SxPoint (1, 1);
    SxRef<SxImageRgbaBytes> part;
    SxPoint corner; // of the framebuffer, in the pixels of what is uploaded

    if (drawingTiles || ! maxTextureSizeAtLeast (jmax (referenceImage->width, referenceImage->height)))
    {
        const auto tile = drawingTiles ? currentTile : wholeRect ((int) picture.x, (int) picture.y);
        const auto rect = getPartUnder (tile, *referenceImage, scale);
        part = cutOut (*referenceImage, rect);
        corner = { tile.left * scale.x - rect.left, tile.top * scale.y - rect.top };
    }

    const auto& uploaded = part != nullptr ? *part : *referenceImage;
    uniforms.setTexture ("u_origImage", referenceUnit, uploadOnce (referenceTexture, &uploaded));
    uniforms.setFloats ("u_origImageTextureResolution", getSize (uploaded));
    uniforms.setFloats ("u_origImageScale", { scale.x, scale.y });
    uniforms.setFloats ("u_origImageCorner", { corner.x, corner.y });
}

SxGpuUniforms SpriteRendererTextured_Spill::getLightUniforms (float azimuth, float elevation) const
{
    const auto direction = SxLight ({ azimuth, elevation }, light.colour).getDirection();
    const auto colour = toShaderColour (light.colour);

    SxGpuUniforms uniforms;
    uniforms.setFloats ("lightNormal", { direction.x, direction.y, direction.z });
    uniforms.setFloats ("lightColor", { colour.begin(), colour.end() });
    uniforms.setFloat ("u_depth", jlimit (0.0f, 1.0f, light.depth));
    uniforms.setFloat ("lightAdjuster", lightAdjuster);
    uniforms.setFloat ("shadowAdjuster", shadowAdjuster);
    return uniforms;
}

void SpriteRendererTextured_Spill::setupExtraTextures (const SxImageRgbaBytes& target, bool begin,
                                                       SpriteLocationMap& locations)
{
    SpriteRendererTextured::setupExtraTextures (target, begin, locations);

    const auto* atlas = call.usesDefaultDab || sheets.sheets.empty() ? spriteSheet() : sheets.sheets[0];

    auto uniforms = getLightUniforms (light.azimuth - azimuthShiftTurns, -light.elevation);
    addReference (uniforms);
    uniforms.setFloat ("u_spill", spill);

    if (atlas->image != nullptr)
        uniforms.setFloats ("u_brush_tex_resolution", getSize (*atlas->image));

    uniforms.applyTo (*program);
}

void SpriteRendererTextured_Spill::releaseGlResources()
{
    referenceTexture.reset();
    SpriteRendererTextured::releaseGlResources();
}
