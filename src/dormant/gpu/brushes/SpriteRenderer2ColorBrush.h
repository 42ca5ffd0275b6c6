#pragma once

#include "dormant/gpu/brushes/SpriteRendererTextured_Spill.h"

#include <optional>

/** Each dab goes from its first to its second colour by the red of a picture in the fade sheet, which a Sprite3Color
    names; other dabs keep the picture of the one before. Without a fade sheet only the first colour is painted. */
class SpriteRenderer2ColorBrush : public SpriteRendererTextured_Spill
{
public:
    SpriteRenderer2ColorBrush (const SpriteSheetList&, const SxImageAlphaByte* canvas, float canvasTextureScale,
                               const SxImageRgbaBytes* referenceImage, std::unique_ptr<SpriteSheet> fadeSheet,
                               float spill, const BrushLight&);

    void releaseGlResources() override;
    String vertexShader() const override;
    String fragmentShader() const override;
    void applySpriteUniforms (Sprite*, SpriteLocationMap&) override;

protected:
    /** Whether the shaders read the fade sheet at all. */
    virtual bool fades() const { return true; }
    bool hasFadeAtlas() const { return fadeSheet != nullptr && fadeSheet->image != nullptr; }

    void bindExtraAttributes (SxShaderProgram*) override;
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;
    void releaseExtraTextures (bool finish) override;
    bool canDraw (const Sprite&) const override;

private:
    const Sprite3Color* asFading (const Sprite&) const;

    const std::unique_ptr<SpriteSheet> fadeSheet;
    GlTexture fadeTexture;
    QuadTexCoords fade1TexCoords {}, fade2TexCoords {};
    std::optional<ScopedAttributeArray> fade1Array, fade2Array;
};

/** The same with dabs whose pictures are normal maps; they go at most halfway to the second colour. */
class SpriteRenderer2NormalBrush : public SpriteRenderer2ColorBrush
{
public:
    using SpriteRenderer2ColorBrush::SpriteRenderer2ColorBrush;

    String baseFragmentShader() const override;
    String fragmentShader() const override;
};

/** The light parts of a dab's own picture take its first colour, the dark ones its second. */
class SpriteRendererMultiColorBrush : public SpriteRenderer2ColorBrush
{
public:
    using SpriteRenderer2ColorBrush::SpriteRenderer2ColorBrush;

    String fragmentShader() const override;

protected:
    bool fades() const override { return false; }
};
