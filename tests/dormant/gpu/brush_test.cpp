#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/gpu/Dabs.h"
#include "dormant/gpu/brushes/SpriteRendererCharcoal.h"
#include "dormant/gpu/brushes/SpriteRendererColorBrush.h"
#include "dormant/gpu/brushes/SpriteRendererDepthOnlyNormalBrush.h"
#include "dormant/gpu/brushes/SpriteRendererWetOilBrush.h"
#include "dormant/gpu/tiles/Tiles.h"

#include <thread>

namespace
{
using Renderer = std::unique_ptr<SpriteRenderer>;
using DualPass = SpriteRendererMultiColorDualPassSurfaceNormalBrush;

constexpr SxRgbaPixel flatNormal { 255, 128, 128, 255 }, leaningRight { 255, 255, 128, 128 },
    leaningToReliefLight { 255, 218, 128, 218 };

// From the right, 45 degrees high, as the brushes that light each dab and those that light all count it.
constexpr BrushLight dabLight { 0.7853982f, -0.5f, 1 }, reliefLight { 0.25f, 0.5f, 1 };

/** What the brushes are made with; each gets as much of it as it takes. */
struct Kit
{
    std::unique_ptr<SpriteSheet> sheet = flatSheet (grey (255));
    Mask canvas;
    Picture reference, fade, normals;
    float spill = 0;
    BrushLight light = dabLight;

    SpriteSheetList list() const { return SpriteSheetList ({ sheet.get() }); }
    static auto sheetOf (const Picture& picture) { return picture != nullptr ? makeSheet (copyOf (picture)) : nullptr; }

    template <class Brush>
    Renderer fading() const
    {
        return std::make_unique<Brush> (list(), canvas.get(), 1, reference.get(), sheetOf (fade), spill, light);
    }

    template <class Brush>
    auto relief() const
    {
        return std::make_unique<Brush> (list(), canvas.get(), 1, reference.get(), nullptr, sheetOf (normals), spill,
                                        light);
    }

    Renderer make (const String& name) const
    {
        if (name == "textured")
            return std::make_unique<SpriteRendererTextured> (list(), canvas.get(), 1);
        if (name == "spill")
            return std::make_unique<SpriteRendererTextured_Spill> (list(), canvas.get(), 1, reference.get(), spill,
                                                                   light);
        if (name == "charcoal")
            return std::make_unique<SpriteRendererCharcoal> (list(), canvas.get(), 1, SxPoint (3, 0), reference.get(),
                                                             spill);
        if (name == "colour")
            return std::make_unique<SpriteRendererColorBrush> (list(), 0.25f, canvas.get());
        if (name == "depth")
            return std::make_unique<SpriteRendererDepthOnlyNormalBrush> (reference.get(), list(), light);
        if (name == "greyDepth")
            return std::make_unique<SpriteRendererDepthOnlyGrayNormalBrush> (list(), light);
        if (name == "twoColour")
            return fading<SpriteRenderer2ColorBrush>();
        if (name == "twoNormal")
            return fading<SpriteRenderer2NormalBrush>();
        if (name == "multiColour")
            return fading<SpriteRendererMultiColorBrush>();
        if (name == "surface")
            return relief<SpriteRendererMultiColorSurfaceNormalBrush>();
        if (name == "dualPass")
            return normals != nullptr ? Renderer (relief<DualPass>()) : fading<DualPass>();

        auto oil = relief<SpriteRendererWetOilBrush>();
        oil->wetness = 1;
        return oil;
    }
};

const StringArray allBrushes { "textured",  "spill",     "charcoal",    "colour",  "depth",    "greyDepth",
                               "twoColour", "twoNormal", "multiColour", "surface", "dualPass", "wetOil" };

struct Brushes : GlTest, Kit
{
    /** The middle of one dab over nothing. */
    Picture dabOf (const String& brush, float canvasStrength = 0, SxRgbaPixel colour = redPaint) const
    {
        Dabs one;
        one.add (*sheet, { 0, 0, 8, 8 }, colour).setCanvasStrength (canvasStrength);
        return one.paint (*make (brush), flatPicture (8, 8, {}));
    }

    Picture lit (DualPass& brush, int side = 48) const
    {
        const auto picture = flatPicture (side, side, {});
        auto all = kUnsetRect;
        brush.render (*picture, dabs.getSprites(), true, nullptr, true, false, false);
        brush.uploadColourRegion (*picture, all);
        brush.composePasses (*picture);
        return picture;
    }

    /** Red on the left half, blue on the right. */
    void addHalves()
    {
        dabs.add (*sheet, { 0, 0, 24, 48 });
        dabs.add (*sheet, { 24, 0, 24, 48 }, bluePaint);
    }

    Dabs dabs;
};

Mask flatMask (int value)
{
    return makeMask (4, 4, [=] (int, int) { return value; });
}

const auto flowRight = [] { return flatPicture (4, 4, { 0, 255, 0, 0 }); };
const auto flowDown = [] { return flatPicture (4, 4, { 0, 0, 255, 0 }); };
} // namespace

TEST_F (Brushes, theCanvasTakesItsShare)
{
    // A grain of 0.2; at full strength its contrast is raised by an eighth, a quarter or a sixteenth.
    canvas = flatMask (204);

    for (auto [brush, strength, alpha] : { std::tuple ("textured", 0.0f, 1.0),
                                           { "textured", 0.175f, 0.5 + 0.5 * 0.1934 * 1.9125 },
                                           { "textured", 1, 0.1625 * 1.5 },
                                           { "spill", 1, 0.1625 * 1.5 },
                                           { "twoColour", 1, 0.1625 * 1.5 },
                                           { "colour", 1, 0.1625 * 1.5 },
                                           { "twoNormal", 1, 0.1625 * 1.5 },
                                           { "multiColour", 1, 0.125 * 1.5 },
                                           { "dualPass", 1, 0.18125 * 1.5 },
                                           { "charcoal", 1, 0.2 / 0.35 },
                                           { "charcoal", 0, 0.02 / 0.35 } })
        EXPECT_NEAR (pixelAt (dabOf (brush, strength), 4, 4).alpha, alpha * 255, 1.5) << brush << " " << strength;

    normals = flatPicture (4, 4, flatNormal);
    EXPECT_NEAR (pixelAt (dabOf ("dualPass", 1), 4, 4).alpha, 0.18125 * 1.5 * 255, 1.5);
    EXPECT_NEAR (pixelAt (dabOf ("surface", 1), 4, 4).alpha, 0.125 * 1.5 * 255, 1.5);

    canvas = nullptr;

    for (auto& brush : allBrushes)
        EXPECT_EQ (pixelAt (dabOf (brush, 1), 4, 4).alpha, 255) << brush;
}

TEST_F (Brushes, paintFadesOverAReferenceOfAnotherBrightness)
{
    canvas = flatMask (0);
    spill = 0.5f;

    for (int width : { 3, getMaxTextureSize() + 1 })
    {
        reference = flatPicture (width, 3, grey (51));

        for (auto brush :
             { "spill", "charcoal", "twoColour", "twoNormal", "multiColour", "surface", "dualPass", "wetOil" })
            for (auto [level, alpha] : { std::pair (51, 1.0), { 153, 1 - 0.4 * 1.65 * 0.5 } })
                EXPECT_NEAR (pixelAt (dabOf (brush, 1, grey (level)), 4, 4).alpha, alpha * 255, 1.5) << brush << width;
    }

    reference = flatPicture (3, 3, grey (0));
    EXPECT_NEAR (pixelAt (dabOf ("spill", 1, bluePaint), 4, 4).alpha, (1 - std::sqrt (0.068) * 1.65 * 0.5) * 255, 1.5);
}

TEST_F (Brushes, mixTheirColours)
{
    light.depth = 0;
    fade = flatPicture (4, 4, grey (255));
    sheet = flatSheet (redPaint);

    EXPECT_PIXEL (dabOf ("twoColour"), 4, 4, (bluePaint));
    EXPECT_PIXEL (dabOf ("twoNormal"), 4, 4, (255, 128, 0, 128));
    EXPECT_PIXEL (dabOf ("multiColour"), 4, 4, (255, 76, 0, 179));
    EXPECT_PIXEL (dabOf ("dualPass"), 4, 4, (redPaint)); // by the picture's red alone
    EXPECT_PIXEL (dabOf ("colour", 0, bluePaint), 4, 4, (255, 191, 0, 64));

    dabs.add (*sheet, { 0, 0, 8, 8 }).setFadeIndex2 (1);
    EXPECT_PIXEL (dabs.paint (*make ("twoColour"), flatPicture (8, 8, {})), 4, 4, ());
}

TEST_F (Brushes, theColourBrushNeedsNoMoreAttributesThanEveryContextHas)
{
    struct Watched : SpriteRendererColorBrush
    {
        using SpriteRendererColorBrush::SpriteRendererColorBrush;

        void bindExtraAttributes (SxShaderProgram* made) override
        {
            SpriteRendererColorBrush::bindExtraAttributes (made);
            made->addAttribute ("oneMore");
            attributeCount = made->attributeIndex ("oneMore");
        }

        int attributeCount = 0;
    };

    Watched brush (list(), 0.25f);
    dabs.add (*sheet, { 0, 0, 8, 8 });
    dabs.paint (brush, flatPicture (8, 8, {}));
    EXPECT_LE (brush.attributeCount, 8);
}

TEST_F (Brushes, lightEachDabByItsNormals)
{
    // Leaning 45 degrees towards the light: 1 - 0.707 more of it. Leaning away: 0.707 less.
    reference = flatPicture (8, 8, grey (100));
    normals = flatPicture (4, 4, leaningRight);
    EXPECT_PIXEL (dabOf ("surface", 0, grey (100)), 4, 4, (grey (100 + 75)));

    sheet = flatSheet (leaningRight);
    EXPECT_PIXEL (dabOf ("depth"), 4, 4, (grey (100 + 102)));

    light.azimuth += 0.5f;
    light.colour.alpha = 102;
    EXPECT_PIXEL (dabOf ("greyDepth"), 4, 4, (grey (128 - 72)));

    // The spill brush takes its relief from the coverage: this one falls off to the right, away from the light.
    canvas = flatMask (0);
    sheet =
        makeSheet (makePicture (8, 8, [] (int x, int) { return SxRgbaPixel ((uint8) (255 - x * 10), 255, 255, 255); }));
    EXPECT_LT (pixelAt (dabOf ("spill", 0, grey (100)), 4, 4).red, 85);
}

TEST_F (Brushes, theDualPassLightsTheFinishedPaint)
{
    light = reliefLight;
    dabs.add (*sheet, { 8, 8, 32, 32 }, grey (100));

    normals = flatPicture (4, 4, flatNormal);
    EXPECT_PIXEL (lit (*relief<DualPass>()), 24, 24, (grey (100)));

    normals = flatPicture (4, 4, leaningToReliefLight);
    const auto brush = relief<DualPass>();
    EXPECT_PIXEL (lit (*brush), 24, 24, (grey (175)));
    EXPECT_PIXEL (lit (*brush), 2, 2, ());

    brush->dampenSurfaceNormals = 1;
    EXPECT_PIXEL (lit (*brush), 24, 24, (grey (100)));

    // Halfway between the light and the eye a surface mirrors it.
    normals = flatPicture (4, 4, { 255, 176, 128, 245 });
    const auto glossy = relief<DualPass>();
    glossy->lightAdjuster = 0;
    glossy->specularStrength = 1;
    EXPECT_PIXEL (lit (*glossy), 24, 24, (grey (100 + 92)));

    // Without normals the dab's own picture serves, at half its coverage: 0.25 of what a lean of 22 degrees gains.
    normals = nullptr;
    sheet = flatSheet (leaningToReliefLight);
    dabs.sprites.clear();
    dabs.add (*sheet, { 8, 8, 32, 32 }, grey (100)).colour2 = grey (100);
    EXPECT_PIXEL (lit (dynamic_cast<DualPass&> (*make ("dualPass"))), 24, 24, (grey (100 + 14)));
}

TEST_F (Brushes, litPaintLeavesTheRestOfThePictureAsItWas)
{
    light = reliefLight;
    normals = flatPicture (4, 4, leaningToReliefLight);
    dabs.add (*sheet, { 8, 8, 8, 8 }, grey (100));

    const SxRgbaPixel halfClear { 128, 100, 60, 30 };
    const auto ground = flatPicture (48, 32, halfClear);

    for (auto* name : { "dualPass", "wetOil" })
    {
        for (bool uploadsAll : { false, true })
        {
            const auto brush = make (name);
            auto& lit = dynamic_cast<DualPass&> (*brush);
            const auto picture = copyOf (ground);
            SxRect painted, all = kUnsetRect;

            lit.drawSprites (*picture, dabs.getSprites(), true, ground.get(), painted, true, false, false, {});
            lit.uploadColourRegion (*picture, uploadsAll ? all : painted);
            lit.composePasses (*picture);
            EXPECT_NEAR (pixelAt (picture, 12, 12).red, 175, 2) << name;
            EXPECT_PIXEL (picture, 2, 2, (halfClear)) << name << uploadsAll;
            EXPECT_PIXEL (picture, 40, 30, (halfClear)) << name << uploadsAll;

            const auto beforeTheEnd = copyOf (picture);
            lit.drawSprites (*picture, {}, true, nullptr, painted, false, true, false, {});
            EXPECT_EQ (difference (picture, beforeTheEnd), 0) << name;
        }
    }
}

TEST_F (Brushes, anEraserTakesTheReliefToo)
{
    light = reliefLight;
    normals = flatPicture (4, 4, leaningToReliefLight);
    dabs.add (*sheet, { 0, 0, 48, 48 }, grey (100));

    const auto ground = flatPicture (48, 48, grey (100));
    const auto brush = relief<DualPass>();
    const auto paint = [&] (const Picture& picture, float opacity, bool begin, bool erase)
    {
        SxRect painted;
        dabs.getSprites()[0]->setOpacity (opacity);
        brush->drawSprites (*picture, dabs.getSprites(), true, ground.get(), painted, begin, false, erase, {});
    };
    const auto lightPaint = [&] (const Picture& picture)
    {
        auto all = kUnsetRect;
        brush->uploadColourRegion (*picture, all);
        brush->composePasses (*picture);
        return pixelAt (picture, 24, 24);
    };

    auto picture = copyOf (ground);
    paint (picture, 0.5f, true, true);
    EXPECT_LE (difference (lightPaint (picture), { 128, 100, 100, 100 }), 2);

    // The soft disc has no relief of its own.
    picture = copyOf (ground);
    paint (picture, 1, true, false);
    paint (picture, 1, false, true);
    SxRect painted;
    brush->drawSpritesWithDefaultDab (*picture, dabs.getSprites(), 48, 48, true, nullptr, painted, false, false, false);
    EXPECT_LE (difference (lightPaint (picture), grey (100)), 2);
}

TEST_F (Brushes, aRaisedDabCastsItsShadowAwayFromTheLight)
{
    light = { 0.25f, 0.2f, 1 };
    normals = flatPicture (4, 4, flatNormal);
    dabs.add (*sheet, { 0, 0, 48, 48 }, grey (200)).setOptions (0, 0, 0);
    dabs.add (*sheet, { 20, 0, 8, 48 }, grey (200));

    const auto brush = relief<DualPass>();
    brush->castShadowStrength = 1;
    const auto shadowed = lit (*brush);
    EXPECT_LT (pixelAt (shadowed, 18, 24).red, 170);

    for (int x : { 2, 24, 29 })
        EXPECT_PIXEL (shadowed, x, 24, (grey (200)));

    brush->castShadowStrength = 0;
    brush->aoStrength = 1;
    EXPECT_LT (pixelAt (lit (*brush), 28, 24).red, 180);
}

TEST_F (Brushes, wetOilPicksUpThePaintUnderIt)
{
    dabs.add (*sheet, { 0, 0, 8, 8 }, bluePaint);
    dabs.add (*sheet, { 4, 0, 8, 8 });
    const auto nothing = flatPicture (16, 8, {});
    const auto oil = relief<SpriteRendererWetOilBrush>();
    oil->wetness = 1;

    EXPECT_PIXEL (dabs.paint (*oil, nothing), 6, 4, (255, 38, 0, 217));
    EXPECT_PIXEL (dabs.paint (*oil, nothing), 10, 4, (redPaint));

    oil->captureInterval = 3;
    EXPECT_PIXEL (dabs.paint (*oil, nothing), 6, 4, (redPaint));

    // Less of thin paint: 0.45 of one that covers 0.3.
    oil->captureInterval = 1;
    dabs.getSprites()[0]->setOpacity (0.3f);
    EXPECT_PIXEL (dabs.paint (*oil, nothing), 6, 4, (255, 140, 0, 115));
}

TEST_F (Brushes, wetOilBleedsAlongTheFlow)
{
    light.depth = 0;
    addHalves();
    const auto oil = relief<SpriteRendererWetOilBrush>();

    // Steps of 0.75 pixels: 12 of the 25 samples lie on the other side, the first of them by three quarters.
    oil->setTensorField (flowRight(), 1);
    EXPECT_PIXEL (lit (*oil), 23, 24, (255, 135, 0, 120));

    oil->setTensorField (flowDown(), 1);
    EXPECT_PIXEL (lit (*oil), 23, 24, (redPaint));
}

TEST_F (Brushes, wetOilIsPulledAcrossTheFlowUnlessAnEdgeHoldsIt)
{
    light.depth = 0;
    normals = flatPicture (4, 4, flatNormal);
    addHalves();
    const auto oil = relief<SpriteRendererWetOilBrush>();
    oil->setTensorField (flowDown(), 0);
    oil->setCrossBleed (1, 0);
    EXPECT_PIXEL (lit (*oil), 20, 24, (redPaint));

    // The middle of a finger of the first band, which reaches 8 pixels to the right.
    oil->setStripeImage (flatPicture (4, 4, { 255, 42, 128, 0 }));
    EXPECT_PIXEL (lit (*oil), 20, 24, (255, 8, 0, 247));
    EXPECT_PIXEL (lit (*oil), 12, 24, (redPaint));

    oil->setGatingImage (flatPicture (4, 4, grey (255)));
    EXPECT_PIXEL (lit (*oil), 20, 24, (redPaint));

    // By the brush's own pattern each dab pulls to one side, chosen by its place.
    oil->setGatingImage (nullptr);
    oil->setStripeImage (nullptr);
    oil->usesBrushPattern = true;
    oil->setPatternBoosts (2, -1, 0.9f);
    EXPECT_GT (pixelAt (lit (*oil), 22, 24).blue, 200); // the number of a dab at the origin is 0
}

TEST_F (Brushes, theDefaultDabLeavesItsPatternInWetOilToo)
{
    light.depth = 0;
    normals = flatPicture (4, 4, flatNormal);
    dabs.add (*sheet, { 0, 0, 24, 48 });
    const auto oil = relief<SpriteRendererWetOilBrush>();
    oil->setTensorField (flowDown(), 0);
    oil->setCrossBleed (1, 0);
    oil->setPatternBoosts (1, 0, 0.75f);

    const auto blueNearTheRim = [&] (bool usesPattern)
    {
        const auto ground = flatPicture (48, 48, bluePaint), picture = copyOf (ground);
        auto dirty = kUnsetRect, all = kUnsetRect;
        oil->usesBrushPattern = usesPattern;
        oil->drawSpritesWithDefaultDab (*picture, dabs.getSprites(), 48, 48, true, ground.get(), dirty, true, false,
                                        false);
        oil->uploadColourRegion (*picture, all);
        oil->composePasses (*picture);
        return pixelAt (picture, 20, 24).blue;
    };

    EXPECT_LT (blueNearTheRim (false), 10);
    EXPECT_GT (blueNearTheRim (true), 100);
}

TEST_F (Brushes, theReliefOfWetOilMeltsAcrossTheFlow)
{
    light = reliefLight;
    normals = makePicture (48, 4,
                           [] (int x, int)
                           { return x % 4 < 2 ? SxRgbaPixel (255, 200, 128, 230) : SxRgbaPixel (255, 56, 128, 230); });
    dabs.add (*sheet, { 0, 0, 48, 48 }, grey (128));
    const auto oil = relief<SpriteRendererWetOilBrush>();
    oil->castShadowStrength = 0.5f;
    oil->setReliefAmount (1);

    const auto contrastAlong = [&] (const Picture& flow)
    {
        oil->setTensorField (flow, 0);
        const auto picture = lit (*oil);
        return std::abs (pixelAt (picture, 9, 24).red - pixelAt (picture, 11, 24).red);
    };

    EXPECT_GT (contrastAlong (flowRight()), 2 * contrastAlong (flowDown()));
}

TEST_F (Brushes, showNoTilesAndLeaveNothingBehind)
{
    sheet = makeSheet (makePicture (16, 16,
                                    [] (int x, int y)
                                    {
                                        return SxRgbaPixel ((uint8) (x * (15 - x) * y * (15 - y) / 13),
                                                            (uint8) (100 + x * 4), (uint8) (100 + y * 4), 200);
                                    }));
    canvas = makeMask (13, 11, [] (int x, int y) { return x * 9 + y * 11; });
    reference = scenePicture (70, 50);
    fade = normals = scenePicture (16, 16);
    spill = 0.3f;

    for (int i = 0; i < 4; ++i)
    {
        auto& dab = dabs.add (*sheet, { 5.0f + 8 * i, 3.0f + 4 * i, 36, 28 });
        dab.setAngle (0.4f * i);
        dab.setCanvasStrength (0.5f);
    }

    const auto ground = scenePicture (70, 50);
    dabs.paint (*make ("textured"), ground);
    const auto before = GlObjectCounts::now().asArray();

    for (auto& name : allBrushes)
    {
        const auto brush = make (name);
        dynamic_cast<SpriteRendererTextured&> (*brush).setRandomCanvasOffset (name.length() % 2 == 0);
        setNoiseSeed (1);
        const auto whole = dabs.paint (*brush, ground);
        EXPECT_GT (difference (whole, ground), 10) << name;

        const ScopedValueSetter<int> smallTiles (gpuTileLimit, 32);
        setNoiseSeed (1);
        EXPECT_LE (difference (dabs.paint (*brush, ground), whole), 1) << name;
    }

    EXPECT_EQ (GlObjectCounts::now().asArray(), before);
}

TEST_F (Brushes, showNoTilesOverAReferenceOfAnotherSize)
{
    canvas = flatMask (0);
    spill = 0.3f;
    dabs.add (*sheet, { 0, 0, 70, 50 });
    const auto ground = flatPicture (70, 50, grey (255));

    for (auto [width, height] : { std::pair (29, 21), { 150, 90 } })
    {
        reference = scenePicture (width, height);

        for (auto name : { "spill", "depth" })
        {
            const auto whole = dabs.paint (*make (name), ground);
            const ScopedValueSetter<int> smallTiles (gpuTileLimit, 32);
            EXPECT_LE (difference (dabs.paint (*make (name), ground), whole), 1) << name << " " << width;
        }
    }

    // The spill test stretches it: the dark half of this one lies under the right half of the target.
    reference = makePicture (4, 1, [] (int x, int) { return grey (x < 2 ? 255 : 0); });
    spill = 1;
    const auto halved = dabOf ("spill", 0, grey (255));
    EXPECT_EQ (pixelAt (halved, 2, 4).alpha, 255);
    EXPECT_EQ (pixelAt (halved, 5, 4).alpha, 0);
}

TEST_F (Brushes, workOnAnyThreadAndLeaveThePictureWithoutGl)
{
    light.depth = 0;
    addHalves();
    const auto oil = relief<SpriteRendererWetOilBrush>();
    const auto ground = flatPicture (48, 48, grey (9));
    Picture picture;

    runWithoutGl ([&] { picture = dabs.paint (*oil, ground); });
    EXPECT_EQ (difference (picture, ground), 0);

    std::thread ([&] { picture = lit (*oil); }).join();
    EXPECT_PIXEL (picture, 4, 4, (redPaint));
    EXPECT_EQ (difference (lit (*oil), picture), 0);
}
