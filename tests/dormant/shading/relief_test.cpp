#include "dormant/effects/records/StoredRecords.h"
#include "dormant/shading/relief/BumpLighting.h"
#include "dormant/shading/relief/ReliefShadows.h"
#include "framework/image/SxImageRgbaBytes.h"

#include <gtest/gtest.h>

namespace
{
template <class Raster, class Function>
Raster& filled (Raster&& raster, Function valueAt)
{
    for (int y = 0; y < raster.height; ++y)
        for (int x = 0; x < raster.width; ++x)
            raster.getRowPointer (y)[x] = valueAt (x, y);

    return raster;
}

SxRef<SxImageRgbaBytes> greyPicture (int width, int height, uint8 level)
{
    auto picture = makeRef<SxImageRgbaBytes> (width, height);
    picture->fill ({ 255, level, level, level });
    return picture;
}

/** A grey of 102 on 16 x 16 pixels under ambient light 0.2 and a full light from the right at 30 degrees. */
struct Lighting : testing::Test
{
    Lighting()
    {
        shading.ambientLight = { 51, 255, 255, 255 };
        light().lightDirection = { 0, 1 / 3.0f };
        light().lightStrength = 0.75f;
        material.specularStrength = 0;
    }

    SxLight& light() { return *shading.lights[0]; }

    /** Falls towards the light at that angle. A normal's z is 6.4 here, against differences over two pixels. */
    void tilt (float degrees)
    {
        filled (heights, [=] (int x, int) { return -3.2f * std::tan (degreesToRadians (degrees)) * (float) x; });
    }

    void prepare()
    {
        picture = greyPicture (16, 16, 102);
        material.prepare (&heights, true);
        shading.prepare (*picture, material, false);
    }

    int lit (const SxImageAlphaByte* mask = nullptr, const SxRect* rect = nullptr,
             const SxImageRgbaBytes* source = nullptr)
    {
        prepare();
        shading.render (source, *picture, mask, heights, material, 1, rect);
        return picture->getPixel (8, 8).red;
    }

    SxShading shading;
    SxMaterial material;
    SxFloatPlane heights { 16, 16 };
    SxRef<SxImageRgbaBytes> picture;
};
}

TEST_F (Lighting, aRampIsLitByTheCosine)
{
    for (auto [degrees, cosine] : { std::pair (0.0f, 0.5f), { 60, 1 }, { 15, 0.7071f }, { -45, 0 } })
    {
        tilt (degrees);
        EXPECT_NEAR (lit(), 102 * (0.2 + cosine), 1) << degrees;
    }

    tilt (60);
    const SxRect column (8, 2, 8, 12);
    EXPECT_NEAR (lit (nullptr, &column), 122, 1);
    EXPECT_EQ (picture->getPixel (7, 8).red, 102);

    SxImageAlphaByte mask (16, 16);
    EXPECT_EQ (lit (&mask), 102);
    EXPECT_NEAR (lit (&filled (mask, [] (int, int) { return 128; })), 112, 1);

    material.specularStrength = 0.1f; // adds 1.875 * 0.2
    EXPECT_NEAR (lit(), 255 * (0.48 + 0.375), 1);
}

TEST_F (Lighting, aRectangleBesideThePictureChangesNothing)
{
    const auto isFilledWith = [] (const auto& raster, auto value)
    { return std::all_of (raster.pixels, raster.pixels + raster.getNumPixels(), [=] (auto p) { return p == value; }); };

    tilt (60);
    prepare();
    const auto grey = picture->getPixel (0, 0);
    SxImageAlphaByte mask (16, 16), ramp (16, 16);
    SxFloatPlane diffuse (16, 16), specular (16, 16);
    filled (ramp, [] (int x, int) { return (uint8) (10 * x); });

    for (const SxRect outside : { SxRect (100, 5, 200, 10), SxRect (5, 200, 50, 300), SxRect (-9, -9, -1, -1) })
    {
        auto rect = outside;
        shading.render (nullptr, *picture, nullptr, heights, material, 1, &rect);
        picture->applyBumpLight (ramp, nullptr, 1, 90, 60, 1, 0.1f, 0.02f, &rect);
        shading.applyLightPlanes (*picture, diffuse, specular, 0, 1, rect);
        shading.computeLightPlanes (diffuse, specular, heights, material, 0, rect = outside);
        shading.renderPreviewMask (mask, &heights, material, rect = outside);
        EXPECT_TRUE (isFilledWith (*picture, grey) && isFilledWith (diffuse, 0.0f) && isFilledWith (mask, 0));
    }

    const auto whole = SxImageRgbaBytes::createCopy (picture.get());

    for (auto [lit, rect] :
         { std::pair<SxImageRgbaBytes*, const SxRect*> (whole.get(), nullptr), { picture.get(), &kUnsetRect } })
    {
        lit->applyBumpLight (ramp, nullptr, 1, 90, 60, 1, 0.1f, 0.02f, rect);
        lit->applyBumpShading (ramp, 0.1f, rect);
    }

    EXPECT_TRUE (picture->equals (*whole) && ! isFilledWith (*whole, grey));
}

TEST_F (Lighting, causticsSpotsAndTranslucencyAddTheirTerms)
{
    shading.caustic = 1; // 0.509 of the light, at a weight of 0.5, and a glint of 0.0126
    EXPECT_NEAR (lit(), 255 * (0.28 + 0.1019 + 0.0126), 1);
    shading.caustic = 0;

    light().lightType = 1;
    light().lightDirection.elevation = 1;
    light().lightColor.alpha = 255;
    const double spot = 0.7 * 0.75, alpha = 0.8 * spot + 0.2;
    EXPECT_NEAR (lit(), 255 * (spot + 0.08 * (alpha - spot)) / alpha, 1);
    EXPECT_EQ (picture->getPixel (8, 1).red, 20); // beyond the pool's 6 pixels

    shading.useFixedColour = true;
    shading.fixedColour = { 100, 255, 255, 255 };
    lit();
    EXPECT_EQ (picture->getPixel (8, 1), SxRgbaPixel (100, 51, 51, 51));
    shading.illuminateAsTranslucent = true;
    lit();
    EXPECT_NEAR (picture->getPixel (8, 1).alpha, 161 * 1.2, 1); // the colour over itself
}

TEST_F (Lighting, picturesAreLookedUpAlongTheNormal)
{
    shading.clearLights();
    shading.ambientLight.alpha = 255;
    tilt (30); // the normal's x is 0.5, the height at column 8 is -14.8
    SxImageRgbaBytes ramp (16, 16);
    filled (ramp, [] (int x, int) { return SxRgbaPixel (255, (uint8) (16 * x), 0, 0); });

    material.refraction = 0.5f;
    EXPECT_NEAR (lit (nullptr, nullptr, &ramp), 16 * (8 + 3.695), 1.5);

    material = {};
    material.colourTexture = &ramp;
    EXPECT_NEAR (lit (nullptr, nullptr, &ramp), 0.2 * 16 * 12 + 0.8 * 102, 1.5);

    material = {};
    material.reflectionImage = &ramp;
    material.reflection = 1;
    EXPECT_NEAR (lit(), 16 * 9, 1.5);
}

TEST_F (Lighting, planesAndPreviewFollowTheSameModel)
{
    material.specularStrength = 0.1f;

    for (float degrees : { 50.0f, -45.0f })
    {
        tilt (degrees);
        const int expected = lit();
        SxFloatPlane diffuse (16, 16), specular (16, 16);
        SxRect rect (-5, 0, 99, 15);
        prepare();
        shading.computeLightPlanes (diffuse, specular, heights, material, 0, rect);
        shading.applyLightPlanes (*picture, diffuse, specular, 0, 1, rect);
        EXPECT_EQ (rect, SxRect (0, 0, 15, 15));
        EXPECT_NEAR (diffuse.getRowPointer (8)[8], std::cos (degreesToRadians (60 - degrees)), 1e-4);
        EXPECT_NEAR (picture->getPixel (8, 8).red, expected, 1);
    }

    SxImageAlphaByte preview (16, 16);
    auto rect = kUnsetRect;
    shading.renderPreviewMask (preview, nullptr, material, rect);
    EXPECT_EQ (preview.pixels[0], 122);
    tilt (60); // faces away: the cosine is -0.0795
    shading.renderPreviewMask (preview, &heights, material, rect);
    EXPECT_EQ (preview.getRowPointer (8)[8], 21);
}

TEST (Shading, brokenHeightsAndEmptyPicturesSpoilNoOtherPixels)
{
    SxImageRgbaBytes grey (9, 9), empty (0, 0);
    grey.fill ({ 255, 64, 64, 64 });

    const auto litCorner = [&] (float middleHeight, const SxImageRgbaBytes& lookedUp)
    {
        SxFloatPlane heights (9, 9);
        heights.getRowPointer (4)[4] = middleHeight;
        SxMaterial material;
        material.colourTexture = material.reflectionImage = &lookedUp;
        material.refraction = material.reflection = 1;
        material.prepare (&heights, true);

        SxImageRgbaBytes picture (grey);
        SxShading shading;
        shading.prepare (picture, material, true);
        shading.render (&lookedUp, picture, nullptr, heights, material, 1);
        return picture.getPixel (0, 0).red;
    };

    for (float height : { NAN, INFINITY, -INFINITY })
        EXPECT_EQ (litCorner (height, grey), litCorner (0, grey));

    EXPECT_NEAR (litCorner (0, empty), litCorner (0, grey), 1);
}

TEST (Shading, theNormaliserKeepsAFlatGrey)
{
    SxShading shading;
    SxMaterial material;
    shading.prepare (SxImageRgbaBytes (512, 4), material, true);
    EXPECT_FLOAT_EQ (shading.brightnessNormaliser, 64 / 62.0f);
    EXPECT_FLOAT_EQ (shading.normalSteepness, 0.4f);

    shading.clearLights();
    shading.ambientLight = {};
    shading.prepare (SxImageRgbaBytes (4, 4), material, true);
    EXPECT_EQ (shading.brightnessNormaliser, 1);
}

TEST (Shading, isSavedCopiedAndLoadedWithItsLights)
{
    SxShading shading;
    EXPECT_TRUE (shading.lights[0]->selected);
    EXPECT_FALSE (SxShading (shading).lights.at (0)->selected);
    shading.lights.emplace_back (std::make_unique<SxLight>())->shadowRadius = 3;
    shading.ambientLight = { 1, 2, 3, 4 };
    shading.caustic = 0.5f;
    shading.edgeIlliminate = true;

    SxPropertySet parent;
    shading.save (parent, "relief");
    SxShading loaded;
    loaded.load (parent, "other");
    EXPECT_EQ (loaded.highlightWidth, 0.25f);
    loaded.load (parent, "relief");
    EXPECT_EQ (std::tuple (loaded.ambientLight, loaded.caustic, loaded.edgeIlliminate, loaded.lights.size()),
               std::tuple (shading.ambientLight, 0.5f, true, 2u));
    EXPECT_EQ (loaded.lights.back()->shadowRadius, 3);

    auto damaged = *findNestedSet (parent, "relief");
    EXPECT_EQ (damaged.getIntValue ("ambientLight.blue"), 4);
    damaged.setIntValue ("lightCount", 2000000000);
    damaged.removeValue ("highlightWidth");
    parent.setPropertySetValue ("relief", damaged);
    loaded.load (parent, "relief");
    EXPECT_EQ (loaded.lights.size(), 2u);
    EXPECT_EQ (loaded.highlightWidth, 0);
}

TEST (Material, textureIsStretchedTiledOrBulged)
{
    SxMaterial material;
    const SxFloatPlane plane (2048, 2, 4.0f);
    material.prepare (&plane, true);
    EXPECT_FLOAT_EQ (material.specularExponent, 17.015625f);
    EXPECT_EQ (material.textureHeightAt (1, 1, 8, 8), 0);

    SxImageAlphaByte texture (4, 1);
    material.bumpTexture = &filled (texture, [] (int x, int) { return (uint8) (50 * x); });
    EXPECT_NEAR (material.textureHeightAt (4, 0, 8, 8), 0.09, 1e-6);

    material.textureTiled = true; // one texel is 0.5 * 2 pixels
    material.textureOffset = { 2, 0 };
    material.textureAtFullStrength = false;
    EXPECT_NEAR (material.textureHeightAt (5, 0, 8, 8), 1.35 * 0.135, 1e-6);
    material.bulge = 2 / 11.0f; // moves the left edge by 2
    EXPECT_NEAR (material.textureHeightAt (0, 0, 8, 8), 0, 1e-3);

    float x = 1536, y = 1;
    displaceByHeight (x, y, plane, 1);
    EXPECT_EQ (std::pair (x, y), std::pair (1530.5f, 1.0f));
    displaceByHeight (x, y, plane, -1000);
    EXPECT_EQ (x, 2047);
}

TEST (Shadows, offsetsFollowTheLightsElevation)
{
    SxShading shading;
    auto& light = *shading.lights[0];

    for (auto [elevation, upper, length] : { std::tuple (1.0f, 1.0f, 0.0f), { 0, 1, 2 * 1.63185f }, { 1, 0.01f, 20 } })
    {
        light.lightDirection = { 0.25f, elevation };
        light.lightElevationUpperModifier = upper;
        SxPoint towards (1, 1), away (1, 1);
        shading.shiftByLightShadow (towards, 2, 0);
        shading.shiftTowardShadow (away, 2, 0);
        EXPECT_NEAR (towards.x, -1, 1e-3);
        EXPECT_NEAR (towards.y, length - 1, 1e-3);
        EXPECT_NEAR (away.y, 1 - length, 1e-3);
    }

    SxPoint range;
    EXPECT_EQ (findFloatPlaneRange (SxFloatPlane(), range).x, 65535);
}

TEST (Shadows, aStepShadesItsFarSideAndAPlaneNothing)
{
    SxShading shading;
    shading.lights[0]->lightDirection = { 0, 0 };
    shading.lights[0]->lightElevationLowerModifier = 0.5f; // 45 degrees, from the right

    SxFloatPlane step (128, 4), flat (128, 4, 2.0f);
    filled (step, [] (int x, int) { return x < 100 ? 0.0f : 8.0f; });
    SxImageAlphaByte mask (256, 8);
    filled (mask, [] (int, int y) { return y == 0 ? 0 : 255; });

    const auto expectShadowFrom = [&] (int start, int top, auto cast)
    {
        const auto picture = greyPicture (256, 8, 255);
        cast (*picture, flat);
        EXPECT_TRUE (picture->equals (*greyPicture (256, 8, 255)));
        cast (*picture, step);

        for (auto [x, y, level] : { std::tuple (start - 4, 7, 255),
                                    { start + 4, 7, 102 },
                                    { 197, top, 102 },
                                    { 197, top - 1, 255 },
                                    { 202, 7, 255 } })
            EXPECT_NEAR (picture->getPixel (x, y).red, level, 1) << start << ": " << x << " " << y;
    };

    // The height 8 times the pixel scale 1 / 8 times the strength, times 6.5 and 5.5, in pixels of the plane.
    expectShadowFrom (200 - 2 * 26, 1,
                      [&] (auto& p, auto& plane) { shading.castReliefShadowsTolerant (p, &mask, plane, 4); });
    expectShadowFrom (200 - 2 * 22, 1,
                      [&] (auto& p, auto& plane) { shading.renderShadowPaper (p, &mask, plane, plane, 4); });

    const SxRect lowerRows (0, 1, 127, 3), above (0, -9, 127, -2);
    expectShadowFrom (200 - 2 * 22, 2,
                      [&] (auto& p, auto& plane)
                      {
                          shading.renderShadowPaperRows (p, nullptr, plane, plane, 4, &lowerRows);
                          shading.renderShadowPaperRows (p, nullptr, plane, plane, 4, &above);
                      });

    EXPECT_EQ (findSolidShadows (shading, 0, flat, 4)->getRowPointer (1)[50], 0);
    EXPECT_NEAR (findSolidShadows (shading, 0, step, 4)->getBoundsAboveThreshold (0).left, 100 - 30, 1);
}

TEST (Bumps, paintingOverFollowsTheOverFormula)
{
    const SxRgbaPixel white (255, 255, 255, 255);

    for (auto [colour, factor, expected] :
         { std::tuple (SxRgbaPixel (128, 0, 0, 0), 1.0f, SxRgbaPixel (255, 127, 127, 127)),
           { { 255, 1, 2, 3 }, 1, { 255, 1, 2, 3 } },
           { { 255, 1, 2, 3 }, 0, white } })
    {
        auto pixel = white;
        pixel.paintOver (colour, factor);
        EXPECT_EQ (pixel, expected);
    }
}

TEST (Bumps, texturesRepeatAtTheirScale)
{
    SxImageAlphaByte source (4, 1), wide (16, 4), tiled (6, 1);
    filled (source, [] (int x, int) { return (uint8) (40 * x); });
    const auto row = [&] { return std::vector<int> (tiled.pixels, tiled.pixels + 6); };

    tiled.tileTexture (source, 1, { -1, -7 });
    EXPECT_EQ (row(), std::vector<int> ({ 120, 0, 40, 80, 120, 0 }));
    tiled.tileTexture (source, 2, {});
    EXPECT_EQ (row(), std::vector<int> ({ 0, 20, 40, 60, 80, 100 }));
    tiled.tileTexture (filled (wide, [] (int x, int) { return x < 6 ? 0 : 200; }), 0.125f, {});
    EXPECT_EQ (row(), std::vector<int> ({ 0, 200, 0, 200, 0, 200 }));
}

TEST (Bumps, aRampIsLitByItsSlope)
{
    // The kernel sees a fall of 60 to the right, against a z of 60: 45 degrees. The light stands at 15 degrees.
    SxImageAlphaByte ramp (16, 8), shading (16, 8), held (16, 8);
    filled (ramp, [] (int x, int) { return (uint8) (200 - 10 * x); });
    filled (held, [] (int x, int) { return x == 5 ? 255 : 0; });
    const float depth = 2550 / 60.0f / 0.2f / (1 + 16 / 1024.0f), facing = 0.8660f - 0.2588f;

    auto picture = greyPicture (16, 8, 20);
    picture->applyBumpLight (ramp, &held, 1, 90, 60, depth, 0.1f, 0.02f);
    EXPECT_NEAR (picture->getPixel (4, 4).red, 20 + 25.5 + 255 * (facing + 0.32 * facing * facing), 1);
    EXPECT_EQ (picture->getPixel (5, 4).red, 45);
    EXPECT_EQ (picture->getPixel (15, 4).red, 45); // no columns to its right

    shading.renderBumpShading (ramp, 1, 270, 60, depth);
    EXPECT_NEAR (shading.getRowPointer (4)[4], 128 + 127 * (-0.5 - 0.2588), 1);
    EXPECT_EQ (shading.getRowPointer (4)[15], 128);
    picture = greyPicture (16, 8, 200);
    picture->applyBumpShading (shading, 0.5f);
    EXPECT_EQ (picture->getPixel (4, 4).red, 200 - 96);

    // The same normal, with the light at 30 degrees.
    picture = greyPicture (16, 8, 100);
    picture->embossWithMask (ramp, 1, 0, 30, 1785 / 60.5f * 64, 0);
    EXPECT_NEAR (picture->getPixel (4, 4).red, 100 * 0.9659 / 0.5, 1.5);
    EXPECT_EQ (picture->getPixel (14, 4).red, 100);
    EXPECT_EQ (picture->getPixel (4, 6).red, 100);
    picture->embossWithMask (ramp, 1, 180, 30, 1785 / 60.5f * 64, 51);
    EXPECT_NEAR (picture->getPixel (4, 4).red, 192 * 25 / 127.5, 1.5);
}
