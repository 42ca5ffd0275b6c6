#include "dormant/gpu/gl/GlCalls.h"
#include "dormant/gpu/gl/ProgramCache.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "dormant/gpu/sprites/SpriteList.h"
#include "dormant/gpu/sprites/SpriteRenderer.h"
#include "support/Ratios.h"

namespace
{
constexpr int side = 2000;
constexpr int numDabs = 10000, dabSide = 20, dabsInRow = 100, dabStep = 10, paintedSide = 1024;

void passThrough (benchmark::State& state)
{
    SxImageRgbaBytes picture (side, side);
    picture.passThroughOnGpu();

    for (auto _ : state)
        picture.passThroughOnGpu();
}

void bareCopy (benchmark::State& state)
{
    const ScopedGLContext context;
    SxImageRgbaBytes picture (side, side);
    ProgramCache::getInstance()
        .acquireForQuads ("bare", sxGpuDefaultVertexText, fragmentShader (sxGpuPassThroughText))
        ->use();
    glActiveTexture (GL_TEXTURE0);

    for (auto _ : state)
    {
        const auto target = makeTexture();
        const auto framebuffer = makeFramebuffer (target.get(), side, side);
        const auto source = makeTexture (picture);
        glViewport (0, 0, side, side);
        drawQuad();
        glReadPixels (0, 0, side, side, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels);
    }
}

void dabs (benchmark::State& state)
{
    SpriteRenderer renderer ({});
    SxImageRgbaBytes picture (paintedSide, paintedSide);
    SpriteList list;
    SxRect dirty;

    for (int i = 0; i < numDabs; ++i)
    {
        auto& dab = *list.sprites.emplace_back (std::make_unique<Sprite>());
        dab.setPosition ((float) (i % dabsInRow * dabStep), (float) (i / dabsInRow * dabStep));
        dab.setSize (dabSide, dabSide);
    }

    for (auto _ : state)
        renderer.drawSpritesWithDefaultDab (picture, list.getSprites(), paintedSide, paintedSide, true, nullptr, dirty,
                                            true, true, false);
}

/** Dabs are drawn one by one, since hooks run between them: so are these. */
void bareQuads (benchmark::State& state)
{
    const ScopedGLContext context;
    SxImageRgbaBytes picture (paintedSide, paintedSide);
    const auto program = ProgramCache::getInstance().acquireForQuads (
        "tinted", sxGpuDefaultVertexText,
        "precision highp float; varying vec2 v_texCoord; uniform sampler2D dab; uniform float opacity;"
        "void main() { gl_FragColor = texture2D (dab, v_texCoord) * opacity; }");
    const auto opacity = program->uniformIndex ("opacity");
    program->use();
    glActiveTexture (GL_TEXTURE0);
    glEnable (GL_BLEND);
    glBlendFunc (GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);

    for (auto _ : state)
    {
        FramebufferTarget target;
        target.ensure (paintedSide, paintedSide);
        const auto dab = makeTexture (SxImageRgbaBytes (250, 250));

        for (int i = 0; i < numDabs; ++i)
        {
            const auto place = [] (int pixels) { return (float) pixels * 2 / paintedSide - 1; };
            const int x = i % dabsInRow * dabStep, y = i / dabsInRow * dabStep;
            const auto left = place (x), top = place (y), right = place (x + dabSide), bottom = place (y + dabSide);
            const float corners[] = { left, top, right, top, left, bottom, right, bottom };
            glUniform1f (opacity, (float) i / numDabs);
            drawQuad (corners);
        }

        readFramebuffer (paintedSide, paintedSide, picture.pixels);
    }

    glDisable (GL_BLEND);
}

BENCHMARK (dabs)->Unit (benchmark::kMillisecond)->Iterations (1)->Repetitions (5);
BENCHMARK (bareQuads)->Unit (benchmark::kMillisecond)->Iterations (1)->Repetitions (5);
BENCHMARK (passThrough)->Unit (benchmark::kMillisecond)->Iterations (3)->Repetitions (5);
BENCHMARK (bareCopy)->Unit (benchmark::kMillisecond)->Iterations (3)->Repetitions (5);
}

int main (int argc, char** argv)
{
    const ScopedJuceInitialiser_GUI toolkit;
    return runWithRatios (argc, argv, { { "passThrough", "bareCopy", 2 }, { "dabs", "bareQuads", 3 } });
}
