#pragma once

#include "dormant/gpu/brushes/SpriteRendererTextured_Spill.h"
#include "dormant/gpu/gl/ShaderStore.h"

/** Paints the reference picture's own colours, with the relief of dabs whose pictures are normal maps. */
class SpriteRendererDepthOnlyNormalBrush : public SpriteRendererTextured_Spill
{
public:
    SpriteRendererDepthOnlyNormalBrush (const SxImageRgbaBytes* reference, const SpriteSheetList& sheetsToUse,
                                        const BrushLight& brushLight)
        : SpriteRendererTextured_Spill (sheetsToUse, nullptr, 0, reference, 0, brushLight)
    {
    }

    String baseFragmentShader() const override { return ::fragmentShader (sxGpuDepthOnlyDabText); }

protected:
    bool stretchesReference() const override { return false; }
};

/** The relief alone, on middle grey. */
class SpriteRendererDepthOnlyGrayNormalBrush : public SpriteRendererDepthOnlyNormalBrush
{
public:
    SpriteRendererDepthOnlyGrayNormalBrush (const SpriteSheetList& sheetsToUse, const BrushLight& brushLight)
        : SpriteRendererDepthOnlyNormalBrush (nullptr, sheetsToUse, brushLight)
    {
    }
};
