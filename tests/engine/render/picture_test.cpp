#include "ExampleScenes.h"

#include "engine/render/Prepared.h"
#include "engine/render/basics/Develop.h"

#include <gtest/gtest.h>

using namespace KelvaneAssemblyRender;

namespace
{
double encoded (double linear) { return 255 * (1.055 * std::pow (linear, 1 / 2.4) - 0.055); }

double developed (double v) { return encoded (v * (2.51 * v + 0.03) / (v * (2.43 * v + 0.59) + 0.14)); }

Rgb meanAround (const Image& image, int x, int y, int radius)
{
    Rgb sum;

    for (int j = -radius; j <= radius; ++j)
        for (int i = -radius; i <= radius; ++i)
        {
            const auto colour = image.getPixelAt (x + i, y + j);
            sum += Rgb { (double) colour.getRed(), (double) colour.getGreen(), (double) colour.getBlue() };
        }

    return sum / square (2 * radius + 1);
}

int getLargestDifference (const Image& a, const Image& b)
{
    const Image::BitmapData first (a, Image::BitmapData::readOnly), second (b, Image::BitmapData::readOnly);
    int largest = 0;

    for (int y = 0; y < first.height; ++y)
        for (int i = 0; i < first.width * first.pixelStride; ++i)
            largest = jmax (largest, std::abs (first.getLinePointer (y)[i] - second.getLinePointer (y)[i]));

    return largest;
}

bool haveSameBytes (const Image& a, const Image& b)
{
    return a.getBounds() == b.getBounds() && getLargestDifference (a, b) == 0;
}

using Prepare = std::function<std::shared_ptr<Prepared> (const CancelCallback&)>;

std::vector<Prepare> listScenes()
{
    const ExamplePiece example { 2, 30, 20 };

    const auto box = [=] (const CancelCallback& cancelled)
    {
        KelvaneBoxScene scene;
        const auto pieces = example.makeBox (scene);
        scene.inFrontScene = workbenchBackdrop;
        scene.leftovers = { example.makeLeftovers (0).back(), example.makeLeftovers (2).back() };
        return prepareLitBox (pieces, scene, 64, 2, true, cancelled);
    };

    return { [=] (auto& cancelled) { return prepareStack (example.makeStack(), 150, 2, cancelled); }, box,
             [=] (auto& cancelled) { return prepareScene (example.makeLaidOutSheets(), 150, 2, cancelled); } };
}
}

TEST (PlainStack, AnOpenTopGetsSunAndSky)
{
    const auto image =
        renderStack ({ { flatPiece, rectangle (0, 0, 100, 100), {}, Colour (0xff808080), 0, 1 } }, 100, 4);
    const auto middle = meanAround (image, 50, 50, 4);
    const auto albedo = 0.21586;

    EXPECT_EQ (image.getFormat(), Image::RGB);
    EXPECT_NEAR (middle.r, encoded (albedo * 1.056), 0.3);
    EXPECT_NEAR (middle.g, encoded (albedo * 1.056), 0.3);
    EXPECT_NEAR (middle.b, encoded (albedo * 1.048), 0.3);
}

TEST (PlainStack, AShadowFallsToTheLowerRight)
{
    // A card 40 mm above a white one; the sun's disc blurs the shadow's end by 2.6 mm to either side.
    const auto prepared = prepareStack ({ { flatPiece, rectangle (0, 0, 100, 100), {}, Colours::grey, 0, 1 },
                                          { flatPiece, rectangle (20, 20, 40, 40), {}, Colours::red, 40.9, 41 } },
                                        200, 6);
    const auto image = render (prepared);
    const auto& camera = prepared->stack->camera;

    const auto lightAt = [&] (Point<double> p)
    {
        const auto pixel = (p - Point<double> (50, 50)) * (camera.width / 2 / camera.halfWidth);
        const auto byte =
            meanAround (image, (int) (pixel.x + camera.width / 2.0), (int) (pixel.y + camera.height / 2.0), 1).g;
        return srgbToLinearTable()[(size_t) roundToInt (byte)] / 0.21586;
    };

    // Together 0.36 of the height.
    const auto endX = 60 + 40 * 0.2966, endY = 60 + 40 * 0.2041;

    for (const auto& [end, outwards] :
         { std::pair (Point<double> (endX, 48), Point<double> (3.5, 0)), { { 50, endY }, { 0, 3.5 } } })
    {
        EXPECT_LT (lightAt (end - outwards), 0.37);
        EXPECT_NEAR (lightAt (end), 0.66, 0.13);
        EXPECT_GT (lightAt (end + outwards), 0.95);
    }

    EXPECT_GT (lightAt ({ 16, 40 }), 0.95);
    EXPECT_LT (lightAt ({ 40, 40 }), 0.01) << "the red card itself";
}

TEST (Develop, FollowsTheToneCurveAndSpreadsAGlow)
{
    RenderBuffer buffer (128, 64);
    std::fill (buffer.pixels.begin(), buffer.pixels.end(), Rgb { 0.2, 0, 20 });
    auto image = develop (buffer, 1.5, {});
    EXPECT_NEAR (meanAround (image, 64, 32, 3).r, developed (0.3), 0.3);
    EXPECT_NEAR (meanAround (image, 1, 1, 1).r,
                 developed (0.3 * (1 - 0.16 * (0.8 * square (125.0 / 128) + square (61.0 / 64)))), 0.5);
    EXPECT_LT (meanAround (image, 64, 32, 3).g, 1);
    EXPECT_GT (meanAround (image, 64, 32, 3).b, 254);

    buffer.getRow (32)[64] = Rgb { 0, 500, 0 };
    image = develop (buffer, 1, {});
    EXPECT_GT (image.getPixelAt (69, 32).getGreen(), 30);
    EXPECT_LE (image.getPixelAt (5, 32).getGreen(), 1);

    // In a corner, the pixel stands for those beyond both edges too.
    RenderBuffer corner (130, 3);
    corner.getRow (0)[129] = Rgb { 9, 0, 0 };
    boxBlur (corner, 1, {});
    EXPECT_EQ (corner.at (129, 0).r, 4);
    EXPECT_EQ (corner.at (128, 1).r, 1);
    EXPECT_EQ (corner.at (127, 0).r, 0);
}

TEST (LitBox, LightShowsInTheOpeningsAndNowhereElse)
{
    const auto renderBox = [] (bool withOpening, double brightness)
    {
        KelvaneBoxScene scene;
        auto pieces = ExamplePiece { 1, 60, 40 }.makeBox (scene);
        pieces[1].outline = rectangle (-3, -3, 66, 46);
        pieces[1].outline.setUsingNonZeroWinding (false);

        if (withOpening)
            pieces[1].outline.addRectangle (15, 8, 30, 24);

        scene.view = frontView;
        scene.lightBrightness = brightness;
        return render (prepareLitBox (pieces, scene, 96, 2, true));
    };

    const auto lit = meanAround (renderBox (true, 1), 48, 26, 2), unlit = meanAround (renderBox (true, 0), 48, 26, 2);
    EXPECT_GT (lit.r, unlit.r + 50);
    EXPECT_GT (lit.r, lit.b + 20) << "the LEDs are warm";

    // Not none: in bounced light a cut edge borrows a little from the lit face beside it.
    EXPECT_LE (getLargestDifference (renderBox (false, 2), renderBox (false, 0)), 2);
}

TEST (LitBox, AFrameHasItsColourAllRoundAndAWallItsBurntEdges)
{
    const KelvaneAssemblyPiece card { flatPiece, rectangle (0, 0, 100, 100) };
    auto pieces = stackPapercutLayers ({ card }, 100, 100, 5, Colours::white);

    for (const auto kind : { frameBar, boxWall })
    {
        for (auto& piece : pieces)
            if (piece.kind != flatPiece)
                piece.kind = kind;

        const auto scene = prepareLitBox (pieces, {}, 64, 1, true);
        render (scene);

        const auto& state = *scene->litBox;
        const auto blueAlong = [&] (const Ray& ray) { return state.surfaceColour (state.nearestHit (ray)).b; };
        const auto onEdges = kind == frameBar ? 1.0 : 0.12;
        EXPECT_NEAR (blueAlong ({ { 50, -4, 99 }, { 0, 0, -1 } }), onEdges, 0.04) << "the front";
        EXPECT_NEAR (blueAlong ({ { -99, -4, 9 }, { 1, 0, 0 } }), onEdges, 0.04) << "an end";
        EXPECT_NEAR (blueAlong ({ { -99, 50, 9 }, { 1, 0, 0 } }), 1, 1e-6) << "a long side";
    }
}

TEST (LitBox, LightsAllRoundCastShadowsToEverySide)
{
    KelvaneBoxScene scene;
    const auto pieces = ExamplePiece { 1, 60, 40 }.makeBox (scene);
    scene.lightFrom = lightsAllRound;
    scene.seenShadowDistance = 1;
    const auto prepared = prepareLitBox (pieces, scene, 64, 1, true);
    const auto& state = *prepared->litBox;
    const auto axis = state.camera.forward / state.camera.forward.z;
    const auto front = state.boxRect.getMiddleOfFront() + Vec3 { 0, 0, 0.1 };

    // Sixteen lights on a ring of 0.31 + 0.05 about the camera's axis share the samples.
    for (const auto& [index, offset] : { std::pair (0, Point (0.36, 0.0)), { 4, { 0, 0.36 } }, { 12, { 0, -0.36 } } })
    {
        const auto direction = state.areaLightAt (front, { 0, 0, 1 }, { (index + 0.5) / 16, 0.5 }, true).direction;
        const auto fromAxis = direction / direction.z - axis;
        EXPECT_LT (offset.getDistanceFrom ({ fromAxis.x, fromAxis.y }), 0.05) << index;
    }
}

TEST (LitBox, OnlyASmallPictureGetsCoarserLightMaps)
{
    const KelvaneAssemblyPiece card { flatPiece, rectangle (0, 0, 146, 100), {}, Colours::white, 0, 1 };

    for (const auto& [size, preview, texel] :
         { std::tuple (2400, false, 0.7), { 840, true, 1.4 }, { 64, false, 3.68 } })
        EXPECT_NEAR (prepareLitBox ({ card }, {}, size, 1, preview)->litBox->patches[0].texel, texel, 0.001);
}

TEST (ProductScene, APaleSurfaceGetsTheFillLightAndTheSky)
{
    KelvaneProductScene scene { { { rectangle (0, 0, 50, 50), {}, Colours::red } }, 0.2, {}, paleSurface };
    const auto prepared = prepareScene (scene, 64, 1);
    const auto& state = *prepared->productScene;
    prepareTextures (state.pieces, {});

    // Seen so that no highlight shows. The fill light stands 46 degrees high; its disc shortens that by 1.4 %.
    const auto towardsLight = state.fill.direction;
    const Ray ray { Vec3 { -500, -500, 0 } + Vec3 { towardsLight.x, towardsLight.y, 0.01 },
                    safeNormalize ({ -towardsLight.x, -towardsLight.y, -0.01 }) };
    PixelSampler sampler (16);
    const auto seen = sampler.average (1u, [&] { return state.shadeRay (ray, sampler); });
    const auto expected = 0.62 * 0.7193 * 0.986 + 0.2 * (0.8 + 0.4 * 2 / 3);
    EXPECT_NEAR (seen.r, 0.8 * 0.995 * expected, 0.007);
    EXPECT_EQ (state.shadeRay ({ { 0, 0, 9 }, { 0, 0, 1 } }, PixelSampler (1)).g, 0.186);
}

TEST (EdgeLitSign, TheEngravingGlowsAboveTheBase)
{
    // 0.64 x 100 pixels for 100 + 16 mm: the panel stands between the rows 16 and 71.
    const KelvaneEdgeLitSign sign { rectangle (0, 0, 100, 100), { rectangle (10, 60, 30, 30) }, Colours::lime };
    const auto image = renderEdgeLitSign (sign, 150);
    ASSERT_EQ (image.getBounds(), Rectangle<int> (150, 100));

    const auto engraved = meanAround (image, 61, 57, 2);
    EXPECT_GT (engraved.g, 225);
    EXPECT_LT (engraved.r, 25);
    EXPECT_LT (meanAround (image, 89, 57, 2).g, 90);
    EXPECT_GT (image.getPixelAt (89, 16).getGreen(), image.getPixelAt (89, 22).getGreen() + 20) << "the panel's edge";
    EXPECT_GT (image.getPixelAt (89, 72).getGreen(), 220) << "the slot";
}

TEST (Rendering, OneWorkerAndEightGiveTheSameBytesEveryTime)
{
    for (const auto& prepare : listScenes())
    {
        const auto scene = prepare ({});
        const auto alone = render (scene, {}, 1);
        EXPECT_TRUE (haveSameBytes (alone, render (scene, {}, 8)));
        EXPECT_TRUE (haveSameBytes (alone, render (prepare ({}))));
    }
}

TEST (Rendering, StopsWhenCancelledAndLeavesTheSceneSound)
{
    std::atomic<int> numAsked { 0 };
    int allowed = 0;
    const CancelCallback cancelled = [&] { return ++numAsked > allowed; };

    const auto expectStop = [&] (int after, const std::function<void()>& work)
    {
        numAsked = 0;
        allowed = after;
        EXPECT_THROW (work(), std::runtime_error) << after;
        EXPECT_LE (numAsked, after + (int) std::thread::hardware_concurrency());
    };

    for (const auto& prepare : listScenes())
    {
        expectStop (2, [&] { prepare (cancelled); });

        numAsked = 0;
        allowed = std::numeric_limits<int>::max();
        const auto expected = render (prepare ({}), cancelled);
        const int total = numAsked;
        const auto scene = prepare ({});

        for (const auto after : { 30, total / 3, total / 2 })
            expectStop (after, [&] { render (scene, cancelled); });

        EXPECT_TRUE (haveSameBytes (expected, render (scene)));
    }

    expectStop (5, [&] { renderEdgeLitSign (ExamplePiece().makeSign(), 64, cancelled); });
}
