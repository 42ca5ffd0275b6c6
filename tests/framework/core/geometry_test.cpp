#include "framework/core/SxEllipseShape.h"
#include "framework/core/SxPlacement.h"
#include "framework/core/SxPropertySet.h"
#include "framework/core/SxQuadTransform.h"

#include <complex>

#include <gtest/gtest.h>

namespace
{
void expectPoint (const SxPoint& p, double x, double y, double tolerance = 1.0e-3)
{
    EXPECT_NEAR (p.x, x, tolerance);
    EXPECT_NEAR (p.y, y, tolerance);
}

void expectRect (const SxRect& r, SxRect expected)
{
    EXPECT_TRUE (r == expected) << r.left << " " << r.top << " " << r.right << " " << r.bottom;
}

SxTransform quad (float x, float y, float width, float height, double angle = 0)
{
    SxTransform t ({ x, y }, angle, { width, height });
    t.updateCorners();
    return t;
}
}

TEST (SxPoint, fitsPositionsAndSizesIntoAnotherCanvas)
{
    struct
    {
        int mode;
        SxPoint from, to;
    } cases[] = { { 1, { 10, 10 }, { 20, 10 } }, { 2, { 10, 10 }, { 20, 20 } },     { 3, { 100, 100 }, { 100, 100 } },
                  { 4, { 0, 0 }, { 50, 0 } },    { 4, { 100, 100 }, { 150, 100 } }, { 7, { 3, 4 }, { 3, 4 } } };

    for (auto& c : cases)
    {
        auto p = c.from;
        p.scaleForFit ({ 200, 100 }, { 100, 100 }, c.mode);
        expectPoint (p, c.to.x, c.to.y);
    }
}

TEST (SxRect, knowsWhenItCoversNothing)
{
    EXPECT_TRUE (kUnsetRect.isUnset());
    EXPECT_TRUE (SxRect (0, 0, 0, 0).isUnset());
    EXPECT_FALSE (SxRect (0, 0, 0, 1).isUnset());
    EXPECT_FALSE (kUnsetRect.containsInclusive ({ 0, 0 }));
    EXPECT_TRUE (SxRect (0, 0, 9, 9).containsInclusive ({ 9, 9 }));
    EXPECT_FALSE (SxRect (0, 0, 9, 9).containsInclusive ({ 9.01f, 9 }));

    auto r = kUnsetRect;
    r.expandToInclude ({ 3, 4 });
    expectRect (r, { 3, 4, 3, 4 });
    r = {};
    r.expandToInclude ({ 3, 4 });
    expectRect (r, { 0, 0, 3, 4 });

    r = {};
    EXPECT_TRUE (r.clipTo ({ 1, 2, 3, 4 }));
    expectRect (r, { 1, 2, 3, 4 });
    r = { 20, 2, 30, 5 };
    EXPECT_FALSE (r.clipTo ({ 0, 0, 9, 9 }));
    expectRect (r, { 9, 2, 9, 5 });
}

TEST (SxSegment, crossesInWholeNumbers)
{
    struct
    {
        SxSegment a, b;
        bool crosses;
        SxPoint at;
    } cases[] = {
        { { { 0, 0 }, { 10, 10 } }, { { 0, 10 }, { 10, 0 } }, true, { 5, 5 } },
        { { { 0, 0 }, { 10, 0 } }, { { 0, 1 }, { 10, 1 } }, false, {} },
        { { { 0, 0 }, { 10, 0 } }, { { 10, 0 }, { 10, 5 } }, true, { 10, 0 } },
        { { { 0.9f, -0.9f }, { 10, 0 } }, { { 0, 0 }, { 0, 5 } }, true, { 0, 0 } },
        { { { 0, 0 }, { 10, 0 } }, { { 5, 0 }, { 15, 0 } }, false, {} }, // along each other
    };

    for (auto& c : cases)
    {
        SxPoint at (-1, -1);
        EXPECT_EQ (c.a.intersect (c.b, at), c.crosses);
        c.crosses ? expectPoint (at, c.at.x, c.at.y) : expectPoint (at, -1, -1);
    }

    const SxSegment base ({ 0, 0 }, { 10, 0 });
    EXPECT_EQ (base.distanceToSegment ({ { 100000, 0 }, { 100000, 9 } }), 65535);
    EXPECT_EQ (base.distanceToSegment ({ { 5, 3 }, { 5, 30 } }), 3);
    EXPECT_EQ (base.distanceToPoint ({ 13, 4 }), 5);

    SxPoint border;
    EXPECT_TRUE (SxRect (0, 0, 9, 9).intersectSegment ({ { 4, 4 }, { 4, 50 } }, border));
    expectPoint (border, 4, 9);
}

TEST (SxTransform, placesAndCoversAQuad)
{
    const auto t = quad (50, 50, 100, 100);
    const SxPoint corners[] = { { 0, 0 }, { 0, 100 }, { 100, 0 }, { 100, 100 } };

    for (int i = 0; i < 4; ++i)
        expectPoint (t.corners[i], corners[i].x, corners[i].y);

    expectRect (t.getPixelBounds(), { 0, 0, 99, 99 });

    struct
    {
        float x, y;
        bool feather;
        float coverage;
    } cases[] = { { 99.5f, 50, true, 1 },         { 100, 50, true, 0 },     { 100, 50, false, 0 },
                  { 100.5f, 50, true, 0.5f },     { 100.5f, 50, false, 0 }, { 101, 50, true, 0 },
                  { 100.5f, 100.5f, true, 0.25f } };

    for (auto& c : cases)
        EXPECT_NEAR (t.coverageAt (c.x, c.y, c.feather), c.coverage, 1.0e-4) << c.x << " " << c.y;

    // Positive angles turn counter-clockwise on the screen: the top left corner goes to the bottom left.
    expectPoint (quad (0, 0, 40, 20, MathConstants<double>::halfPi).corners[0], -10, 20);
}

TEST (SxTransform, mapsBothWays)
{
    Random random (5);
    const auto between = [&] (double low, double high) { return low + random.nextDouble() * (high - low); };

    for (int i = 0; i < 300; ++i)
    {
        const auto x = between (-500, 4000), y = between (-500, 4000), w = between (20, 3000), h = between (20, 3000);
        const auto angle = between (-7, 7), u = between (-0.5, 1.5), v = between (-0.5, 1.5);
        const auto t = quad ((float) x, (float) y, (float) w, (float) h, angle);

        // The same place by complex numbers: the local offset turned by -angle, since y grows downwards.
        const auto place = std::complex<double> (x, y)
                           + std::complex<double> ((u - 0.5) * w, (v - 0.5) * h) * std::polar (1.0, -angle);

        SxPoint p ((float) u, (float) v);
        t.mapFromLocal (p);
        expectPoint (p, place.real(), place.imag(), 0.01);
        t.mapToLocal (p);
        expectPoint (p, u, v, 0.001);
    }
}

TEST (SxTransform, followsDraggedHandles)
{
    struct
    {
        int handle;
        SxPoint to;
        bool constrain, keepCentre;
        SxPoint scale, centre;
    } cases[] = {
        { 3, { 150, 150 }, false, false, { 150, 150 }, { 75, 75 } },
        { 3, { 150, 120 }, true, false, { 150, 150 }, { 75, 75 } },
        { 3, { 5, 5 }, false, false, { 15, 15 }, { 7.5f, 7.5f } },
        { 3, { 150, 150 }, false, true, { 150, 150 }, { 50, 50 } },
        { 0, { -20, 10 }, false, false, { 120, 90 }, { 40, 55 } },
        { 7, { 120, 50 }, false, false, { 120, 100 }, { 60, 50 } },
        { 7, { 120, 50 }, true, false, { 140, 100 }, { 50, 50 } },
        { 4, { 0, -30 }, false, false, { 100, 130 }, { 50, 35 } },
    };

    for (auto& c : cases)
    {
        auto t = quad (50, 50, 100, 100);
        t.moveHandle (c.handle, c.to, c.constrain, c.keepCentre, { 15, 15 });
        expectPoint (t.scale, c.scale.x, c.scale.y);
        expectPoint (t.center, c.centre.x, c.centre.y);
    }

    // On a turned quad the dragged corner follows the pointer and the opposite one stays.
    for (int handle = 0; handle < 4; ++handle)
    {
        auto t = quad (300, 200, 200, 120, 0.7);
        const auto anchor = t.corners[3 - handle];
        const SxPoint target (t.corners[handle].x + 3, t.corners[handle].y - 2);
        t.moveHandle (handle, target, false, false, { 1, 1 });
        t.updateCorners();
        expectPoint (t.corners[handle], target.x, target.y);
        expectPoint (t.corners[3 - handle], anchor.x, anchor.y);
    }
}

TEST (SxTransform, tellsWhatOverlaps)
{
    const auto square = quad (50, 50, 100, 100);
    const auto turned = quad (50, 50, 100, 100, MathConstants<double>::pi / 4);

    EXPECT_TRUE (turned.intersectsRect ({ 0, 0, 100, 100 })); // borders cross eight times, no corner inside the other
    EXPECT_TRUE (square.intersectsRect ({ 40, 40, 60, 60 }));
    EXPECT_TRUE (square.intersectsRect ({ -10, -10, 300, 300 }));
    EXPECT_FALSE (square.intersectsRect ({ 200, 0, 300, 100 }));

    EXPECT_TRUE (square.overlaps (turned));
    EXPECT_TRUE (square.overlaps (quad (50, 50, 10, 10)));
    EXPECT_FALSE (square.overlaps (quad (200, 50, 90, 90)));
    expectRect (square.intersectionBounds (quad (100, 100, 100, 60)), { 50, 70, 100, 100 });
    expectRect (square.intersectionBounds (quad (500, 100, 100, 60)), kUnsetRect);
    expectRect (square.intersectionBounds (quad (1.0e30f, 0, 100, 60)), kUnsetRect);
}

TEST (SxTransform, staysPutInAFrameThatMoves)
{
    const auto oldFrame = quad (50, 50, 100, 100), newFrame = quad (150, 100, 200, 200, 0.5);
    auto t = quad (50, 30, 60, 20), tall = quad (50, 30, 20, 60);

    for (auto* q : { &t, &tall })
    {
        const auto old = q->scale;
        q->remapBetween (newFrame, oldFrame);
        expectPoint (q->center, 150 - 40 * std::sin (0.5), 100 - 40 * std::cos (0.5), 0.01);
        expectPoint (q->scale, old.x * 2, old.y * 2, 0.01);
        EXPECT_NEAR (q->orientation, 0.5, 1.0e-4);
    }
}

TEST (SxPlacement, comesBackOnAnotherCanvas)
{
    struct
    {
        int mode;
        SxPoint canvas, centre, scale;
    } cases[] = { { 1, { 4000, 2000 }, { 2000, 1000 }, { 800, 400 } },
                  { 3, { 1000, 1000 }, { 500, 500 }, { 200, 100 } } };

    for (auto& c : cases)
    {
        SxPlacement placement ({ 1000, 500 }, { 400, 200 }, 0.25), loaded;
        placement.isSelected = true;
        SxPropertySet set;
        placement.save (set, "item", { 2000, 1000 }, c.mode);
        loaded.load (set, "item", c.canvas, c.mode);
        expectPoint (loaded.center, c.centre.x, c.centre.y);
        expectPoint (loaded.scale, c.scale.x, c.scale.y);
        EXPECT_EQ (loaded.orientation, 0.25);
        EXPECT_TRUE (loaded.isSelected);

        const auto child = set.getPropertySetValue ("item");
        EXPECT_EQ (child.getValue ("transform.center.x"), c.mode == 1 ? "500" : "1000");
        EXPECT_EQ (child.getValue ("origImageSize.x"), "2000");

        loaded.load (set, "missing", c.canvas, c.mode);
        expectPoint (loaded.corners[3], 0, 0);
        EXPECT_FALSE (loaded.isSelected);
    }

    SxPlacement placement ({ 10, 20 }, { 5, 6 }, 0.1);
    placement.remap (quad (80, 40, 100, 100), quad (50, 50, 100, 100));
    expectPoint (placement.center, 40, 10);
    expectPoint (placement.scale, 5, 6);
}

TEST (SxSegment, savesItsEnds)
{
    SxSegment segment ({ 1.5f, -2 }, { 3, 4 }), loaded ({ 9, 9 }, { 9, 9 });
    SxPropertySet set;
    loaded.load (set, "line");
    expectPoint (loaded.mPt1, 9, 9);
    segment.save (set, "line");
    loaded.load (set, "line");
    expectPoint (loaded.mPt1, 1.5, -2);
    expectPoint (loaded.mPt2, 3, 4);
}

TEST (SxEllipseShape, mapsAndContains)
{
    SxEllipseShape e;
    e.center = { 10, 20 };
    e.radius = { 5, 2 };
    e.updateAngleCache();
    SxPoint p (1, 1);
    e.mapFromUnit (p);
    expectPoint (p, 15, 22);
    e.mapToUnit (p);
    expectPoint (p, 1, 1);
    EXPECT_NEAR (e.normalisedDistance ({ 15, 20 }), 1, 1.0e-6);
    EXPECT_FALSE (e.containsPoint ({ 15, 20 }));
    EXPECT_TRUE (e.containsPoint ({ 14.9f, 20 }));
    expectRect (e.getPixelBounds(), { 5, 18, 14, 21 });
    expectPoint (e.getHandlePosition (0), 10, 18);
    expectPoint (e.getHandlePosition (4), 0, 0);

    e.angle = MathConstants<double>::halfPi;
    e.updateAngleCache();
    expectPoint (e.getHandlePosition (1), 10, 25);
    expectPoint (e.pointAtAngle (0), 10, 25);
    p = { 10, 25 };
    e.mapToUnit (p);
    expectPoint (p, 1, 0);
}

TEST (SxQuadTransform, mapsFreeCorners)
{
    SxQuadTransform t ({ 0, 0 }, { 0, 50 }, { 100, 0 }, { 100, 50 });
    t.localSize = { 200, 100 };
    SxPoint p (50, 25);
    t.mapToLocal (p);
    expectPoint (p, 100, 50);
    t.mapFromLocal (p);
    expectPoint (p, 50, 25);
    expectPoint (t.getCentre(), 50, 25);

    // A general quad: the corners keep their places along the top edge.
    t = SxQuadTransform ({ 0, 0 }, { 10, 50 }, { 100, 0 }, { 120, 80 });
    for (auto& c : { std::make_pair (0, 0.0f), { 1, 0.0f }, { 2, 1.0f }, { 3, 1.0f } })
    {
        p = t.getCorner (c.first);
        t.mapToLocal (p);
        EXPECT_NEAR (p.x, c.second, 1.0e-4) << c.first;
    }
}

TEST (SxPoint, turnsAndMeasures)
{
    EXPECT_FLOAT_EQ (pointLineDistance ({ 1, 6 }, { 1, 1 }, { 5, 4 }), 4);
    expectPoint (perpendicular ({ 3, 4 }, true), 4, -3);
    expectPoint (perpendicular ({ 3, 4 }, false), -4, 3);

    SxPoint p (3, 1);
    rotatePointAround (p, MathConstants<float>::halfPi, { 1, 1 });
    expectPoint (p, 1, 3);
    rotatePoint (p, MathConstants<float>::halfPi);
    expectPoint (p, -3, 1);

    SxEllipseShape ellipse;
    ellipse.radius = { 7, 1 };
    EXPECT_NEAR (ellipse.radiusAtAngle (MathConstants<double>::pi / 4), 5, 1.0e-5);
}

TEST (SxPoint, isDrawnFromEverySideOfABorder)
{
    std::set<int> sides;

    for (int i = 0; i < 200; ++i)
    {
        SxPoint p;
        randomPointOnRectBorder ({ 10, 20, 39, 29 }, p);
        ASSERT_TRUE (p.x >= 0 && p.x <= 30 && p.y >= 0 && p.y <= 10);
        sides.insert (p.y == 0 ? 0 : p.x == 30 ? 1 : p.y == 10 ? 2 : p.x == 0 ? 3 : -1);
    }

    EXPECT_EQ (sides, (std::set<int> { 0, 1, 2, 3 }));
}

TEST (SxPoint, polygonsOverlapUnlessAProjectionPartsThem)
{
    const auto square = [] (float x, float y) {
        return std::vector<SxPoint> { { x, y }, { x + 10, y }, { x + 10, y + 10 }, { x, y + 10 } };
    };

    for (auto [x, y, overlaps] : { std::tuple (5, 5, true), { 10, 0, true }, { 11, 0, false }, { 0, -11, false } })
        EXPECT_EQ (polygonProjectionsOverlap (square (0, 0), square ((float) x, (float) y)), overlaps) << x << " " << y;
}

TEST (SxQuadTransform, followsCornersThatAreSet)
{
    SxQuadTransform t ({ 0, 0 }, { 0, 50 }, { 100, 0 }, { 100, 50 });
    EXPECT_TRUE (t.containsAxisAligned ({ 100, 50 }));
    EXPECT_FALSE (t.containsAxisAligned ({ 150, 25 }));

    t.setCorner (2, { 200, 0 });
    t.setCorner (3, { 200, 50 });
    t.updateInverse();
    SxPoint p (150, 25);
    EXPECT_TRUE (t.containsAxisAligned (p));
    t.mapToLocal (p);
    expectPoint (p, 0.75, 0.5);
}
