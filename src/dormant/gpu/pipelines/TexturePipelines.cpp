#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/chain/SxGpuRepeatWindowStage.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"
#include "dormant/gpu/filters/SxGpuRoughen.h"

namespace
{
/** Runs a shader of several passes, each of which reaches that far; prepare sets its values. */
void filterInPasses (
    SxImageRgbaBytes& image, const char* vertexShader, const SxGpuShaderTemplate& body, int passes, float reach,
    int edge, const std::function<void (SxGpuStage&, SxGpuTileChain&)>& prepare = [] (auto&, auto&) {})
{
    filterInTiles (image, edge, reachInPixels (reach, passes),
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& filter = chain.add<SxGpuRepeatWindowStage>();
                       filter.initWithShadersAndPassCount (vertexShader, fragmentShader (body), passes);
                       prepare (filter, chain);
                   });
}

/** Each pixel takes the colour of a random one within the radius, which goes into the named uniform. */
void scatter (SxImageRgbaBytes& image, const SxGpuShaderTemplate& body, const String& radiusName, float radius,
              float seed, int passes, const SxImageAlphaByte* edges = nullptr, float edgeDifference = 0)
{
    filterInPasses (image, sxGpuDefaultVertexText, body, passes, radius * sizeScale (image), usualTileEdge(),
                    [&] (SxGpuStage& filter, SxGpuTileChain& chain)
                    {
                        filter.setFloatUniform (radius, radiusName);
                        filter.setFloatUniform (seed, "seed");
                        filter.setFloatUniform (edgeDifference, "edgeDifference");

                        if (edges != nullptr)
                            filter.setSideImage ("edgeMap", 3, chain.cutAsGreys (*edges));
                    });
}

void addRoughening (SxGpuTileChain& chain, float blur, int blurPasses, const SxGpuShaderTemplate& body,
                    const SxImageRgbaBytes& noise, float seed)
{
    chain.add<SxGpuGaussianBlur>().initWithSigma (blur, blurPasses, false);
    auto& filter = chain.add<SxGpuRoughen>();
    filter.setup (body, seed);
    filter.setSideImage (SxGpuRoughen::noiseSampler, SxGpuRoughen::noiseUnit, noise);
}
}

void SxImageRgbaBytes::diffuseOnGpu (float radius, int passes, float seed)
{
    scatter (*this, sxGpuDiffuseText, "diffuse", radius, seed, passes);
}

void SxImageRgbaBytes::edgeJitterOnGpu (const SxImageAlphaByte& edges, float radius, float edgeDifference, float seed,
                                        int passes)
{
    scatter (*this, sxGpuEdgeJitterText, "jitterRadius", radius, seed + 1, passes, &edges, edgeDifference);
}

void SxImageRgbaBytes::edgeDiffuseOnGpu (const SxImageAlphaByte& edges, float radius, float seed, int passes)
{
    scatter (*this, sxGpuEdgeDiffuseText, "diffuseRadius", radius, seed + 1, passes, &edges);
}

void SxImageRgbaBytes::neighbourhoodPassesOnGpu (int passes)
{
    filterInPasses (*this, sxGpuNineTapVertexText, sxGpuNeighbourhoodPassText, passes, 1, 1024);
}

void SxImageRgbaBytes::repeatedPassesOnGpu (int passes)
{
    filterInPasses (*this, sxGpuDefaultVertexText, sxGpuRepeatedPassText, passes, 1, usualTileEdge());
}

void SxImageAlphaByte::diffuseOnGpu (float radius, int passes, float seed)
{
    filterAsGreys (*this, [&] (auto& greys) { greys.diffuseOnGpu (radius, passes, seed); });
}

void SxImageAlphaByte::edgeJitterOnGpu (const SxImageAlphaByte& edges, float radius, float edgeDifference, float seed,
                                        int passes)
{
    filterAsGreys (*this, [&] (auto& greys) { greys.edgeJitterOnGpu (edges, radius, edgeDifference, seed, passes); });
}

void SxImageAlphaByte::edgeDiffuseOnGpu (const SxImageAlphaByte& edges, float radius, float seed, int passes)
{
    filterAsGreys (*this, [&] (auto& greys) { greys.edgeDiffuseOnGpu (edges, radius, seed, passes); });
}

void SxImageAlphaByte::neighbourhoodPassesOnGpu (int passes)
{
    filterAsGreys (*this, [&] (auto& greys) { greys.neighbourhoodPassesOnGpu (passes); });
}

void SxImageAlphaByte::repeatedPassesOnGpu (int passes)
{
    filterAsGreys (*this, [&] (auto& greys) { greys.repeatedPassesOnGpu (passes); });
}

void SxImageAlphaByte::noiseMapRoughenOnGpu (const SxImageAlphaByte& noise, float seed, float blur, bool hardEdge)
{
    constexpr int blurPasses = 2;
    const auto& body = hardEdge ? sxGpuNoiseMapVariantText : sxGpuNoiseMapText;
    const auto roughen = [&] (SxGpuTileChain& chain)
    { addRoughening (chain, blur, blurPasses, body, chain.cutAsGreys (noise), seed); };

    filterAsGreys (*this, [&] (auto& greys)
                   { filterInTiles (greys, usualTileEdge(), SxGpuGaussianBlur::reach (blur, blurPasses), roughen); });
}

void SxImageAlphaByte::dualNoiseMapRoughenOnGpu (const SxImageAlphaByte& noise, const SxImageAlphaByte& secondNoise,
                                                 float seed, float blur, float secondBlur)
{
    const int reach = SxGpuGaussianBlur::reach (blur, 1) + SxGpuGaussianBlur::reach (secondBlur, 1);

    const auto roughenTwice = [&] (SxGpuTileChain& chain)
    {
        auto& both = chain.keep (chain.tile.cutAsChannels ({ &noise, &secondNoise }));
        addRoughening (chain, blur, 1, sxGpuNoiseMapText, both, seed);
        addRoughening (chain, secondBlur, 1, sxGpuNoiseMapSecondText, both, seed);
    };

    filterAsGreys (*this, [&] (auto& greys) { filterInTiles (greys, usualTileEdge(), reach, roughenTwice); });
}
