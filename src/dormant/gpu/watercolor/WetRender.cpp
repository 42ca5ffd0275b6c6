#include "dormant/gpu/watercolor/Watercolor.h"

#include "dormant/gpu/gl/ProgramCache.h"
#include "dormant/gpu/pipelines/Pipelines.h"
#include "dormant/gpu/watercolor/PaintAccumulator.h"
#include "dormant/effects/support/Bytes.h"

namespace
{
constexpr int diffusionSteps = 7;
constexpr float diffusionShare = 0.06f; // of a pixel's paint, that one pass moves

struct Wetness
{
    float amount, sigma, contrast, scale;
    int passesPerColour;

    float strideFor (float darkness) const { return (0.5f * amount + 0.35f) * (2 - darkness) * scale; }

    /** Four standard deviations of the paint's random walk; next to nothing gets further. */
    int reachFor (size_t colours) const
    {
        return reachInPixels (4 * 0.6f * diffusionSteps * strideFor (0)
                              * std::sqrt (diffusionShare * (float) passesPerColour * (float) colours));
    }
};

/** Paints one tile, colour by colour. */
class WetPainter
{
public:
    WetPainter (const SxGpuTile& tile, const SxImageRgbaBytes& regionTile, const SxImageRgbaBytes& tensors)
        : paper (tile, { 1, 1, 1, 1 })
        , regions (makeTexture (regionTile))
    {
        const auto guide = tile.inGuide (tensors.width, tensors.height);
        flow = makeTexture (*guide.cut (tensors));
        diffusion.setFloats ("guideSize", { (float) guide.width, (float) guide.height });
        diffusion.setFloats ("guideOrigin", { guide.place.origin.x, guide.place.origin.y });
        diffusion.setFloats ("guideRatio", { (float) tensors.width / tile.place.wholeSize.x,
                                             (float) tensors.height / tile.place.wholeSize.y });
        diffusion.setTexture ("tensorImageTexture", 3, flow.get());
        diffusion.setTexture ("regionTexture", 4, regions.get());
        diffusion.setFloat ("diffusionShare", diffusionShare);
    }

    void paint (SxRgbaPixel colour, float colorID, const Wetness& wetness)
    {
        const float darkness = perceivedDarkness (colour);
        wash (*fillProgram, "fillColor", colour, 1, colorID, darkness);
        wash (*outlineProgram, "outlineColor", colour, 0.7f, colorID,
              smoothStep (darkness) * wetness.contrast * 0.8f + 0.2f * darkness);

        diffusion.setFloat ("SIGMA", ((0.25f * wetness.amount + 0.75f * wetness.sigma) * 12 + 6) / 255);
        diffusion.setFloat ("DOC_SCALE", wetness.strideFor (darkness));

        for (int pass = 0; pass < wetness.passesPerColour; ++pass)
        {
            diffusion.setInteger ("filterPass", pass);
            diffusion.setTexture ("u_source", 0, paper.getTexture());
            paper.draw (*diffusionProgram, diffusion);
        }
    }

    bool pasteInto (SxImageRgbaBytes& image) const { return paper.pasteInto (image); }

private:
    static std::shared_ptr<SxShaderProgram> programFor (const String& key, const SxGpuShaderTemplate& body)
    {
        const auto text = withLoopLength (fragmentShader (body, ColorFunctions::with), String (diffusionSteps));
        return ProgramCache::getInstance().acquireForQuads (key, sxGpuDefaultVertexText, text);
    }

    void wash (const SxShaderProgram& program, const String& colourName, SxRgbaPixel colour, float opacity,
               float colorID, float perceived)
    {
        SxGpuUniforms uniforms;
        uniforms.setFloats (colourName, { colour.red / 255.0f, colour.green / 255.0f, colour.blue / 255.0f, opacity });
        uniforms.setFloat ("colorID", colorID);
        uniforms.setFloat ("perceivedColor", perceived);
        uniforms.setTexture ("u_source", 0, regions.get());
        uniforms.setTexture ("accumulateWetTexture", 4, paper.getTexture());
        paper.draw (program, uniforms);
    }

    const std::shared_ptr<SxShaderProgram> fillProgram = programFor ("WatercolorWetFill", sxGpuWatercolorWetFillText),
                                           outlineProgram =
                                               programFor ("WatercolorWetOutline", sxGpuWatercolorWetOutlineText),
                                           diffusionProgram =
                                               programFor ("WatercolorWetDiffusion", sxGpuWatercolorWetDiffusionText);
    PaintAccumulator paper;
    GlTexture regions, flow;
    SxGpuUniforms diffusion;
};
}

void SxImageRgbaBytes::watercolorWetRenderOnGpu (const SxImageRgbaBytes& tensors, const SxImageAlphaByte& brightness,
                                                 const SxImageAlphaByte& colourIds,
                                                 const SxImageAlphaByte& secondBrightness,
                                                 const std::vector<SxRgbaPixel>& palette, float spread, float sigma,
                                                 float contrast, int spreadMode, float scaleFactor)
{
    const ScopedGLContext context;

    if (! context.isCurrent())
        return;

    const float amount = spread / 2 + (spreadMode == 1 ? 0.5f : 0.0f);
    const float passes = palette.empty() ? 0 : 255 / (float) palette.size() * 0.7f * (0.75f * amount + 0.25f);
    const Wetness wetness { amount, sigma, contrast, sizeScale (*this) * scaleFactor, toInt (std::ceil (passes)) };

    for (auto& tile : watercolorTiles (width, height, wetness.reachFor (palette.size())))
    {
        WetPainter painter (tile, *tile.cutAsChannels ({ &brightness, &colourIds, &secondBrightness }), tensors);

        for (size_t i = 0; i < palette.size(); ++i)
            painter.paint (palette[i], (float) (i + 1) / 255, wetness);

        if (! painter.pasteInto (*this))
            return;
    }
}
