#include "Pictures.h"

#include "dormant/shading/relief/PerspectiveWarp.h"
#include "dormant/shading/relief/SxShading.h"

namespace
{
/** A square of 10 pixels around (64.5, 29.5), 2 high, that floats 20 above the ground. Its light stands to the right at
    45 degrees, so that its shadow lies 20 + 2 * 3.5 pixels to the left. */
struct CastShadows : testing::Test
{
    CastShadows()
    {
        auto& light = *shading.lights[0];
        light.lightDirection = { 0, (0.5f - 0.35f) / 0.65f };
        light.shadowHeight = 20;
        light.shadowRadius = 0;
        light.shadowStrength = 1;
    }

    SxRef<SxImageRgbaBytes> cast (bool supersample, const SxRect* rect = nullptr) const
    {
        auto picture = plainPicture (120, 60, opaque (200));
        picture->multiplyAlphaByMask (*square);
        shading.renderCastShadows (*picture, nullptr, heights, rect, 1, 1, supersample);
        return picture;
    }

    SxShading shading;
    const SxRef<SxImageAlphaByte> square = boxMask (120, 60, { 60, 25, 10, 10 });
    const SxFloatPlane heights { 120, 60, 2.0f };
};
}

TEST (PerspectiveWarp, PullsPixelsTowardsTheCentreByTheirHeight)
{
    const auto ramps = drawPicture (100, 100, [] (int x, int y) { return opaque (2 * x, 2 * y, 0); });
    SxFloatPlane heights (100, 100, 25 / 2.75f / (100.0f / 1024)); // halves every distance
    pixelAt (heights, 10, 10) = 0;
    SxMaterial material;
    material.prepare (&heights, true);

    SxImageRgbaBytes plain (*ramps), central (*ramps), aside (*ramps), band (*ramps);
    warpImageByMaterialBulge (plain, heights, material);
    EXPECT_TRUE (plain.equals (*ramps));

    material.bulge = 1;
    warpImageByMaterialBulge (central, heights, material);
    warpImageAround (aside, heights, material, { 10, 80 });
    warpImageRows (*ramps, band, heights, material, { 10, 80 }, { 0, 20, 99, 20 });
    EXPECT_LE (largestGap (central.getPixel (90, 20), opaque (140, 70, 0)), 1);
    EXPECT_LE (largestGap (aside.getPixel (90, 20), opaque (100, 100, 0)), 1);
    EXPECT_EQ (central.getPixel (10, 10), opaque (20, 20, 0));
    EXPECT_EQ (band.getPixel (90, 20), aside.getPixel (90, 20));
    EXPECT_EQ (band.getPixel (90, 21), ramps->getPixel (90, 21));
}

TEST_F (CastShadows, HaveTheObjectsAreaAtAKnownDistanceAndSide)
{
    for (bool supersample : { false, true })
    {
        const auto picture = cast (supersample);
        Point<double> moment;
        double area = 0;

        forEachPositionInOrder (areaOf (nullptr, *picture),
                                [&] (int x, int y)
                                {
                                    const double share =
                                        pixelAt (*square, x, y) != 0 ? 0 : picture->getPixel (x, y).alpha / 255.0;
                                    moment += Point (x, y).toDouble() * share;
                                    area += share;
                                });

        EXPECT_NEAR (area, 100, 4);
        EXPECT_NEAR (moment.x / area, 37.5, supersample ? 0.4 : 1.1);
        EXPECT_NEAR (moment.y / area, 29.5, 0.1);
        EXPECT_EQ (picture->getPixel (37, 29), opaque (0));
        EXPECT_EQ (picture->getPixel (60, 25), opaque (200));
    }
}

TEST_F (CastShadows, AddUpStayInsideARectangleAndNeedAnObject)
{
    auto& second = *shading.lights.emplace_back (std::make_unique<SxLight> (*shading.lights[0]));
    second.lightDirection.azimuth = 0.5f;
    second.shadowColor = opaque (0, 0, 250);
    second.shadowStrength = 0.5f;

    const SxRect rightHalf (60, 0, 119, 59);
    EXPECT_EQ (cast (true)->getPixel (37, 29), opaque (0));
    EXPECT_LE (largestGap (cast (true, &rightHalf)->getPixel (91, 29), SxRgbaPixel (127, 0, 0, 250)), 1);
    EXPECT_EQ (cast (true, &rightHalf)->getPixel (37, 29).alpha, 0);

    // A silhouette cuts the picture away where its shadow falls.
    const auto picture = plainPicture (120, 60, opaque (200));
    shading.renderCastShadows (*picture, boxMask (120, 60, {}).get(), heights, nullptr, 1, 1, true);
    EXPECT_TRUE (picture->equals (*plainPicture (120, 60, opaque (200))));
    shading.renderCastShadows (*picture, square.get(), heights, nullptr, 1, 1, true);
    EXPECT_EQ (picture->getPixel (37, 29), opaque (0));
}

TEST_F (CastShadows, BoundsReachAsFarAsShadowAndBlur)
{
    // 20 + 2 * 10.25 to the left, and a margin of 7.
    SxRect out, region (60, 25, 69, 34);
    EXPECT_EQ (shading.castShadowBounds (out, region, heights, 1, 1.025f), SxRect (12, 18, 76, 42));

    shading.clearLights();
    region = kUnsetRect;
    EXPECT_EQ (shading.castShadowBounds (out, region, heights, 1, 1), SxRect (0, 0, 119, 59));
}

TEST (DropShadows, AreMovedCopiesOfTheMask)
{
    const auto dot = maskOf ({ 0, 255, 0, 0 });
    const std::vector paper (4, opaque (255));
    const SxRgbaPixel shade (128, 0, 0, 0);
    const float position[] = { 1, 0 };

    EXPECT_EQ (coloured (paper, [&] (auto& p) { p.drawMaskShadow (*dot, shade, 0, 2.9f, 0); }),
               (std::vector { opaque (255), opaque (255), opaque (255), opaque (127) }));
    EXPECT_EQ (coloured (paper, [&] (auto& p) { p.drawPlacedMaskShadow (*dot, shade, 0, 2, 0, position); }),
               (std::vector { opaque (255), opaque (255), opaque (127), opaque (255) }));
    EXPECT_EQ (coloured (paper, [&] (auto& p) { p.drawMaskShadow (*dot, shade, 0, 1.0e30f, 0); }), paper);
    EXPECT_EQ (coloured ({ opaque (9), opaque (9), {}, {} }, [&] (auto& p) { p.drawShadowBehind (shade, 0, 1, 0); }),
               (std::vector { opaque (9), opaque (9), shade, SxRgbaPixel() }));
}

TEST (DropShadows, TwoPartialRedrawsMakeTheWhole)
{
    const auto shape = boxMask (40, 30, { 8, 6, 14, 12 });
    const auto whole = plainPicture (40, 30, opaque (255)), halves = plainPicture (40, 30, opaque (255));
    whole->drawMaskShadow (*shape, opaque (0), 3, 4, 2);

    for (SxRect half : { SxRect (0, 0, 24, 29), SxRect (25, 0, 39, 29) })
        halves->drawMaskShadow (*shape, opaque (0), 3, 4, 2, &half);

    // Two boxes of 5 leave 15 of 25 parts on the last column.
    EXPECT_NEAR (whole->getPixel (25, 13).red, 102, 1);
    EXPECT_TRUE (halves->equals (*whole));
}
