#include "dormant/gpu/Dabs.h"
#include "dormant/gpu/sprites/BrushMaskGenerator.h"
#include "dormant/gpu/tiles/Tiles.h"
#include "framework/core/SxPropertySet.h"

namespace
{
struct SpriteDrawing : GlTest
{
    std::unique_ptr<SpriteSheet> sheet = flatSheet (grey (255));
    SpriteRenderer renderer { SpriteSheetList ({ sheet.get() }) };
    Dabs dabs;
    Picture nothing = flatPicture (32, 32, {});
};

String makePlist (const String& pairs)
{
    String text;

    for (auto& pair : StringArray::fromTokens (pairs, false))
        text << "<key>" << pair.replace ("=", "</key><string>") << "</string>";

    return "<plist><dict>" + text + "</dict></plist>";
}

/** Floats as they are, whole numbers as int32. */
template <class... Values>
void put (OutputStream& out, Values... values)
{
    ((std::is_integral_v<Values> ? out.writeInt ((int) values) : out.writeFloat ((float) values)), ...);
}

std::vector<uint8> bytesOf (const Mask& mask) { return { mask->pixels, mask->pixels + mask->width * mask->height }; }
} // namespace

TEST (SpriteSheet, readsItsEntriesAndCutsThemToTheAtlas)
{
    const auto atlas = makePicture (40, 40, [] (int x, int) { return x < 12 ? SxRgbaPixel (0, 0, 255, 0) : redPaint; });
    const auto original = copyOf (atlas);

    {
        SpriteSheet sheet;
        sheet.setOwnsImage (false);
        sheet.loadFromPlist (flatPicture (2, 2, {}), makePlist ("count=1"), 1);
        sheet.loadFromPlist (
            atlas,
            makePlist ("count=2000000000 1_name=Flat 1_x=10 1_y=20 1_width=30 1_height=40 1_strokeWidthScale=2"
                       " 2_x=40 2_y=-9 2_width=1e30 2_height=29 3_x=1e39 3_y=500 3_width=5 3_height=5"),
            0.5f);

        EXPECT_LT (sheet.entries.size(), 20);
        EXPECT_EQ (sheet.getEntry (0)->rect, SxRect (5, 10, 19, 29));
        EXPECT_EQ (sheet.getEntry (0)->averageColour, SxRgbaPixel (255 * 8 / 15, 255, 0, 0));
        EXPECT_EQ (sheet.getEntry (1)->rect, SxRect (20, 0, 39, 9));
        EXPECT_EQ (std::vector (sheet.quadIndices.begin() + 6, sheet.quadIndices.begin() + 12),
                   (std::vector { 4, 5, 6, 6, 7, 4 }));
        EXPECT_FLOAT_EQ (sheet.getDabSize (0, { 100, 60 }).x, 90);
        EXPECT_FLOAT_EQ (sheet.getDabSize (1, { 100, 60 }).y, 50);
        EXPECT_EQ (sheet.getSmallestDabSide ({ 100, 60 }), 0);
        EXPECT_EQ (sheet.createEntryImage (0)->width, 15);
        EXPECT_EQ (sheet.getEntry (-1), nullptr);
        EXPECT_NE (difference (atlas, original), 0);
    }

    EXPECT_EQ (difference (atlas, original), 0);
}

TEST (SpriteSheet, aListStretchesAllToTheLargest)
{
    const auto wide = makeSheet (flatPicture (8, 2, redPaint)), tall = makeSheet (flatPicture (4, 6, redPaint));
    SpriteSheetList ({ wide.get(), tall.get() }).normaliseSheetSizes();
    EXPECT_EQ (wide->image->height, 6);
    EXPECT_EQ (tall->getEntry (0)->rect, SxRect (0, 0, 6, 5));
}

TEST (SpriteList, readsEachVersionWritesTheNewestAndTakesOnlyWholeDabs)
{
    for (int version = 255; version <= 258; ++version)
    {
        MemoryOutputStream out;
        put (out, version);
        out.writeString ("Stroke");
        put (out, 1.0, 2.0, 3.0, 1, 1);
        out.writeString ("Sprite3Color");
        put (out, 1.0, 2.0, 3.0, 4.0, 5.0, 6.0, 7.0, 8.0, 9.0, 10, 20, 30, 40);
        version >= 256 ? put (out, 50, 60, 70, 80) : void();
        put (out, 0.5, 0.25, 11.0, 12.0, 13.0, 14.0, 15.0);
        version >= 257 ? put (out, 2) : void();
        version >= 258 ? put (out, 3) : void();
        put (out, 4, 5);

        PropertySet set;
        SpriteList list;

        for (size_t length = 0; length <= out.getDataSize(); ++length)
        {
            set.setValue ("dabs", MemoryBlock (out.getData(), length).toBase64Encoding());
            list.load (set, "dabs");
            ASSERT_EQ (list.sprites.size(), length == out.getDataSize() ? 1 : 0);
        }

        const auto& dab = dynamic_cast<Sprite3Color&> (*list.sprites[0]);
        EXPECT_EQ (std::tuple (list.name, list.valueC, dab.position.y, dab.size.x, dab.canvasStrength(), dab.options.z,
                               dab.fadeIndex2()),
                   std::tuple (String ("Stroke"), 3.0f, 4.0f, 8.0f, 0.25f, 15.0f, 5));
        EXPECT_EQ (dab.colour1, SxRgbaPixel (40, 10, 20, 30));
        EXPECT_EQ (dab.colour2.red + dab.sheetIndex + dab.entryIndex,
                   (std::array { 0, 50, 52, 55 })[(size_t) version - 255]);

        list.save (set, "again");
        EXPECT_EQ (set.getValue ("again") == set.getValue ("dabs"), version == 258);
    }
}

TEST (SpriteList, keepsTheClassOfEachDab)
{
    SpriteList list;
    list.sprites.emplace_back (std::make_unique<Sprite>())->setAnchor ({ 3, 4 });
    auto fading = std::make_unique<Sprite3Color>();
    fading->setFadeIndex1 (6);
    list.sprites.push_back (std::move (fading));

    PropertySet set;
    list.save (set, "dabs");
    list.load (set, "dabs");
    ASSERT_EQ (list.sprites.size(), 2u);
    EXPECT_EQ (list.sprites[0]->className(), "Sprite");
    EXPECT_EQ (list.sprites[0]->anchor.y, 4);
    EXPECT_EQ (dynamic_cast<Sprite3Color&> (*list.sprites[1]).fadeIndex1(), 6);
}

TEST_F (SpriteDrawing, aDabCoversItsTurnedQuad)
{
    auto& dab = dabs.add (*sheet, { 2.5f, 3.5f, 5, 10 });
    dab.scale (2);
    const auto covering = [] (juce::Rectangle<int> area)
    { return makePicture (32, 32, [=] (int x, int y) { return area.contains (x, y) ? redPaint : SxRgbaPixel(); }); };

    EXPECT_EQ (difference (dabs.paint (renderer, nothing), covering ({ 5, 7, 10, 20 })), 0);

    dab.setPivotOffset (-5, -10); // the top left corner
    dab.setPosition (25, 7);
    dab.setQuadOrigin (1, 0);
    dab.setAngle (MathConstants<float>::halfPi);
    EXPECT_EQ (difference (dabs.paint (renderer, nothing), covering ({ 5, 8, 20, 10 })), 0);

    dab.sheetIndex = 1;
    dabs.add (*sheet, { 0, 0, 9, 9 }).entryIndex = -1;
    dabs.add (*sheet, { 1e30f, NAN, 3e9f, 9 });
    EXPECT_EQ (difference (dabs.paint (renderer, nothing), nothing), 0);
}

TEST_F (SpriteDrawing, followsTheOverFormulaAndErases)
{
    dabs.add (*sheet, { 0, 0, 8, 8 }).setOpacity (0.5f);
    const auto ground = flatPicture (16, 16, { 128, 0, 0, 255 });

    // Alpha 1/2 + 1/4; red 1/2 and blue 1/4 of that.
    EXPECT_PIXEL (dabs.paint (renderer, ground), 4, 4, (191, 170, 0, 85));
    EXPECT_PIXEL (dabs.paint (renderer, ground), 12, 12, (128, 0, 0, 255));
    EXPECT_PIXEL (dabs.paint (renderer, ground, true), 4, 4, (64, 0, 0, 255));
}

TEST_F (SpriteDrawing, aSequenceGivesBackWhatEachCallHasTouched)
{
    const auto picture = flatPicture (32, 32, grey (9));
    SxRect dirty;
    dabs.add (*sheet, { 5, 5, 10, 10 }).setOpacity (0.5f);

    renderer.drawSprites (*picture, dabs.getSprites(), true, nullptr, dirty, true, false, false, {});
    EXPECT_EQ (dirty, SxRect (5, 5, 15, 15));
    EXPECT_PIXEL (picture, 6, 6, (128, 128, 0, 0));
    EXPECT_PIXEL (picture, 16, 16, (grey (9)));

    renderer.drawSprites (*picture, dabs.getSprites(), true, nullptr, dirty, false, true, false, { 5, 0 });
    EXPECT_PIXEL (picture, 12, 6, (191, 255, 0, 0));
    EXPECT_PIXEL (picture, 16, 16, ());

    // The picture's own grey, in the framebuffer's byte order.
    renderer.drawSprites (*picture, dabs.getSprites(), false, nullptr, dirty, true, true, false, {});
    EXPECT_PIXEL (picture, 6, 6, (128, 128, 128, 128));
}

TEST_F (SpriteDrawing, aSequenceOfSeveralCallsShowsNoTiles)
{
    dabs.add (*sheet, { 4, 4, 20, 20 }).setOpacity (0.5f);

    const auto paintTwice = [&] (bool doUseGreyScale, int tileLimit)
    {
        const ScopedValueSetter<int> tiles (gpuTileLimit, tileLimit);
        const auto picture = flatPicture (32, 32, { 200, 10, 90, 250 });
        renderer.render (*picture, dabs.getSprites(), doUseGreyScale, picture.get(), true, false, false);
        renderer.render (*picture, dabs.getSprites(), doUseGreyScale, nullptr, false, true, false);
        return picture;
    };

    for (bool doUseGreyScale : { true, false })
        EXPECT_LE (difference (paintTwice (doUseGreyScale, 13), paintTwice (doUseGreyScale, 32)), 1) << doUseGreyScale;
}

TEST_F (SpriteDrawing, theDefaultDabIsASoftDisc)
{
    SxRect dirty;
    dabs.add (*sheet, { 0, 0, 32, 32 }).sheetIndex = 7;
    renderer.drawSpritesWithDefaultDab (*nothing, dabs.getSprites(), 32, 32, true, nullptr, dirty, true, true, false);
    EXPECT_PIXEL (nothing, 16, 16, (redPaint));
    EXPECT_EQ (pixelAt (nothing, 2, 2).alpha, 0);
    EXPECT_TRUE (Range (20, 235).contains (pixelAt (nothing, 16, 1).alpha));
    EXPECT_EQ (renderer.spriteSheet()->entries.at (0).name, "Brush");

    // A framebuffer larger than the target must not be read past its end.
    renderer.drawSpritesWithDefaultDab (*nothing, dabs.getSprites(), 90, 20, false, nullptr, dirty, true, true, false);
}

TEST_F (SpriteDrawing, aSubclassCanMultiplyThePicturesOwnColours)
{
    struct Multiplying : SpriteRenderer
    {
        using SpriteRenderer::SpriteRenderer;
        String fragmentShader() const override { return textureColourFragmentShader(); }

        void setBlendMode (bool erase) override
        {
            createQuadBuffers (spriteSheet()->quadVertices, spriteSheet()->quadIndices);
            setMultiplyBlendMode (erase);
        }
    };

    const auto orange = flatSheet ({ 255, 255, 128, 0 });
    Multiplying multiplying (SpriteSheetList ({ orange.get() }));
    dabs.add (*orange, { 0, 0, 8, 8 });
    EXPECT_PIXEL (dabs.paint (multiplying, flatPicture (8, 8, grey (100))), 4, 4, (255, 100, 50, 0));
    EXPECT_EQ (GlObjectCounts::now().buffers, 0);
}

TEST_F (SpriteDrawing, framebuffersHoldPremultipliedPixels)
{
    const ScopedGLContext context;
    FramebufferTarget target;
    EXPECT_FALSE (target.ensure (0, 4));
    ASSERT_TRUE (target.ensure (2, 2));

    const auto read = flatPicture (2, 2, {});
    uploadImageRectToFramebuffer (
        target.framebuffer.get(),
        *makePicture (8, 8, [] (int x, int y) { return SxRgbaPixel (128, 255, (uint8) (x * 20), (uint8) (y * 20)); }),
        { 4, 2, 5, 3 });
    readTextureToImagePremultiplied (target.texture.get(), *read);
    EXPECT_PIXEL (read, 1, 0, (128, 128, 50, 20));

    SxRect rect (-3.5f, 2.2f, 10.1f, 20);
    EXPECT_EQ (clipRectToImage (rect, 8, 8), SxRect (0, 2, 7, 7));
    EXPECT_EQ (clipRectToImage (rect, 8, 2), kUnsetRect);
}

TEST_F (SpriteDrawing, aBrushMaskIsRebuiltFromItsStoredStrokes)
{
    const SxFloatPlane upright (2, 2, 0.0f);
    BrushMaskGenerator painter (&upright), reader (nullptr);

    for (auto* generator : { &painter, &reader })
        generator->setDabSheet (makeSheet (flatPicture (8, 2, grey (255))));

    const auto mask = makeMask (64, 64, [] (int, int) { return 0; }),
               again = makeMask (64, 64, [] (int, int) { return 9; });
    SxRect dirty;
    painter.addDab ({ 20.7f, 30.2f }, *mask, 40, 1, false, dirty);
    painter.addDab ({ 40, 30 }, *mask, 40, 0.5f, false, dirty);
    painter.endStroke();
    painter.addDab ({ 20, 15 }, *mask, 30, 1, true, dirty);
    painter.endStroke();

    // 22.5 to 27 long, a quarter of that wide, and turned upright.
    for (auto [x, y, value] : { std::tuple (20, 40, 255), { 25, 30, 0 }, { 40, 30, 128 }, { 20, 21, 0 } })
        EXPECT_NEAR (mask->getRowPointer (y)[x], value, 1) << x << ", " << y;

    SxPropertySet set;
    painter.save (set);
    reader.load (set);
    reader.renderMask (*again, false);
    EXPECT_EQ (bytesOf (again), bytesOf (mask));

    for (auto [mode, x, y, size] :
         { std::tuple (1, 40, 30, 60), { 2, 40, 60, 60 }, { 3, 20, 30, 30 }, { 4, 70, 30, 30 }, { 0, 20, 30, 30 } })
    {
        reader.load (set);
        EXPECT_EQ (reader.rescaleStrokes ({ 200, 100 }, { 100, 100 }, mode), 2);
        const auto point = reader.getStrokes()[0].points[0];
        EXPECT_EQ (std::tuple (point.x, point.y, point.size), std::tuple (x, y, size)) << mode;
    }

    MemoryOutputStream lying;
    put (lying, 256, 1, 2000000000, 32.0, 32.0, 30.0, 0.0, 1.0, 1.0);
    set.setValue ("Stroke_0", lying.getMemoryBlock().toBase64Encoding());
    set.setValue ("StrokeCount", 2000000000);
    reader.load (set);
    reader.renderMask (*again, true);
    EXPECT_EQ (std::pair (again->getRowPointer (32)[32], again->getRowPointer (60)[60]),
               (std::pair<uint8, uint8> (0, 255)));

    reader.clearStrokes();
    EXPECT_TRUE (reader.getStrokes().empty());
}
