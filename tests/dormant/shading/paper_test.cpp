#include "Pictures.h"

#include "dormant/shading/paper/BevelBorder.h"
#include "dormant/shading/paper/BevelProfiles.h"
#include "dormant/shading/paper/PaintLooks.h"
#include "dormant/shading/paper/PaperCreases.h"
#include "support/TestPack.h"

namespace
{
/** A grey square of 60 pixels in 100, with a border of a lighter grey, on blue. */
struct Bevel : testing::Test
{
    void render (int style, SxShading* shading = nullptr, float width = 0)
    {
        dest = plainPicture (100, 100, ground);
        mask = boxMask (100, 100, { 20, 20, 60, 60 });
        renderBevelBorder (*dest, *plainPicture (100, 100, opaque (50)), *mask, &heights, &border, width, 0.5f,
                           opaque (140), 1, style, 3, 1, true, shading, 0);
    }

    const SxRgbaPixel ground = opaque (0, 0, 99);
    SxRef<SxImageRgbaBytes> dest;
    SxRef<SxImageAlphaByte> mask;
    SxImageAlphaByte border { 100, 100 };
    SxFloatPlane heights { 100, 100, -1.0f };
};

SxCreaseData smoothCrease (int type, float width)
{
    SxCreaseData crease;
    crease.mCreaseType = type;
    crease.mWidth = width;
    crease.mDepth = 1;
    crease.mWayup = 1;
    crease.mUneven = crease.mBumps = 0;
    return crease;
}
}

TEST (PaperTexture, WearsAlphaAndMasksAway)
{
    const auto worn = [] (const Levels& texture, float strength, bool soft)
    {
        const auto picture = plainPicture (5, 1, opaque (7));
        SxImageRgbaBytes::applyPaperTexture (*picture, *picture, *maskOf (texture), 1, strength, soft);
        return alphasOf (*picture);
    };

    EXPECT_EQ (worn ({ 255, 62, 63, 159 }, 0.75f, true), (Levels { 255, 0, 0, 127, 255 }));
    EXPECT_EQ (worn ({ 126, 190, 255 }, 0.5f, false), (Levels { 0, 126, 255, 0, 126 }));
    EXPECT_EQ (worn ({ 0 }, 1, false), Levels (5, 255));

    const auto texture = maskOf ({ 0, 51, 255 });
    EXPECT_EQ (filtered (Levels (4, 201), [&] (auto& m) { m.applyPaperTexture (*texture, 1, 0.75f, true, 0.5f); }),
               (Levels { 100, 120, 201, 100 }));
    EXPECT_EQ (filtered (Levels (3, 201), [&] (auto& m) { m.applyPaperTexture (*texture, 1, 0, false, 0); }),
               Levels (3, 201));

    // White is 0.85, and 1 - 0.5 * 0.3 ^ (1 / 0.55) with the contrast.
    EXPECT_NEAR (filtered ({ 0, 0, 255 }, [&] (auto& m) { m.applyPaperTexture (*texture, 1, 0, false, 1); })[2], 240,
                 2);
}

TEST (ContrastLines, AreTheDarkLinesWithinTheLimit)
{
    const auto picture = greysOf (*drawMask (9, 2, [] (int x, int) { return x == 4 ? 20 : 200; }));
    picture->drawContrastLines (*picture, boxMask (9, 2, { 9, 1 }).get(), 2, 0, 0, 0, 0.5f);
    EXPECT_EQ (redsOf (*picture), levelsOf (*boxMask (9, 2, { 4, 0, 1, 1 })));
}

TEST (PaintLooks, TakeThePacksTexturesByTheSeed)
{
    const auto look = [] (int seed, const String& prefix)
    {
        const auto picture = plainPicture (32, 32, opaque (120));
        applyReliefTextures (*picture, seed, 0.5f, "Papers", prefix, 1);
        return redsOf (*picture);
    };

    const Levels untouched (32 * 32, 120);
    EXPECT_NE (look (1, "Gouche"), untouched);
    EXPECT_EQ (look (1, "Gouche"), look (1, "Gouche"));
    EXPECT_NE (look (1, "Gouche"), look (123456, "Gouche"));
    EXPECT_EQ (look (1, "Missing"), untouched);

    const auto flat = toPng (plainImage (4, 4, Colours::grey));
    const TestPack pack (
        { { "Papers",
            { { "Gouche1.png", flat }, { "Gouche2.png", flat }, { "Gouche3.png", flat }, { "Gouche4.png", flat } } } });
    EXPECT_EQ (look (1, "Gouche"), untouched);
}

TEST (PaintLooks, AWashIsOpaqueAndHasEdgesWhereColoursMeet)
{
    const auto picture = drawPicture (120, 40, [] (int x, int) { return x < 60 ? opaque (250) : SxRgbaPixel(); });
    const auto edges = applyWatercolorWash (*picture, *boxMask (5, 5, { 5, 5 }), 0.5f, 0.5f, 1, 0, false);
    EXPECT_LE (largestGap (picture->getPixel (10, 20), opaque (250)), 2);
    EXPECT_LE (largestGap (picture->getPixel (110, 20), opaque (127)), 2);

    const auto* row = edges->getRowPointer (20);
    EXPECT_EQ (std::pair (edges->width, edges->height), std::pair (120, 40));
    EXPECT_GT (*std::max_element (row + 50, row + 70), jmax (row[10], row[110]) + 50);
}

TEST (PaintLooks, GrainIsKeptUntilTheSizeChanges)
{
    const auto grain = [] (int width, int seed)
    { return filtered (Levels ((size_t) width), [=] (auto& m) { makePaperGrain (m, seed, 1); }); };
    const auto first = grain (300, 1);
    EXPECT_EQ (grain (300, 2), first);
    grain (7, 1);
    EXPECT_NE (grain (300, 2), first);
}

TEST_F (Bevel, AStraightBorderIsSixPixelsWide)
{
    render (SxBevelStyle::straight);
    EXPECT_EQ (levelsOf (*mask), levelsOf (*boxMask (100, 100, { 20, 20, 60, 60 })));
    EXPECT_EQ (std::tuple (dest->getPixel (19, 50), dest->getPixel (20, 50), dest->getPixel (50, 50)),
               std::tuple (ground, opaque (140), opaque (50)));
    EXPECT_NEAR ((double) std::count (border.getRowPointer (50), border.getRowPointer (51), 255), 12, 2);
    EXPECT_EQ (pixelAt (heights, 50, 50), -1);

    render (4);
    EXPECT_EQ (levelsOf (*mask), Levels (10000));
    EXPECT_EQ (levelsOf (border), Levels (10000));
    EXPECT_EQ (dest->getPixel (50, 50), ground);
}

TEST_F (Bevel, ACutoutReplacesThePictureAndScreensTheMask)
{
    mask = maskOf ({ 128, 255 });
    dest = rowOf ({ ground, ground });
    renderBevelBorder (*dest, *rowOf ({ opaque (9), { 0, 1, 2, 3 } }), *mask, nullptr, nullptr, 0, 0, {}, 0,
                       SxBevelStyle::plainCutout, 1, 1, true, nullptr, 0);
    EXPECT_EQ (pixelsIn (*dest), (std::vector<SxRgbaPixel> { { 128, 9, 9, 9 }, { 0, 1, 2, 3 } }));
    EXPECT_EQ (levelsOf (*mask), (Levels { 191, 0 }));
}

TEST_F (Bevel, TornLayersRiseToTheDepthAndAreLitFromTheLightsSide)
{
    const auto borderBrightness = [&] (const PixelArea& side)
    {
        double sum = 0, count = 0;
        forEachPositionInOrder (side,
                                [&] (int x, int y)
                                {
                                    const int share = pixelAt (border, x, y) / 255;
                                    sum += dest->getPixel (x, y).red * share;
                                    count += share;
                                });
        return sum / count;
    };

    const PixelArea sides[] = { { 70, 35, 99, 65 }, { 35, 70, 65, 99 }, { 0, 35, 30, 65 }, { 35, 0, 65, 30 } };

    for (int quarter = 0; quarter < 4; ++quarter)
    {
        SxShading shading;
        shading.lights[0]->lightDirection.azimuth = (float) quarter / 4;
        render (SxBevelStyle::tornLayers, &shading, 0.4f);
        EXPECT_GT (borderBrightness (sides[quarter]), borderBrightness (sides[(quarter + 2) % 4]) + 30) << quarter;
    }

    EXPECT_EQ (std::pair (pixelAt (heights, 50, 50), pixelAt (heights, 0, 0)), std::pair (3.0f, 0.0f));
    EXPECT_EQ (dest->getPixel (50, 50), opaque (50));
}

TEST (BevelProfiles, CutWhereTheRampPassesTheNoise)
{
    SxBevelRipInside inside (4, 2);
    SxBevelRipOutside outside (4, 2);
    const float noise = SxFractalNoise (4).sample (101, 100.5f);
    EXPECT_EQ (std::pair (inside.profile (noise, 24, 12, 1), outside.profile (noise, 24, 12, 1)),
               std::pair (0.0f, 1.0f));
    EXPECT_EQ (std::pair (inside.profile (noise + 0.001f, 24, 12, 1), outside.profile (noise - 0.001f, 24, 12, 1)),
               std::pair (1.0f, 0.0f));
}

TEST (Fibres, AreRoundedTaperedAndScatteredOverTheMask)
{
    SxImageRgbaBytes line (9, 3), thin (9, 1);
    line.drawTaperedSegment (opaque (5), 2, 1, 2, 1, 6, 1, 2, 1, 0);
    thin.drawTaperedSegment (opaque (5), 0, 0, 1, 1, 4, 0, 0, 1, 1);
    EXPECT_EQ (alphasOf (line), (Levels { 0,   74,  127, 127, 127, 127, 127, 74,  0,   0,   127, 255, 255, 255,
                                          255, 255, 127, 0,   0,   74,  127, 127, 127, 127, 127, 74,  0 }));
    EXPECT_EQ (alphasOf (thin), (Levels { 255, 191, 127, 63, 0, 0, 0, 0, 0 }));

    // Fibres of 8 pixels reach 4 from where they start, and their ends 1 more.
    SxImageRgbaBytes felt (60, 60);
    const auto colours = rowOf ({ opaque (200, 0, 0), opaque (0, 200, 0) });
    felt.scatterFibres (colours.get(), *boxMask (60, 60, { 10, 10, 15, 40 }), 1, 8, true, opaque (0), 1, 1);
    const auto bounds = felt.getOpaqueBounds (0);
    EXPECT_TRUE (bounds.left >= 5 && bounds.left < 10 && bounds.right > 24 && bounds.right <= 29);
    EXPECT_GT (felt.getPixel (17, 30).red, 150);
    EXPECT_EQ (felt.getPixel (17, 30).green, 0);
}

TEST (Creases, FollowTheirProfiles)
{
    const struct
    {
        int type;
        float width;
        int row; // the line lies in row 80
        float height, second;
    } cases[] = { { SxCreaseData::fold, 0, 83, 0.756f, 0.756f }, // 3.5 * (1 - 3 / 7.5) ^ 3
                  { SxCreaseData::fold, 0, 80, 3.26f, 3.26f },   // blunted by half the core, 0.0234
                  { SxCreaseData::fold, 0, 88, 0, 0 },
                  { SxCreaseData::crease, 0, 77, 0.098f, 0.098f }, // 0.7875 * (1 - 3 / 6) ^ 3
                  { SxCreaseData::step, 4, 78, 0.875f, -0.219f },
                  { SxCreaseData::step, 4, 82, 0, 0 },
                  { SxCreaseData::groove, 4, 82, 1.269f, -0.317f },
                  { SxCreaseData::flap, 4, 80, 0, 0 } };

    for (auto& c : cases)
    {
        for (int up : { 0, 1 })
        {
            SxFloatPlane plane (160, 160), second (160, 160);
            auto crease = smoothCrease (c.type, c.width);
            crease.mWayup = up;
            renderPaperCreases (plane, &second, { { { 20, 80 }, { 140, 80 } } }, { crease }, nullptr);
            EXPECT_NEAR (pixelAt (plane, 21, c.row), c.height * (up ? 1 : -1), 0.002) << c.type << " " << c.row;
            EXPECT_NEAR (pixelAt (second, 21, c.row), c.second * (up ? 1 : -1), 0.002) << c.type << " " << c.row;
        }
    }

    SxFloatPlane plane (160, 160);
    SxSegment line ({ 20, 80 }, { 140, 80 });
    auto crease = smoothCrease (SxCreaseData::flap, 0.05f);
    crease.prepareForSegment (line, 0);
    drawSoftCrease (line, plane, crease, nullptr);
    EXPECT_NEAR (pixelAt (plane, 17, 80), 0.125, 0.002); // half way round the end
}

TEST (Creases, BandsMakeTheWholeAndDegenerateOnesStayFinite)
{
    const auto paper = greyScene (30, 30);
    const std::vector<SxSegment> lines {
        { { 0, 0 }, { 399, 300 } }, { { 5, 0 }, { 30, 0 } }, { { 9, 2 }, { 9, 2 } }, { { -1.0e30f, 0 }, { 1.0e30f, 9 } }
    };
    const std::vector creases { SxCreaseData(), smoothCrease (SxCreaseData::groove, 0.5f), SxCreaseData(),
                                SxCreaseData() };

    for (int height : { 3, 300 })
    {
        SxFloatPlane whole (400, height), bands (400, height);
        renderPaperCreases (whole, nullptr, lines, creases, paper.get());

        for (int row = 0; row < height; ++row)
            renderCreaseBand (bands, nullptr, lines, creases, paper.get(), { 0, (float) row, 399, (float) row });

        EXPECT_TRUE (std::equal (whole.pixels, whole.pixels + whole.getNumPixels(), bands.pixels)); // no NaN is equal
        EXPECT_LT (pixelAt (whole, 1, 1), -0.5f);
    }
}

TEST (Creases, WithoutARampLeaveTheirOwnLineLevel)
{
    for (int type : { SxCreaseData::step, SxCreaseData::groove })
    {
        for (SxPoint end : { SxPoint (30, 2), SxPoint (2, 30), SxPoint (30, 30) })
        {
            SxFloatPlane plane (32, 32);
            renderPaperCreases (plane, nullptr, { { { 2, 2 }, end } }, { smoothCrease (type, 0.5f) }, nullptr);
            EXPECT_EQ (pixelAt (plane, (int) end.x / 2 + 1, (int) end.y / 2 + 1), 0) << type << " " << end.x;
            EXPECT_EQ (pixelAt (plane, 17, 16) != 0, end.x == end.y) << type << " " << end.x;
        }
    }
}

TEST (Folds, LinesAreExtendedAndFindTheNearerBorder)
{
    SxSegment line ({ 4, 6 }, { 6, 4 }), outside ({ -9, 0 }, { 1, 0 });
    EXPECT_TRUE (line.extendToRect ({ 0, 0, 39, 29 }));
    EXPECT_EQ (std::tuple (line.mPt1.x, line.mPt1.y, line.mPt2.x, line.mPt2.y), std::tuple (0, 10, 10, 0));
    EXPECT_FALSE (outside.extendToRect ({ 0, 0, 39, 29 }));

    const auto foot = SxSegment ({ 30, 0 }, { 30, 29 }).nearestBorderPoint ({ 0, 0, 39.5f, 29 }, 1);
    EXPECT_EQ (std::pair (foot.x, std::round (foot.y)), std::pair (39.5f, 10.0f));
    EXPECT_EQ (SxCreaseData().prepareFold (line, 40, 30), 7);
}

TEST (Folds, AFlapLeavesThePictureAndLandsMirrored)
{
    for (float firstY : { 10.0f, 20.0f })
    {
        for (float amount : { 0.0f, 0.5f, 1.0f })
        {
            const auto picture = plainPicture (40, 30, opaque (90));
            SxImageRgbaBytes overlay (40, 30);
            SxFloatPlane plane (40, 30);
            renderFolds (*picture, overlay, plane, { { { 10, firstY }, { 10, 30 - firstY } } },
                         { smoothCrease (SxCreaseData::flap, 0) }, nullptr, amount);

            EXPECT_EQ (picture->getPixel (1, 15), amount > 0 ? SxRgbaPixel() : opaque (90));
            EXPECT_EQ (picture->getPixel (11, 15), opaque (90));
            EXPECT_EQ (overlay.getPixel (18, 15), amount == 1 ? opaque (255, 0, 0) : SxRgbaPixel());
            EXPECT_EQ (overlay.getPixel (21, 15), SxRgbaPixel());

            // Half way the curl is 0.703, times 6.3.
            EXPECT_NEAR (pixelAt (plane, 15, 15), amount == 1 ? 4.43 : 0, 0.02);
        }
    }
}
