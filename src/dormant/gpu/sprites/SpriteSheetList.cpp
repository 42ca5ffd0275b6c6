#include "dormant/gpu/sprites/SpriteSheetList.h"

#include "dormant/gpu/gl/GlCalls.h"
#include "framework/image/ResampleMode.h"

void SpriteSheetList::createTextures (bool recreate)
{
    if (recreate || textures.size() != sheets.size())
    {
        deleteTextures();
        glActiveTexture (GL_TEXTURE0 + textureUnit);

        for (auto* sheet : sheets)
            textures.push_back (sheet->image != nullptr ? makeTexture (*sheet->image) : GlTexture());
    }

    for (size_t i = 0; i < sheets.size(); ++i)
        sheets[i]->textureId = textures[i].get();

    forgetBinding();
}

void SpriteSheetList::deleteTextures()
{
    textures.clear();
    forgetBinding();
}

void SpriteSheetList::bindTexture (int sheetIndex)
{
    if (isPositiveAndBelow (sheetIndex, textures.size()) && std::exchange (boundIndex, sheetIndex) != sheetIndex)
        ::bindTexture (textureUnit, textures[(size_t) sheetIndex].get());
}

bool SpriteSheetList::hasEntry (int sheetIndex, int entryIndex) const
{
    return isPositiveAndBelow (sheetIndex, sheets.size())
           && sheets[(size_t) sheetIndex]->getEntry (entryIndex) != nullptr;
}

void SpriteSheetList::normaliseSheetSizes()
{
    int width = 0, height = 0;

    for (auto* sheet : sheets)
    {
        if (sheet->image != nullptr)
        {
            width = jmax (width, sheet->image->width);
            height = jmax (height, sheet->image->height);
        }
    }

    for (auto* sheet : sheets)
    {
        if (sheet->image != nullptr)
        {
            sheet->rescaleEntries (width, height);
            sheet->image->resize (width, height, ResampleMode::bilinear);
        }
    }

    sizesNormalised = true;
}
