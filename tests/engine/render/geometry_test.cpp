#include "EmbreeMesh.h"
#include "ExampleScenes.h"
#include "RandomGeometry.h"

#include "engine/render/Prepared.h"

#include <gtest/gtest.h>

using namespace KelvaneAssemblyRender;

namespace
{
/** The search for an outline without any short cut: the distance of the hit, or a negative number. */
double marchPlainly (const PieceSolid& solid, const Ray& worldRay, double tMax)
{
    const auto ray = solid.toLocal (worldRay);
    double t = 0, exit = tMax;

    for (int axis = 0; axis < 3; ++axis)
    {
        const auto o = ray.origin[axis], d = ray.direction[axis], low = solid.box.min[axis], high = solid.box.max[axis];

        if (std::abs (d) >= 1e-12)
        {
            t = jmax (t, jmin ((low - o) / d, (high - o) / d));
            exit = jmin (exit, jmax ((low - o) / d, (high - o) / d));
        }
        else if (o < low || o > high)
        {
            return -1;
        }
    }

    if (t > exit)
        return -1;

    const auto& raster = *solid.texture;
    const auto pixelAt = [&] (double along) { return raster.toPixels (ray.at (along)); };
    const auto isCovered = [&] (double along)
    { return raster.coverageAt (pixelAt (along).x, pixelAt (along).y) >= 0.5; };

    if (solid.boxOnly || isCovered (t))
        return t;

    const auto speed = raster.pixelsPerMm * std::sqrt (square (ray.direction.x) + square (ray.direction.y));
    auto before = t;

    while (raster.distanceAt (pixelAt (t)) > 0 || ! isCovered (t))
    {
        const auto distance = raster.distanceAt (pixelAt (t));
        before = t;
        t += (distance > 0 ? jmax (0.9 * distance - 1, 0.7) : 0.5) / speed;

        if (speed < 1e-9 || t > exit)
            return -1;
    }

    for (int i = 0; i < 6; ++i)
        (isCovered ((before + t) / 2) ? t : before) = (before + t) / 2;

    return t;
}
}

TEST (RenderBasics, HashesAndSamples)
{
    EXPECT_EQ (hashMix (1), 0xed345605u);
    EXPECT_EQ (cellHash (3, (uint32) -2), 0x9938328du);
    EXPECT_EQ (ditherHash (5, 9), 0xe662fb73u);
    EXPECT_EQ (valueNoise (3, -2), (0x9938328du >> 8) / 16777216.0);
    EXPECT_EQ (radicalInverse (6), 0.375);
    EXPECT_EQ (radicalInverse (0x80000001), 0.5 + 1 / 4294967296.0);

    for (double turns = 0; turns <= 1; turns += 0.000731)
    {
        ASSERT_NEAR (unitCircle (turns).x, std::cos (twoPi * turns), 2e-15);
        ASSERT_NEAR (unitCircle (turns).y, std::sin (twoPi * turns), 2e-15);
    }
}

TEST (Raster, HoldsCoverageDistancesAndColours)
{
    const auto raster = makePieceRaster (rectangle (10, 20, 5, 4), rectangle (10, 20, 1, 4), Colours::white, 2, {});
    prepareRaster (*raster, {});

    EXPECT_EQ (raster->width, 16);
    EXPECT_EQ (raster->height, 14);
    EXPECT_EQ (raster->originX, 8.5);
    EXPECT_EQ (raster->coverageAt (3, 7), 0.5);
    EXPECT_EQ (raster->coverageAt (-50, 7), 0);

    // Three steps straight, three diagonally (12 thirds), none, and a knight's move (7 thirds).
    EXPECT_EQ (raster->distanceAt ({ 0, 7 }), 3);
    EXPECT_EQ (raster->distanceAt ({ 15, 13 }), 4);
    EXPECT_EQ (raster->distanceAt ({ 5, 5 }), 0);
    EXPECT_EQ (raster->distanceAt ({ 1, 2 }), 2);

    // A fifth is engraved: 0x32 over white at three quarters is 101, in linear light 0.13.
    EXPECT_NEAR (raster->colourAt ({ 4, 7 }).r, 0.13, 0.005);
    EXPECT_NEAR (raster->meanColour.r, 0.8 + 0.2 * 0.13, 0.002);
}

TEST (Raster, APictureGoesOnMirroredBeyondItsEdges)
{
    Image stripes (Image::ARGB, 2, 7, true);
    stripes.clear (stripes.getBounds(), Colours::black);
    stripes.clear ({ 2, 1 }, Colours::white);
    const auto raster = makePieceRaster (rectangle (0, -14, 4, 300), {}, FillType (stripes, {}), 1, {});

    // Long enough to be painted in several bands.
    for (int y = 0; y < 300; ++y)
        ASSERT_NEAR (raster->luminanceAt (4, y + 3), y % 14 == 0 || y % 14 == 13 ? 1 : 0, 0.01) << y;
}

TEST (Raster, OfAVeryLargePieceIsLimited)
{
    EXPECT_EQ (makePieceRaster (rectangle (0, 0, 4000, 5), {}, Colours::red, 2, {})->pixelsPerMm, 2);

    const auto raster = makePieceRaster (rectangle (0.3f, 0, 10000, 5), {}, Colours::red, 2, {});
    EXPECT_LE (raster->width, 8192);
    EXPECT_TRUE (raster->covers (raster->toPixels ({ 9999, 2, 0 })));
    EXPECT_FALSE (raster->covers (raster->toPixels ({ 10002, 2, 0 })));
    EXPECT_LE (makeSideRaster (Colours::red, 10000, 5, 2, {})->width, 8192);
}

TEST (PieceSolid, IsMetOnItsFacesAndAlongItsOutline)
{
    auto ring = rectangle (0, 0, 40, 40);
    ring.addEllipse (10, 10, 20, 20);
    ring.setUsingNonZeroWinding (false);
    const PieceSolid solid (makePieceRaster (ring, {}, Colours::white, 10, {}), 2, 5);
    prepareRaster (*solid.texture, {});

    double t;
    Vec3 normal;
    ASSERT_TRUE (solid.intersect ({ { 5, 5, 9 }, { 0, 0, -1 } }, farAway, t, &normal));
    EXPECT_EQ (t, 4);
    EXPECT_EQ (normal.z, 1);

    ASSERT_TRUE (solid.intersect ({ { 20, 20, 3 }, { 0.6, 0.8, 0 } }, farAway, t, &normal));
    EXPECT_NEAR (t, 10, 0.07);
    EXPECT_LT (dot (normal, { 0.6, 0.8, 0 }), -0.98);

    EXPECT_FALSE (solid.intersect ({ { 20, 20, 3 }, { 0.6, 0.8, 0 } }, 9.5, t));
    EXPECT_FALSE (solid.intersect ({ { 20, 20, 9 }, { 0, 0, -1 } }, farAway, t));
    EXPECT_FALSE (solid.intersect ({ { 20, 20, 3 }, { 0.6, 0, 0.8 } }, farAway, t)) << "it leaves the slab first";
}

TEST (SolidGroup, AnswersExactlyAsEachSolidInTurn)
{
    const ExamplePiece example { 18, 80, 60 };
    KelvaneBoxScene scene;
    auto pieces = example.makeBox (scene);
    pieces.push_back (pieces[3]); // met at the very same distance as its twin
    pieces.push_back (pieces[5]);
    pieces.back().outline.applyTransform (AffineTransform::translation (0.1f, 0.1f)); // and within one step
    scene.leftovers = example.makeLeftovers (3);

    const auto prepared = prepareLitBox (pieces, scene, 200, 1, true);
    const auto& state = *prepared->litBox;
    prepareTextures (state.pieces, {});
    ASSERT_GT (state.firstGroupCount, 32);
    Random random (1);
    int numHits = 0, numOnOffcuts = 0;

    for (int i = 0; i < 60000; ++i)
    {
        auto ray = randomRay (random, 70);
        ray.origin = ray.origin + Vec3 { 40, 0, 70 } - ray.direction * (i % 5 == 0 ? 3000 : 0);

        if (i % 7 == 0)
            ray.direction = i % 2 == 0 ? Vec3 { 0, 0, -1 } : Vec3 { 0, 1, 0 };

        SceneHit expected, hit;
        const auto reach = 60 * random.nextDouble();
        bool blocked = false;

        for (const auto& solid : state.pieces)
        {
            blocked = blocked || marchPlainly (solid, ray, reach) >= 0;

            if (const auto t = marchPlainly (solid, ray, expected.t); t >= 0)
                expected = { t, {}, {}, &solid };
        }

        state.hitPieces (ray, hit);
        ASSERT_EQ (hit.piece, expected.piece) << i;
        ASSERT_EQ (hit.t, expected.t) << i;
        ASSERT_EQ (state.anyPieceBlocks (ray, reach), blocked) << i;
        numHits += hit.piece != nullptr;
        numOnOffcuts += hit.piece != nullptr && hit.piece->transformed;
    }

    EXPECT_GT (numHits, 10000);
    EXPECT_GT (numOnOffcuts, 20);
}

TEST (TriangleMesh, AgreesWithEmbree)
{
    Random random (2);

    for (const auto& [count, size] :
         { std::pair (1, 300.0), { 5, 200.0 }, { 9, 150.0 }, { 333, 40.0 }, { 20000, 8.0 } })
    {
        const auto mesh = randomMesh (random, count, size);
        const EmbreeMesh embree (mesh);
        int numHits = 0, numDifferent = 0;

        for (int i = 0; i < 20000; ++i)
        {
            const auto ray = randomRay (random, 120);
            const auto tMax = i % 2 == 0 ? farAway : 80;
            const auto expected = embree.intersect (ray, tMax);
            MeshHit hit;
            const bool found = mesh.intersect (ray, tMax, &hit);
            ASSERT_EQ (mesh.intersect (ray, tMax), found);

            numHits += found;
            numDifferent += hit.triangle != expected.triangle
                            || (found
                                && jmax (std::abs (hit.t - expected.t), std::abs (hit.u - expected.u),
                                         std::abs (hit.v - expected.v))
                                       > 0.01);
        }

        EXPECT_GT (numHits, 100) << count;
        EXPECT_LE (numDifferent, 2) << count; // Embree's floats may fall on the other side of an edge
    }
}

TEST (TriangleMesh, SplitsInHalvesAndIsCutByMasks)
{
    Random random (3);
    const auto five = randomMesh (random, 5, 10);
    ASSERT_EQ (five.nodes.size(), 3u);
    EXPECT_EQ (five.nodes[1].count, 2);
    EXPECT_EQ (five.nodes[2].count, 3);
    EXPECT_FALSE (randomMesh (random, 0, 10).intersect ({ {}, { 0, 0, 1 } }, farAway));

    TriangleMesh mesh;
    mesh.masks.push_back ({ 2, 2, { 255, 0, 255, 0 } });
    mesh.triangles.push_back (
        { { { 0, 0, 0 } }, { { 4, 0, 0 }, {}, 0, { 4, 0 } }, { { 0, 4, 0 }, {}, 0, { 0, 4 } }, { {}, true, 0 } });
    mesh.build();

    const auto hitsFrom = [&] (Vec3 origin) { return mesh.intersect ({ origin, { 0, 0, -1 } }, farAway); };
    EXPECT_TRUE (hitsFrom ({ 1, 1, 5 }));
    EXPECT_FALSE (hitsFrom ({ 1.01, 1, 5 }));
    EXPECT_FALSE (hitsFrom ({ 0.5, 1, 0.00005 }));
}
