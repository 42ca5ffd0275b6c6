#pragma once

#include "dormant/gpu/gl/GlHandle.h"
#include "dormant/gpu/sprites/SpriteSheet.h"

/** The sheets of a renderer, which it borrows, and their textures. A copy has no textures yet. For those the caller
    holds the context. */
class SpriteSheetList
{
public:
    static constexpr int textureUnit = 4;

    SpriteSheetList (std::vector<SpriteSheet*> sheetsToUse = {})
        : sheets (std::move (sheetsToUse))
    {
    }
    SpriteSheetList (const SpriteSheetList& other)
        : sheets (other.sheets)
        , sizesNormalised (other.sizesNormalised)
    {
    }

    /** Uploads the atlases, or only tells each sheet its texture again. */
    void createTextures (bool recreate);
    void deleteTextures();

    /** Does nothing for the sheet that it bound last. */
    void bindTexture (int sheetIndex);

    /** After somebody else has used the unit. */
    void forgetBinding() { boundIndex = -1; }

    bool hasEntry (int sheetIndex, int entryIndex) const;

    /** Stretches every atlas to the largest width and height among them. */
    void normaliseSheetSizes();

    std::vector<SpriteSheet*> sheets;
    bool sizesNormalised = false;

private:
    std::vector<GlTexture> textures;
    int boundIndex = -1;
};
