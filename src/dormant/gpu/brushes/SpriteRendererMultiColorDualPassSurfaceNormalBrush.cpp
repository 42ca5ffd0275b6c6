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
    if (begin && ! call.finish && colourTarget.ensure (target.width, target.height))
    {
        takeColour (wholeRect (target.width, target.height));

        if (normalTarget.ensure (target.width, target.height))
            clearFramebuffer (flatAndBare);

        if (isShadowPassActive())
            heightTarget.ensure (target.width, target.height);
    }

    // Last, since it makes the dabs' program current.
    SpriteRendererMultiColorSurfaceNormalBrush::setupExtraTextures (target, begin, locations);
}

void Brush::drawFurtherPasses (const Sprites& sprites, SpriteLocationMap& locations)
{
    if (! normalTarget || sprites.empty())
        return;

    if (call.erase)
        return eraseRelief (sprites, locations);

    if (call.usesDefaultDab)
        return;

    drawNormalPass (sprites);

    if (heightTarget)
        drawHeightPass (sprites);
}

/** By the same share as the paint. */
void Brush::eraseRelief (const Sprites& sprites, SpriteLocationMap& locations)
{
    const ScopedValueSetter<bool> subPass (inSubPass, true);

    for (auto* relief : { &normalTarget, &heightTarget })
    {
        if (! *relief)
            continue;

        // Normals keep their direction and lose their strength; heights sink to the ground.
        drawInto (relief->framebuffer.get(), canvasTarget.width, canvasTarget.height);
        glEnable (GL_BLEND);
        glBlendFuncSeparate (GL_ZERO, relief == &normalTarget ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ZERO,
                             GL_ONE_MINUS_SRC_ALPHA);
        drawDabs (sprites, locations);
    }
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

void Brush::takeColour (const SxRect& area)
{
    drawInto (colourTarget.framebuffer.get(), canvasTarget.width, canvasTarget.height);
    glEnable (GL_SCISSOR_TEST);
    glScissor ((int) area.left, (int) area.top, (int) (area.right - area.left + 1), (int) (area.bottom - area.top + 1));
    drawTextureInRasterOrder (canvasTarget.texture.get());
    glDisable (GL_SCISSOR_TEST);
    glBindFramebuffer (GL_FRAMEBUFFER, 0);
}

void Brush::uploadColourRegion (const SxImageRgbaBytes& target, SxRect& rect)
{
    const ScopedGLContext context;
    auto whole = wholeRect (target.width, target.height);
    const auto area = clipRectToImage (rect.isUnset() ? whole : rect, target.width, target.height);

    if (area != kUnsetRect && context.isCurrent() && colourTarget)
        takeColour (area);
}

void Brush::composePasses (SxImageRgbaBytes& target)
{
    const ScopedGLContext context;

    if (! context.isCurrent() || ! normalTarget || ! colourTarget)
        return;

    compositeLighting (target, isShadowPassActive() && renderShadowAndOcclusion(), true);
    hasBeenLit = true;
}

void Brush::readBack (SxImageRgbaBytes& target, SxRect dirtyRect)
{
    if (! (hasBeenLit && call.finish && call.doUseGreyScale))
        return SpriteRendererMultiColorSurfaceNormalBrush::readBack (target, dirtyRect);

    takeColour (wholeRect (target.width, target.height));
    composePasses (target);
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

    hasBeenLit = false;
    SpriteRendererMultiColorSurfaceNormalBrush::releaseGlResources();
}
