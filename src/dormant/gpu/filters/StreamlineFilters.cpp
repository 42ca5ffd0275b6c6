#include "dormant/gpu/filters/StreamlineFilters.h"

#include "dormant/gpu/tiles/Tiles.h"
#include "dormant/effects/support/Bytes.h"
#include "framework/image/PixelArea.h"

namespace
{
constexpr int directionUnit = 4;
constexpr double stepPixels = 1.1;

float walkSteps (float amplitude, float gaussPrec) { return amplitude > 0 ? std::sqrt (2 * amplitude) * gaussPrec : 0; }
}

int SxGpuStreamlineFilter::reach (float amplitude, float gaussPrec)
{
    return reachInPixels (walkSteps (amplitude, gaussPrec) * 1.15f + 1); // a step, rounded to bytes
}

SxRef<SxImageRgbaBytes> SxGpuStreamlineFilter::makeDirectionImage (float degrees) const
{
    const auto radians = degreesToRadians ((double) degrees);
    const auto cosine = (float) std::cos (radians), sine = (float) std::sin (radians);
    auto steps = makeRef<SxImageRgbaBytes> (tensors->width, tensors->height);

    forEachRow (0, steps->height - 1, steps->width,
                [&] (int y)
                {
                    for (int x = 0; x < steps->width; ++x)
                    {
                        const auto tensor = tensors->getRowPointer (y)[x];
                        const double u = cosine * tensor.red + sine * tensor.green,
                                     v = sine * tensor.blue + cosine * tensor.green;
                        const double scale = 64 * stepPixels / std::sqrt (u * u + 0.00001 + v * v);
                        steps->setPixel ({ toByte (u * scale + 128), toByte (v * scale + 128), 0, 0 }, x, y);
                    }
                });

    return steps;
}

void SxGpuStreamlineFilter::setupWalk (const char* shader, const SxImageRgbaFloat* field, float amplitude,
                                       float gaussPrec, float leastLoopBound)
{
    const float steps = walkSteps (amplitude, gaussPrec);
    tensors = field;
    guideSize = gpuSize (field->width, field->height);
    initWithFragmentShader (withLoopLength (fragmentShader (shader), floatLiteral (jmax (steps, leastLoopBound))));
    setFloatUniform (steps, "gauss_prec");
}

void SxGpuStreamlineFilter::preparePass (int pass)
{
    glActiveTexture (GL_TEXTURE0 + directionUnit);
    directionTexture = makeTexture (*makeDirectionImage ((float) pass * degreesPerPass));
    uniforms.setTexture ("tensorImageTexture", directionUnit, directionTexture.get());
}

void SxGpuAnisotropic::setup (const SxImageRgbaFloat* field, float amplitude, float, float angleStep, float gaussPrec)
{
    passTextureFilter = GL_NEAREST;
    setupWalk (sxGpuAnisotropicText, field, amplitude, gaussPrec, 1);
    degreesPerPass = angleStep;
    setPassCount (angleStep > 0 ? loopSteps (360 / angleStep) : 1);
    setIntegerUniform (passCount, "totalPasses");
}

void SxGpuAnisotropicSinglePass::setup (const SxImageRgbaFloat* field, float amplitude, float, float gaussPrec,
                                        float startAngle)
{
    setupWalk (sxGpuAnisotropicSinglePassText, field, amplitude, gaussPrec, 0);
    setFloatUniform (startAngle, "startAngle");
}
