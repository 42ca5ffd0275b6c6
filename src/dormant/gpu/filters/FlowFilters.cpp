#include "dormant/gpu/filters/FlowFilters.h"

#include "dormant/gpu/tiles/SxGpuTileChain.h"

int SxGpuFlowFilter::reach (float length, float docScale, int passes)
{
    constexpr float lostToTwoDecimals = 0.005f;
    return reachInPixels ((float) loopSteps (length) * (std::abs (docScale) + lostToTwoDecimals), passes);
}

void SxGpuFlowFilter::setupFlow (const SxGpuShaderTemplate& body, const SxImageRgbaBytes& tensors, float length,
                                 float docScale, int passes)
{
    const auto text = withLoopLength (fragmentShader (body, ColorFunctions::with), String (loopSteps (length)));
    initWithShadersAndPassCount (sxGpuDefaultVertexText, withDocScale (text, docScale), passes);
    setGuideImage ("tensorImageTexture", 4, tensors);
}

void SxGpuEdgeFlowEdgeAware::setup (const SxImageRgbaBytes* tensors, const SxImageAlphaByte* edges, float length,
                                    float sigma, float docScale)
{
    tensorCopy = SxImageRgbaBytes::createCopy (tensors);
    edgeCopy = SxImageAlphaByte::createCopy (edges);
    setupFlow (sxGpuEdgeFlowEdgeAwareText, *tensorCopy, length, docScale, 1);
    setFloatUniform (sigma, "SIGMA");
}

void SxGpuEdgeFlowEdgeAware::renderToTexture (const float* vertices, const float* textureCoordinates,
                                              GLuint sourceTexture)
{
    const auto edges = greysUnderTile (*edgeCopy, tilePlace, framebufferSize());
    setSideImage ("edgeMap", 5, *edges);
    SxGpuFlowFilter::renderToTexture (vertices, textureCoordinates, sourceTexture);
}
