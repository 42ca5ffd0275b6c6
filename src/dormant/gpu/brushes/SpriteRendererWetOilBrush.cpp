#include "dormant/gpu/brushes/SpriteRendererWetOilBrush.h"

#include "dormant/effects/support/Bytes.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "framework/core/ExpandBounds.h"
#include "framework/image/PixelArea.h"

namespace
{
using Brush = SpriteRendererWetOilBrush;

enum Unit
{
    inputUnit,
    tensorUnit,
    gatingUnit,
    stripeUnit,
    patternUnit,
    wetCanvasUnit = 7
};

constexpr float weakestPass = 0.01f;
} // namespace

void Brush::setTensorField (SxRef<SxImageRgbaBytes> field, float newBleed)
{
    tensors = { std::move (field) };
    bleed = newBleed;
}

void Brush::setCrossBleed (float newCrossBleed, float newStreak)
{
    crossBleed = newCrossBleed;
    streak = newStreak;
}

void Brush::setPatternBoosts (float participation, float reach, float overlapRelaxation)
{
    patternParticipationBoost = toUnit (participation);
    patternReachBoost = toUnit (reach);
    patternOverlapRelaxation = jlimit (0.0f, 0.75f, overlapRelaxation);
}

void Brush::releaseGlResources()
{
    for (auto* target :
         { &wetCanvas, &patternTarget, &bleedTarget, &crossBleedTarget, &reliefNormalTarget, &reliefHeightTarget })
        target->release();

    for (auto* guide : { &tensors, &gating, &stripes })
        guide->texture.reset();

    flowed = {};
    Base::releaseGlResources();
}

// Dabs

String Brush::fragmentShader() const { return withSheetVariant (sxGpuWetOilDabText); }

void Brush::setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap& locations)
{
    Base::setupExtraTextures (target, begin, locations);

    if (usesBrushPattern && crossBleed > 0.004f && hasNormalSheet() && ! call.finish)
        patternTarget.ensure (target.width, target.height);

    wetCanvas.ensure (canvasTarget.width, canvasTarget.height);
    canvasTarget.bind();
    captureWetCanvasRegion (wholeRect (wetCanvas.width, wetCanvas.height));
    dabsSinceCapture = 0;
    drawnSinceCapture = kUnsetRect;

    SxGpuUniforms uniforms;
    uniforms.setTexture ("u_wetCanvas", wetCanvasUnit, wetCanvas.texture.get());
    uniforms.setFloat ("u_wetness", wetness);
    uniforms.applyTo (*program);
}

void Brush::afterSpriteHook (Sprite* dab, SpriteLocationMap&)
{
    if (inSubPass || (wetness <= 0.001f && ! captureWetCanvas))
        return;

    const auto box = grownBounds (dab->getPixelBounds(), 2);
    const auto [x, y] = std::pair (call.offset.x, call.offset.y);
    expandBounds (drawnSinceCapture, { box.left + x, box.top + y, box.right + x, box.bottom + y });

    if (++dabsSinceCapture < captureInterval)
        return;

    captureWetCanvasRegion (std::exchange (drawnSinceCapture, kUnsetRect));
    dabsSinceCapture = 0;
}

void Brush::captureWetCanvasRegion (SxRect rect)
{
    if (clipRectToImage (rect, wetCanvas.width, wetCanvas.height) == kUnsetRect)
        return;

    const auto x = (int) rect.left, y = (int) rect.top;
    bindTexture (wetCanvasUnit, wetCanvas.texture.get());
    glCopyTexSubImage2D (GL_TEXTURE_2D, 0, x, y, x, y, (int) rect.right - x + 1, (int) rect.bottom - y + 1);
}

void Brush::drawFurtherPasses (const Sprites& sprites, SpriteLocationMap& locations)
{
    Base::drawFurtherPasses (sprites, locations);
    drawPatternPass (sprites);
}

void Brush::drawPatternPass (const Sprites& sprites)
{
    if (! patternTarget)
        return;

    SxGpuUniforms uniforms;
    addNormalTexture (uniforms);
    uniforms.setFloat ("u_docScale", jmax (resolutionScale, 0.001f));
    glBlendFuncSeparate (call.erase ? GL_ZERO : GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, call.erase ? GL_ZERO : GL_ONE,
                         GL_ONE_MINUS_SRC_ALPHA);

    if (! drawPass (patternProgram, ::fragmentShader (sxGpuBrushPatternDabText), uniforms, sprites, patternTarget))
        patternTarget.release();
}

// The flow

GLuint Brush::colourSourceTexture() const { return flowed.colour != 0 ? flowed.colour : Base::colourSourceTexture(); }
GLuint Brush::normalSourceTexture() const { return flowed.normals != 0 ? flowed.normals : Base::normalSourceTexture(); }
GLuint Brush::heightSourceTexture() const { return flowed.heights != 0 ? flowed.heights : Base::heightSourceTexture(); }

void Brush::composePasses (SxImageRgbaBytes& target)
{
    const ScopedGLContext context;
    flowed = {};

    if (context.isCurrent() && tensors.image != nullptr && colourTarget)
    {
        if (bleed > weakestPass)
            runBleedPass();

        if (crossBleed > weakestPass)
            runCrossBleedPass();

        if (reliefAmount > weakestPass || (crossBleed > weakestPass && reliefDrag > weakestPass))
            runReliefPasses();
    }

    Base::composePasses (target);
}

SxGpuUniforms Brush::getFlowUniforms (int width, int height)
{
    SxGpuUniforms uniforms;
    uniforms.setTexture ("u_tensorTexture", tensorUnit, tensors.upload());
    uniforms.setTexture ("u_gatingTexture", gatingUnit, gating.upload());
    uniforms.setTexture ("u_stripeTexture", stripeUnit, stripes.upload());
    uniforms.setFloat ("u_hasGating", gating.texture ? 1 : 0);
    uniforms.setFloat ("u_hasStripe", stripes.texture ? 1 : 0);
    uniforms.setFloat ("texelWidth", 1.0f / (float) width);
    uniforms.setFloat ("texelHeight", 1.0f / (float) height);
    uniforms.setFloat ("u_docScale", jmax (resolutionScale, 0.5f));
    uniforms.setFloat ("u_crossBleed", toUnit (crossBleed));
    uniforms.setFloat ("u_streak", toUnit (streak));
    setPatternUniforms (uniforms);
    return uniforms;
}

void Brush::setPatternUniforms (SxGpuUniforms& uniforms) const
{
    uniforms.setTexture ("u_brushPattern", patternUnit, patternTarget.texture.get());
    uniforms.setFloat ("u_hasBrushPattern", usesBrushPattern && patternTarget && patternProgram != nullptr ? 1 : 0);
    uniforms.setFloat ("u_patternWidth", toUnit (patternWidth));
    uniforms.setFloat ("u_patternParticipationBoost", patternParticipationBoost);
    uniforms.setFloat ("u_patternReachBoost", patternReachBoost);
    uniforms.setFloat ("u_patternOverlapRelaxation", patternOverlapRelaxation);
}

/** Takes the colour as the passes before have left it. */
void Brush::runColourPass (const char* name, const char* fragmentText, FramebufferTarget& output)
{
    if (! output.ensure (colourTarget.width, colourTarget.height))
        return;

    auto uniforms = getFlowUniforms (output.width, output.height);
    uniforms.setTexture ("u_colorTexture", inputUnit, colourSourceTexture());
    uniforms.setFloat ("u_bleed", toUnit (bleed));
    uniforms.setFloat ("u_bleedInvSigma", jmax (bleedInvSigma, 0.0f));
    uniforms.setFloat ("u_debugView", 0);

    if (drawFullScreenPass (name, fragmentText, uniforms))
        flowed.colour = output.texture.get();
}

void Brush::runBleedPass() { runColourPass ("PaintBleed", sxGpuPaintBleedText, bleedTarget); }
void Brush::runCrossBleedPass() { runColourPass ("PaintCrossBleed", sxGpuPaintCrossBleedText, crossBleedTarget); }

void Brush::runReliefPasses()
{
    const auto flow = [this] (const FramebufferTarget& field, FramebufferTarget& output, bool isNormalMap)
    {
        return runReliefPass (field.texture.get(), output, field.width, field.height, reliefAmount, isNormalMap)
                   ? output.texture.get()
                   : 0;
    };

    flowed.normals = flow (normalTarget, reliefNormalTarget, true);

    if (isShadowPassActive())
        flowed.heights = flow (heightTarget, reliefHeightTarget, false);
}

bool Brush::runReliefPass (GLuint field, FramebufferTarget& output, int width, int height, float amount,
                           bool isNormalMap)
{
    if (tensors.image == nullptr || ! output.ensure (width, height))
        return false;

    auto uniforms = getFlowUniforms (width, height);
    uniforms.setTexture ("u_fieldTexture", inputUnit, field);
    uniforms.setFloat ("u_amount", toUnit (amount));
    uniforms.setFloat ("u_reliefDrag", toUnit (toUnit (crossBleed) * reliefDrag));
    uniforms.setFloat ("u_furrow", toUnit (furrow));
    uniforms.setFloat ("u_isNormalMap", isNormalMap ? 1 : 0);
    return drawFullScreenPass ("PaintReliefFlow", sxGpuPaintReliefFlowText, uniforms);
}
