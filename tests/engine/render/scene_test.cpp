#include "ExampleScenes.h"

#include "engine/render/Prepared.h"
#include "engine/render/product/PieceLayout.h"

#include <gtest/gtest.h>

using namespace KelvaneAssemblyRender;

namespace
{
/** A box of 146 x 100 mm outside, and so at scene scale 1. */
std::shared_ptr<Prepared> prepareBox (const std::function<void (KelvaneBoxScene&)>& change = [] (auto&) {})
{
    KelvaneBoxScene scene;
    const auto pieces = ExamplePiece { 3, 140, 94 }.makeBox (scene);
    change (scene);
    return prepareLitBox (pieces, scene, 90, 1, true);
}

double getLowestY (const TriangleMesh& mesh) { return mesh.nodes.front().bounds.max.y; }
}

TEST (Preparing, NothingToShowGivesNothing)
{
    const auto infinity = std::numeric_limits<float>::infinity();

    for (const auto& piece : { KelvaneAssemblyPiece { flatPiece, {}, {}, {}, 0, 3 },
                               { flatPiece, rectangle (0, 0, 9, 0), {}, {}, 0, 3 },
                               { flatPiece, rectangle (0, 0, 9, infinity), {}, {}, 0, 3 } })
    {
        EXPECT_FALSE (prepareStack ({ piece }, 64, 1));
        EXPECT_FALSE (prepareLitBox ({ piece }, {}, 64, 1, true));
        EXPECT_FALSE (prepareScene ({ { { piece.outline } } }, 64, 1));
        EXPECT_TRUE (renderEdgeLitSign ({ piece.outline, { Path() } }, 64).isNull());
    }

    EXPECT_FALSE (prepareStack ({ { flatPiece, rectangle (0, 0, 9, 9), {}, {}, 3, 3 } }, 64, 1));
    EXPECT_TRUE (renderEdgeLitSign ({ rectangle (0, 0, 9, 9) }, 64).isNull());
    EXPECT_TRUE (render ({}).isNull());
}

TEST (Preparing, PictureSizesAndSharedRasters)
{
    const KelvaneAssemblyPiece wide { flatPiece, rectangle (0, 0, 90, 20), {}, Colours::red, 0, 1 };
    const KelvaneAssemblyPiece tall { flatPiece, rectangle (0, 0, 20, 90), {}, Colours::red, 0, 1 };
    const auto sizeOf = [] (const Camera& camera) { return std::pair (camera.width, camera.height); };

    EXPECT_EQ (sizeOf (prepareStack ({ wide }, 10, 1)->stack->camera), std::pair (64, 40));
    EXPECT_EQ (sizeOf (prepareLitBox ({ tall }, {}, 840, 1, true)->litBox->camera), std::pair (672, 840));
    EXPECT_EQ (sizeOf (prepareScene ({ { { wide.outline } } }, 10000, 1)->productScene->camera),
               std::pair (8192, 5461));

    auto blue = wide;
    blue.fill = Colours::blue;
    const auto prepared = prepareStack ({ wide, blue, wide }, 64, 99);
    const auto& records = prepared->stack->records;
    EXPECT_EQ (records[0].texture, records[2].texture);
    EXPECT_NE (records[0].texture, records[1].texture);
    EXPECT_EQ (prepared->stack->samplesPerAxis, 8);
}

TEST (Preparing, NoPieceIsMetBesideItsOutline)
{
    // At 2 pixels per mm three quarters of the last one are covered.
    const auto prepared =
        prepareStack ({ { flatPiece, rectangle (0, 0, 30.375f, 20), {}, Colours::red, 0, 3 } }, 64, 1);
    auto& pieces = prepared->stack->records;
    prepareTextures (pieces, {});
    double t = 0;
    EXPECT_TRUE (pieces[0].intersect ({ { 30.37, 10, 9 }, { 0, 0, -1 } }, farAway, t));
    EXPECT_FALSE (pieces[0].intersect ({ { 30.38, 10, 9 }, { 0, 0, -1 } }, farAway, t));
}

TEST (LitBoxScene, LedRows)
{
    struct Case
    {
        int style, from;
        std::vector<int> counts;
    };

    // Rows of 137.6 and 91.6 mm.
    for (const auto& c : { Case { 0, 0, { 9 } }, { 1, 1, { 3 } }, { 0, 2, { 9, 9, 6, 6 } }, { 1, 2, { 3, 3, 2, 2 } } })
    {
        const auto prepared = prepareBox ([&] (auto& s) { s.lightStyle = c.style, s.lightFrom = c.from; });
        const auto& state = *prepared->litBox;
        std::vector<int> counts;

        for (const auto& group : state.ledGroups)
            counts.push_back (group.count);

        EXPECT_EQ (counts, c.counts);
        EXPECT_NEAR (state.leds[0].centre.y, c.from == 1 ? 92.8 : 1.2, 1e-9);
        EXPECT_NEAR (state.leds[0].width, c.style == 1 ? 14 : 137.6 / 9, 1e-9);
        EXPECT_EQ (state.innerLights.size(), c.from == 2 ? 16u : 1u);
    }

    const auto eachLayer = prepareBox ([] (auto& s) { s.litLayers = s.spacerLayers, s.lightBrightness = 2; });
    EXPECT_DOUBLE_EQ (eachLayer->litBox->ledBrightness, 4 / (2 * 0.4 + 1));
    EXPECT_FALSE (eachLayer->litBox->leds.back().primary);
    EXPECT_EQ (eachLayer->litBox->glowCandidates.size(), 3u);
    EXPECT_TRUE (prepareBox ([] (auto& s) { s.tableGlow = 0; })->litBox->glowCandidates.empty());
    EXPECT_TRUE (prepareBox ([] (auto& s) { s.litLayers = { { 3, 4.4, 0 } }; })->litBox->leds.empty());
}

TEST (LitBoxScene, LightsGiveWhatTheyAreSetTo)
{
    const auto prepared = prepareBox ([] (auto& s) { s.shadowStrength = 0.3; });
    auto& state = *prepared->litBox;
    prepareTextures (state.pieces, {});

    // The dark studio's key light is 0.38 where it is aimed.
    const Vec3 target { 70, 57, 19 }, front { 0, 0, 1 };
    const auto towardsKey = safeNormalize ({ -0.55, -0.62, 0.75 });
    EXPECT_NEAR (state.areaLightAt (target, towardsKey, {}, false).light.r, 0.38, 1e-9);

    // There, behind the sky, the inner light is blocked and keeps 70 % of what the key light would give.
    const auto shadowed = state.areaLightAt (target, front, {}, true);
    EXPECT_TRUE (shadowed.innerShadowed);
    EXPECT_NEAR (shadowed.light.r, 0.7 * 0.38 * towardsKey.z, 1e-9);

    // The table to the left of the box sees the light, and lies in the mirrored shadow.
    EXPECT_FALSE (state.studioLightOnTable ({ -20, 96.9, -10 }, LitBoxState::upwards, {}).isLit());
    EXPECT_TRUE (state.studioLightOnTable ({ -20, 96.9, 60 }, LitBoxState::upwards, {}).isLit());

    state.exposure = 1;
    const auto& led = state.leds[4];

    for (const auto& [distance, falloff] : { std::pair (20.0, 400.0), { 2.0, 16.0 } })
        EXPECT_NEAR (state.ledLightAt (led.centre + led.facing * distance, -led.facing, led, {}).light.g,
                     0.7 / (falloff * pi), 1e-12);

    EXPECT_FALSE (state.ledLightAt ({ 70, 120, 13 }, -led.facing, led, {}).light.isLit()) << "under the bottom wall";

    // The glow comes from the first gap that the table can see, and is 0.5 at 60 mm in front of an open box.
    state.chooseGlowLight();
    ASSERT_TRUE (state.hasGlowLight);
    EXPECT_GT (state.glowLight.centre.z, 26);
    state.boxGroup = {};
    EXPECT_NEAR (state.glowLightAt ({ 70, 97, 98 }, LitBoxState::upwards, {}).light.r, 0.5, 1e-9);
}

TEST (LitBoxScene, LightMapsKeepTheLightOfAnEvenRoom)
{
    const auto prepared =
        prepareLitBox ({ { flatPiece, rectangle (0, 0, 20, 20), {}, Colours::white, 0, 1 } }, {}, 64, 1, true);
    auto& state = *prepared->litBox;
    prepareTextures (state.pieces, {});
    state.ambientColour = { 1, 1, 1 };
    state.studioLight.power = state.innerLights[0].power = 0;
    state.tableY = 1e4;
    state.backdropColour = {};
    state.tableTexture = { {}, { 0.75, 0.75, 0.75 } };
    state.tablePatch = -1;
    state.patches.pop_back();
    state.bakeLightMaps ({});

    // An upright face gets 0.75 from everywhere, and a quarter of max (-y, 0) on top, whose mean is 2 / (3 pi).
    const auto& patch = state.patches[(size_t) state.pieces[0].patchFront];
    EXPECT_NEAR (patch.sample (patch.indirect, { 10, 10, 1 }).r, 0.75 + 0.25 * 2 / (3 * pi), 0.005);
    EXPECT_NEAR (patch.sample (patch.indirect, { -1, -1, 1 }).r, 0.803, 0.01) << "beyond the outline";
    EXPECT_EQ (state.exposure, 0);
}

TEST (LitBoxScene, ThingsLieOnTheTableAndClearOfTheBox)
{
    const ExamplePiece example;
    const std::function<void (KelvaneBoxScene&)> kinds[] { [] (auto& s) { s.inFrontScene = workbenchBackdrop; },
                                                           [&] (auto& s) { s.leftovers = example.makeLeftovers (0); } };

    for (const auto& kind : kinds)
    {
        const auto withSeed = [&] (int seed)
        { return prepareBox ([&] (auto& s) { kind (s), s.leftoverSeed = seed; }); };
        const auto prepared = withSeed (1);
        const auto& state = *prepared->litBox;
        ASSERT_GT (state.mesh.triangles.size(), 2000u);
        EXPECT_EQ (state.firstGroupCount, -1);
        EXPECT_NEAR (getLowestY (state.mesh), 97 - 0.055, 0.006);
        EXPECT_NE (withSeed (2)->litBox->mesh.triangles[0].vertex0.x, state.mesh.triangles[0].vertex0.x);

        for (const auto& triangle : state.mesh.triangles)
            ASSERT_TRUE (triangle.vertex0.z < 0 || state.isOutsideBoxFootprint (triangle.vertex0, 0));
    }

    const auto prepared = prepareBox ([&] (auto& s) { s.leftovers = ExamplePiece { 5, 400 }.makeLeftovers (2); });
    const auto& state = *prepared->litBox;
    ASSERT_EQ (state.firstGroupCount, 10);
    ASSERT_GT (state.pieces.size(), 16u);
    EXPECT_TRUE (state.mesh.triangles.empty());

    prepareTextures (state.pieces, {});
    int numRaised = 0;

    for (auto i = (size_t) state.firstGroupCount; i < state.pieces.size(); ++i)
    {
        const auto& offcut = state.pieces[i];
        const auto bounds = offcut.getWorldBounds();
        bool rests = std::abs (bounds.max.y - (97 - 0.02)) < 1e-9;
        numRaised += ! rests;
        double t;

        for (auto x = bounds.min.x; x < bounds.max.x && ! rests; x += 0.2)
            for (auto z = bounds.min.z; z < bounds.max.z && ! rests; z += 0.2)
                rests = offcut.intersect ({ { x, bounds.max.y - 0.01, z }, { 0, -1, 0 } }, 0.1, t)
                        && state.anyPieceBlocks ({ { x, bounds.max.y + 0.01, z }, { 0, 1, 0 } }, 0.1);

        EXPECT_TRUE (rests) << i;
    }

    EXPECT_GT (numRaised, 0);
}

TEST (PapercutStack, HeightsFoamAndFrame)
{
    const KelvaneAssemblyPiece whole { boxWall, rectangle (0, 0, 100, 100) },
        left { flatPiece, rectangle (0, 0, 50, 100) }, right { flatPiece, rectangle (50, 0, 50, 100) };
    std::vector<KelvaneBoxLayerRange> gaps;
    const auto pieces = stackPapercutLayers ({ whole, left, right }, 100, 100, 50, Colours::black, &gaps);

    std::vector<std::tuple<PieceKind, double, double>> found;

    for (const auto& piece : pieces)
        found.emplace_back (piece.kind, piece.zBottom, piece.zTop);

    const decltype (found) expected { { flatPiece, 0, 3 },     { flatPiece, 3, 3.5 },   { flatPiece, 3.5, 23.5 },
                                      { flatPiece, 23.5, 24 }, { flatPiece, 44, 44.5 }, { frameBar, 3, 72.5 },
                                      { frameBar, 3, 72.5 },   { frameBar, 3, 72.5 },   { frameBar, 3, 72.5 } };
    ASSERT_EQ (found, expected);
    EXPECT_EQ (pieces[0].outline.getBounds(), Rectangle<float> (-8, -8, 116, 116));
    EXPECT_EQ (pieces[6].outline.getBounds(), Rectangle<float> (-8, 100, 116, 8));
    ASSERT_EQ (gaps.size(), 2u);
    EXPECT_EQ (gaps[1].zBottom, 24);
    EXPECT_EQ (gaps[1].inset, 5.5);

    const auto& foam = pieces[2].outline;
    EXPECT_TRUE (foam.contains (3, 30) && foam.contains (12, 12));
    EXPECT_FALSE (foam.contains (7, 30) || foam.getBounds().getRight() > 50);

    // Too narrow for strips of 4 mm, but not for the fine ones.
    EXPECT_EQ (stackPapercutLayers ({ whole, whole }, 9, 100, 5, {}).size(), 8u);
    EXPECT_TRUE (stackPapercutLayers ({ whole }, 0, 100, 5, {}).empty());
}

TEST (ProductScene, TransferBlankFitsItsPrint)
{
    Image print (Image::ARGB, 8, 8, true);
    print.clear (print.getBounds(), Colours::red);
    const auto shirt = makeTransferBlankPiece (print, 46, 62, Colours::blue);

    EXPECT_NEAR (shirt.outline.getBounds().getWidth(), 116, 1e-3);
    EXPECT_NEAR (shirt.outline.getBounds().getHeight(), 125, 1e-3);

    const auto at = [&] (int xMM, int yMM) { return shirt.fill.image.getPixelAt (6 * xMM, 6 * yMM); };
    EXPECT_TRUE (at (36, 25) == Colours::red && at (80, 85) == Colours::red);
    EXPECT_TRUE (at (34, 50) == Colours::blue && at (58, 87) == Colours::blue);
    EXPECT_NEAR (at (58, 10).getBlue(), 255 / 1.08, 1);
}

TEST (ProductScene, RowsAndFraming)
{
    const auto rows = packPieceRows ({ { 30, 20 }, { 30, 12 }, { 30, 20 }, { 10, 5 } }, 4, 70);
    EXPECT_EQ (rows.positions, (std::vector<Point<double>> { { 0, 0 }, { 34, 4 }, { 17, 24 }, { 27, 48 } }));
    EXPECT_EQ (rows.height, 53);
    EXPECT_EQ (layoutScenePieces (std::vector (6, Rectangle<double> (10, 10)), 1, 1.5).width, 32);

    // A tall piece is laid on its side and then reaches from margin to margin.
    KelvaneProductScene scene { { { rectangle (5, 5, 20, 100) } } };
    scene.margin = 0.1;
    const auto prepared = prepareScene (scene, 64, 1);
    const auto& camera = prepared->productScene->camera;
    const auto toCorner = Vec3 { 100, 20, 3 } - camera.eye;
    EXPECT_NEAR (dot (toCorner, camera.right) / dot (toCorner, camera.forward) / camera.halfWidth, 0.8, 1e-5);

    scene.surfaceKind = slabSurface;
    const auto onSlab = prepareScene (scene, 64, 1);
    EXPECT_EQ (onSlab->productScene->extent, 304);
    EXPECT_EQ (onSlab->productScene->pieces[0].box.min.z, 14);
}
