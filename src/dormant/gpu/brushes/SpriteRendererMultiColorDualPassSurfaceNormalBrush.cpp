#include "dormant/gpu/brushes/SpriteRendererMultiColorDualPassSurfaceNormalBrush.h"

#include "dormant/effects/records/SxLight.h"
#include "dormant/effects/support/Bytes.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "framework/image/PixelArea.h"

namespace
{
using Brush = SpriteRendererMultiColorDualPassSurfaceNormalBrush;

constexpr std::array<float, 4> flatAndBare { 0.5f, 0.5f, 1, 0 };
} // namespace

Brush::SpriteRendererMultiColorDualPassSurfaceNormalBrush (const SpriteSheetList& sheetsToUse,
                                                           const SxImageAlphaByte* canvas, float scale,
                                                           const SxImageRgbaBytes* reference,
                                                           std::unique_ptr<SpriteSheet> fades, float spillStrength,
                                                           const BrushLight& brushLight)
    : SpriteRendererMultiColorSurfaceNormalBrush (sheetsToUse, canvas, scale, reference, std::move (fades), nullptr,
                                                  spillStrength, brushLight)
{
}

String Brush::withSheetVariant (const char* text) const
{
    return (hasNormalSheet() ? "" : "#define WITHOUT_NORMAL_SHEET\n") + ::fragmentShader (text);
}

String Brush::fragmentShader() const { return withSheetVariant (sxGpuUnlitDabText); }
String Brush::normalPassFragmentShader() const { return withSheetVariant (sxGpuNormalPassDabText); }

void Brush::setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap& locations)
{
    SpriteRendererMultiColorSurfaceNormalBrush::setupExtraTextures (target, begin, locations);

    if (! begin || call.finish)
        return;

    colourTarget.ensure (target.width, target.height);

    if (normalTarget.ensure (target.width, target.height))
        clearFramebuffer (flatAndBare);

    if (isShadowPassActive())
        heightTarget.ensure (target.width, target.height);
}

void Brush::drawSprites (SxImageRgbaBytes& target, const Sprites& sprites, bool doUseGreyScale,
                         const SxImageRgbaBytes* source, SxRect& dirtyRect, bool begin, bool finish, bool erase,
                         const SxPoint& offset)
{
    const ScopedGLContext context;
    SpriteRenderer::drawSprites (target, sprites, doUseGreyScale, source, dirtyRect, begin, finish, erase, offset);

    if (normalTarget && ! sprites.empty())
        drawNormalPass (sprites);

    if (heightTarget && ! sprites.empty())
        drawHeightPass (sprites);
}

void Brush::addFusion (SxGpuUniforms& uniforms) const
{
    uniforms.setFloat ("u_depthFusion", depthFusion);
    uniforms.setFloat ("u_singleDabReliefFusion", singleDabReliefFusion());
}

void Brush::drawNormalPass (const Sprites& sprites)
{
    auto uniforms = getCanvasUniforms();
    addNormalTexture (uniforms);
    addFusion (uniforms);
    uniforms.setFloat ("u_canvasNormalStrength", canvasNormalStrength);

    glBlendFunc (GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    drawPass (normalPassProgram, normalPassFragmentShader(), uniforms, sprites, normalTarget);
}

void Brush::drawHeightPass (const Sprites& sprites)
{
    SxGpuUniforms uniforms;
    addFusion (uniforms);
    uniforms.setFloat ("u_heightCrown", toUnit (heightCrown));

    glBlendFunc (GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    drawPass (heightPassProgram, ::fragmentShader (sxGpuHeightPassDabText), uniforms, sprites, heightTarget);
}

void Brush::uploadColourRegion (const SxImageRgbaBytes& target, SxRect& rect)
{
    auto whole = wholeRect (target.width, target.height);
    const auto area = clipRectToImage (rect.isUnset() ? whole : rect, jmin (target.width, colourTarget.width),
                                       jmin (target.height, colourTarget.height));

    if (area == kUnsetRect)
        return;

    const ScopedGLContext context;
    const auto part = cutOut (target, area);
    bindTexture (0, colourTarget.texture.get());
    glTexSubImage2D (GL_TEXTURE_2D, 0, (int) area.left, (int) area.top, part->width, part->height, GL_RGBA,
                     GL_UNSIGNED_BYTE, part->pixels);
}

void Brush::composePasses (SxImageRgbaBytes& target)
{
    const ScopedGLContext context;

    if (context.isCurrent() && normalTarget && colourTarget)
        compositeLighting (target, isShadowPassActive() && renderShadowAndOcclusion(), true);
}

void Brush::addGuide (SxGpuUniforms& uniforms, int unit, const FramebufferTarget& drawnInto) const
{
    uniforms.setFloats ("u_resolution", { (float) drawnInto.width, (float) drawnInto.height });
    uniforms.setFloat ("u_reliefDepthGain", reliefDepthGain());
    uniforms.setFloat ("u_reliefGuideEnabled", reliefGuideTexture() != 0 ? 1 : 0);
    uniforms.setTexture ("u_reliefGuide", unit, reliefGuideTexture());
}

bool Brush::renderShadowAndOcclusion()
{
    if (! shadowTarget.ensure (heightTarget.width, heightTarget.height))
        return false;

    const auto toLight = SxLight ({ getReliefAzimuth(), light.elevation }, light.colour).getDirection();
    const auto sideways = std::hypot (toLight.x, toLight.y), scale = jmax (shadowScale, 0.25f);
    const bool isOverhead = sideways <= 0.0001f;

    SxGpuUniforms uniforms;
    uniforms.setTexture ("u_heightTexture", 0, heightSourceTexture());
    addGuide (uniforms, 1, shadowTarget);
    uniforms.setFloats ("u_lightDir", { isOverhead ? 1 : toLight.x / sideways, isOverhead ? 0 : toLight.y / sideways });
    uniforms.setFloat ("u_lightSlope", isOverhead ? 1000 : jmax (toLight.z, 0.0f) / sideways);
    uniforms.setFloat ("u_reliefScale", (1 - toUnit (dampenSurfaceNormals) * 0.35f) * (toUnit (reliefStrength) * 10 + 4)
                                            * toUnit (light.depth) * scale);
    uniforms.setFloat ("u_stepPx", scale * 1.75f);
    uniforms.setFloat ("u_steps", 16);
    uniforms.setFloat ("u_shadowSoftness", toUnit (shadowSoftness));
    uniforms.setFloat ("u_aoRadius", scale * 3);
    uniforms.setFloat ("u_heightSoften", softenSurfaceNormals);
    return drawFullScreenPass ("PaintShadow", sxGpuPaintShadowText, uniforms);
}

void Brush::compositeLighting (SxImageRgbaBytes& target, bool withShadows, bool convertOnReadBack)
{
    if (! compositeTarget.ensure (target.width, target.height))
        return;

    auto uniforms = getLightUniforms (getReliefAzimuth(), light.elevation);
    uniforms.setTexture ("u_colorTexture", 0, colourSourceTexture());
    uniforms.setTexture ("u_normalTexture", 1, normalSourceTexture());
    uniforms.setTexture ("u_shadowAOTexture", 2, withShadows ? shadowTarget.texture.get() : 0);
    addGuide (uniforms, 3, compositeTarget);
    uniforms.setFloat ("u_softenSurfaceNormals", softenSurfaceNormals);
    uniforms.setFloat ("u_dampenSurfaceNormals", dampenSurfaceNormals);
    uniforms.setFloat ("u_specularStrength", specularStrength);
    uniforms.setFloat ("u_shininess", jmax (shininess, 1.0f));
    uniforms.setFloat ("u_castShadowStrength", withShadows ? castShadowStrengthValue() : 0);
    uniforms.setFloat ("u_baseCastShadowStrength", withShadows ? castShadowStrength : 0);
    uniforms.setFloat ("u_aoStrength", withShadows ? aoStrength : 0);

    if (drawFullScreenPass ("LitPaint", sxGpuLitPaintText, uniforms))
    {
        if (! convertOnReadBack)
            readFramebufferRect (wholeRect (target.width, target.height), target, ChannelOrder::asInRaster);
        else if (readbackTarget.ensure (target.width, target.height))
            drawTextureIntoImage (compositeTarget.texture.get(), target, readbackTarget.framebuffer.get());
    }

    glBindFramebuffer (GL_FRAMEBUFFER, 0);
}

void Brush::releaseGlResources()
{
    for (auto* target :
         { &colourTarget, &normalTarget, &heightTarget, &shadowTarget, &compositeTarget, &readbackTarget })
        target->release();

    SpriteRendererMultiColorSurfaceNormalBrush::releaseGlResources();
}
