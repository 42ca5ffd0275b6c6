#pragma once

#include "dormant/gpu/GlTest.h"
#include "dormant/gpu/sprites/SpriteList.h"
#include "dormant/gpu/sprites/SpriteRenderer.h"

constexpr SxRgbaPixel redPaint { 255, 255, 0, 0 }, bluePaint { 255, 0, 0, 255 };

/** With one entry: the whole picture. */
inline std::unique_ptr<SpriteSheet> makeSheet (const Picture& picture)
{
    auto sheet = std::make_unique<SpriteSheet>();
    sheet->setImage (picture, true);
    sheet->addEntry ({ "Dab", { 0, 0, picture->width - 1.0f, picture->height - 1.0f } }, 0);
    return sheet;
}

inline std::unique_ptr<SpriteSheet> flatSheet (SxRgbaPixel texel) { return makeSheet (flatPicture (4, 4, texel)); }

/** Dabs that are red first and blue second. */
struct Dabs : SpriteList
{
    Sprite3Color& add (const SpriteSheet& sheet, juce::Rectangle<float> place, SxRgbaPixel colour = redPaint)
    {
        auto dab = std::make_unique<Sprite3Color>();
        dab->setSheetEntry (sheet, 0);
        dab->setPosition (place.getX(), place.getY());
        dab->setSize (place.getWidth(), place.getHeight());
        dab->setOptions (0, 1, 0);
        dab->colour1 = colour;
        dab->colour2 = bluePaint;
        return static_cast<Sprite3Color&> (*sprites.emplace_back (std::move (dab)));
    }

    /** In one call, over the ground. */
    Picture paint (SpriteRenderer& renderer, const Picture& ground, bool erase = false) const
    {
        auto picture = copyOf (ground);
        renderer.render (*picture, getSprites(), true, ground.get(), true, true, erase);
        return picture;
    }
};

inline SxRgbaPixel pixelAt (const Picture& picture, int x, int y) { return picture->getRowPointer (y)[x]; }

#define EXPECT_PIXEL(picture, x, y, ...)                                         \
    EXPECT_LE (difference (pixelAt (picture, x, y), SxRgbaPixel __VA_ARGS__), 2) \
        << testing::PrintToString (pixelAt (picture, x, y))
