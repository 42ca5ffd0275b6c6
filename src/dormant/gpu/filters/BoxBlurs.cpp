#include "dormant/gpu/filters/BoxBlurs.h"

#include "dormant/gpu/tiles/Tiles.h"
#include "framework/core/Numbers.h"

namespace
{
String blurShader (const String& body, bool alphaAware)
{
    return fragmentShader ((alphaAware ? "#define ALPHA_AWARE\n" : "") + body);
}

/** The two forms of a blur must not share a program. */
void keyByForm (SxGpuStage& blur, bool alphaAware)
{
    constexpr auto suffix = "AlphaAware";
    const auto key = blur.programKey.isEmpty() ? String (typeid (blur).name()) : blur.programKey;
    blur.programKey = key.upToLastOccurrenceOf (suffix, false, false) + (alphaAware ? suffix : "");
}

/** A pair of taps covers two texels on each side; the outermost may count in part. */
float tapPairsFor (float radius) { return radius > 0 ? 0.5f * jmin (radius, SxGpuBoxBlur::largestRadius) : 0; }

String sixDecimals (float value) { return fixedNumber (value, 6); }
}

void SxGpuBoxBlur::init (float newRadius, float newSpread, int passes, bool alphaAware)
{
    setRadius (newRadius);
    setSpread (newSpread);
    setPassCount (passes);
    isAlphaAware = alphaAware;
    keyByForm (*this, alphaAware);
    initBothPasses (vertexShaderText(), fragmentShaderText());
}

String SxGpuBoxBlur::vertexShaderText() const
{
    return String (sxGpuTexelOffsetVertexText).replace ("* blurSize", "* " + sixDecimals (spread));
}

String SxGpuBoxBlur::fragmentShaderText() const
{
    const float pairs = tapPairsFor (radius);
    float totalWeight = 0.5f;
    String text (sxGpuBoxSumText);
    text << "varying vec2 tapCenter, texelOffset;\nvoid main()\n{\n    addTap (tapCenter, 0.5);\n";

    for (float pair = 0; pair < pairs; ++pair)
    {
        const float weight = jmin (pairs - pair, 1.0f);
        const auto offset = "texelOffset * " + sixDecimals (2 * pair + 1.5f);
        text << "    addPair (tapCenter - " << offset << ", tapCenter + " << offset << ", " << sixDecimals (weight)
             << ");\n";
        totalWeight += 2 * weight;
    }

    return blurShader (text + "    gl_FragColor = tapMean (tapCenter, " + sixDecimals (totalWeight) + ");\n}\n",
                       isAlphaAware);
}

int SxGpuBoxBlur::reach (float radius, float spread, int passes)
{
    return reachInPixels ((2 * std::ceil (tapPairsFor (radius)) - 0.5f) * spread, passes);
}

void SxGpuFractionalBoxBlurFilter::init (bool alphaAware)
{
    keyByForm (*this, alphaAware);
    initBothPasses (sxGpuTexelOffsetVertexText, blurShader (sxGpuThreeTapText, alphaAware));
    setBlurSize (1);
}

void SxGpuBox4BlurFilter::initWithPairs (int tapPairs, bool alphaAware)
{
    keyByForm (*this, alphaAware);
    initBothPasses (sxGpuFixedBoxVertexText,
                    blurShader ("#define TAP_PAIRS " + String (tapPairs) + "\n" + sxGpuFixedBoxText, alphaAware));
    setBlurSpread (1);
}
