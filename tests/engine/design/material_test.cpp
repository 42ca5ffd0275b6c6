#include "engine/design/KelvaneDesign.h"
#include "engine/design/ShapeCatalogue.h"
#include "engine/design/SurfaceRelief.h"
#include "engine/design/TiledTexture.h"
#include "support/TestPack.h"

#include <gtest/gtest.h>

namespace
{
Image makeWood (int size)
{
    Image wood (Image::ARGB, size, size, true);

    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            wood.setPixelAt (x, y, Colour ((uint8) (60 + x % 100), (uint8) (50 + y % 100), 40));

    return wood;
}

KelvaneDesign makeWoodDesign()
{
    KelvaneDesign design;
    design.widthMM = 9.75; // 100 x 50 pixels of wood
    design.heightMM = 4.875;
    design.woodImage = makeWood (64);
    design.useWood = true;
    return design;
}
} // namespace

TEST (Material, HasASizeInMillimetresAndALimit)
{
    KelvaneDesign design;
    EXPECT_FALSE (design.getMaterialImage().isValid());
    EXPECT_TRUE (design.getMaterialFill ({}).isColour());

    design.surfaceStrength = 0.5f;
    EXPECT_EQ (design.getMaterialImage().getBounds(), Rectangle<int> (1980, 1400));

    design.woodImage = makeWood (1024);
    design.useWood = true;
    const auto geometry = design.getMaterialGeometry();
    EXPECT_EQ (geometry.imageWidth, 2378);
    EXPECT_EQ (geometry.imageHeight, 1682);
    EXPECT_EQ (geometry.tileWidth, 800);
    EXPECT_EQ (geometry.tileHeight, 800);
}

TEST (Material, RepeatsAndTurnsTheWood)
{
    auto design = makeWoodDesign();
    const auto upright = design.getMaterialImage();
    EXPECT_EQ (upright.getBounds(), Rectangle<int> (100, 50));
    EXPECT_EQ (upright.getPixelAt (70, 20), design.woodImage.getPixelAt (6, 20));
    EXPECT_EQ (design.getMaterialImage().getPixelData(), upright.getPixelData());

    design.grainHorizontal = true; // a quarter turn clockwise
    EXPECT_EQ (design.getMaterialImage().getPixelAt (70, 20), design.woodImage.getPixelAt (20, 63 - 6));
}

TEST (Material, SheetsOfOneWoodShareWhatIsMadeFromIt)
{
    auto first = makeWoodDesign();
    first.grainHorizontal = true;
    first.widthMM = first.heightMM = 390; // half the wood's resolution
    auto second = first, larger = first;
    larger.widthMM = larger.heightMM = 780; // a quarter

    EXPECT_EQ (first.getRotatedWood (first.woodImage), second.getRotatedWood (second.woodImage));

    for (auto [design, period] : { std::pair (&first, 32), std::pair (&larger, 16), std::pair (&second, 32) })
    {
        const auto material = design->getMaterialImage();
        EXPECT_EQ (material.getPixelAt (3 + period, 5), material.getPixelAt (3, 5));
        EXPECT_NE (material.getPixelAt (3 + period / 2, 5), material.getPixelAt (3, 5));
    }
}

TEST (Material, TintsWoodInItsOwnBrightness)
{
    auto design = makeWoodDesign();
    design.woodImage = Image (Image::ARGB, 64, 64, true);
    design.woodImage.clear ({ 64, 64 }, Colour (200, 100, 0)); // sum 300
    design.woodImage.clear ({ 32, 64 }, Colour (60, 30, 10));  // sum 100, so the mean is 200
    design.colour = Colour (100, 60, 240);
    design.tintStrength = 1;
    EXPECT_EQ (design.getMaterialImage().getPixelAt (0, 0), Colour (50, 30, 120));
    EXPECT_EQ (design.getMaterialImage().getPixelAt (40, 0), Colour (150, 90, 255));

    design.tintStrength = 0.5f;
    EXPECT_EQ (design.getMaterialImage().getPixelAt (0, 0), Colour (55, 30, 65));
}

TEST (Material, IsMirroredWithTheSheet)
{
    auto design = makeWoodDesign();
    design.paperFlipX = true;
    Image page (Image::ARGB, 100, 50, true);

    {
        Graphics g (page);
        Path sheet;
        sheet.addRectangle (0, 0, 9.75f, 4.875f);
        design.drawMaterial (g, sheet, AffineTransform::scale (100 / 9.75f));
    }

    const auto drawn = page.getPixelAt (79, 20), expected = design.getMaterialImage().getPixelAt (20, 20);
    EXPECT_NEAR (drawn.getRed(), expected.getRed(), 2);
    EXPECT_NEAR (drawn.getGreen(), expected.getGreen(), 2);
}

TEST (SurfaceRelief, HasTheSameGrainAtEverySize)
{
    const auto make = [] (int seed, int width, int height)
    {
        std::vector<uint8> pixels ((size_t) (width * height));
        synthesiseSurfaceRelief (seed, 60, 30, width, height, pixels.data(), width);
        return pixels;
    };

    const auto fine = make (7, 400, 200), coarse = make (7, 200, 100), other = make (8, 200, 100);
    double sum = 0, squares = 0, together = 0, apart = 0;

    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 200; ++x)
        {
            const auto fineMean = (fine[(size_t) (800 * y + 2 * x)] + fine[(size_t) (800 * y + 2 * x + 1)]
                                   + fine[(size_t) (800 * y + 400 + 2 * x)] + fine[(size_t) (800 * y + 401 + 2 * x)])
                                      / 4.0
                                  - 128;
            const auto value = coarse[(size_t) (200 * y + x)] - 128.0;
            sum += value;
            squares += value * value;
            together += value * fineMean;
            apart += other[(size_t) (200 * y + x)] * fineMean;
        }

    EXPECT_NEAR (sum / 20000, 0, 1);
    EXPECT_NEAR (std::sqrt (squares / 20000), 36.7, 1.5);
    EXPECT_GT (together / squares, 0.6);
    EXPECT_LT (std::abs (apart / squares), 0.1);
    EXPECT_EQ (make (7, 200, 100), coarse);

    uint8 flat[4] = {};
    synthesiseSurfaceRelief (1, 60, 60, 2, 2, flat, 2); // pixels larger than any grain
    EXPECT_EQ (flat[0], 128);
}

TEST (TiledTexture, WrapsAroundAtTheEdges)
{
    Image source (Image::ARGB, 4, 1, true);

    for (int x = 0; x < 4; ++x)
        source.setPixelAt (x, 0, Colour ((uint8) (x * 80), 0, 0));

    const auto same = resampleTiled (source, 4, 1, 4, 1), wide = resampleTiled (source, 8, 1, 8, 1),
               narrow = resampleTiled (source, 2, 1, 1, 1);
    EXPECT_EQ (same.getPixelAt (3, 0), source.getPixelAt (3, 0));
    EXPECT_EQ (wide.getPixelAt (0, 0).getRed(), 60); // three quarters of 0, one of 240
    EXPECT_EQ (wide.getPixelAt (7, 0).getRed(), 180);
    EXPECT_EQ (narrow.getPixelAt (0, 0).getRed(), 40);
}

TEST (ContentPack, GivesWoodsAndShapes)
{
    const String star = "<svg width='20' height='10'><path d='M0 0H20V10H0z'/>"
                        "<circle cx='5' cy='5' r='2' fill='#808080'/></svg>";
    const TestPack pack ({ { "WoodTextures", { { "woods\\oak.png", toPng (makeWood (16)) } } },
                           { "Essentials", { { "bar.svg", { star.toRawUTF8(), star.getNumBytesAsUTF8() } } } },
                           { "EffectPresets/Paper", { { "a.pre", MemoryBlock (3) } } } });

    EXPECT_EQ (getBinaryPackEntryNames ("WoodTextures", false), StringArray ("oak"));
    EXPECT_EQ (getBinaryPackGroupSize ("Essentials"), 1);

    KelvaneDesign design;
    EXPECT_FALSE (design.setWood ("ash"));
    EXPECT_TRUE (design.setWood ("oak"));
    EXPECT_EQ (design.woodImage.getWidth(), 16);

    PropertySet set;
    design.saveToPropertySet (set);
    design.loadFromPropertySet (set);
    EXPECT_EQ (design.wood, "oak");
    EXPECT_TRUE (design.useWood);

    String error;
    auto item = makeDesignItem (KelvaneDesignItem::clipArt, 297, 210);
    EXPECT_FALSE (item.loadShapeAsset ("Essentials/none", 297, 210, error));
    EXPECT_EQ (error, "This shape could not be loaded.");
    ASSERT_TRUE (item.loadShapeAsset ("bar", 297, 210, error)) << error;
    const auto box = item.getOutlineOnSheet (297, 210).getBounds();
    EXPECT_NEAR (box.getWidth(), 63, 0.01); // as long as the item was
    EXPECT_NEAR (box.getHeight(), 31.5, 0.01);
    EXPECT_NEAR (item.getEngraveOnSheet (297, 210).getBounds().getWidth(), 12.6, 0.1);
}

TEST (ShapeCatalogue, NamesCategoriesForPeople)
{
    const auto categories = listShapeCategories ({ "WildAnimals", "SVGIcons", "thumbnail_Animals", "Shapes", "shapes",
                                                   "Hand-Drawn_Frames", "Essentials", "SVGIcons", "A_PREVIEW" });
    StringArray names;

    for (auto& category : categories)
        names.add (category.displayName);

    EXPECT_EQ (names, StringArray ("Essentials", "Hand Drawn Frames", "shapes", "SVG Icons", "Wild Animals"));
}
