#include "dormant/gpu/gl/GlCalls.h"
#include "dormant/gpu/gl/ProgramCache.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "support/Ratios.h"

namespace
{
constexpr int side = 2000;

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

BENCHMARK (passThrough)->Unit (benchmark::kMillisecond)->Iterations (3)->Repetitions (5);
BENCHMARK (bareCopy)->Unit (benchmark::kMillisecond)->Iterations (3)->Repetitions (5);
}

int main (int argc, char** argv)
{
    const ScopedJuceInitialiser_GUI toolkit;
    return runWithRatios (argc, argv, { { "passThrough", "bareCopy", 2 } });
}
