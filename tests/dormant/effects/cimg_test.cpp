#include "Rasters.h"

#include "dormant/effects/cimg/CImgBridge.h"
#include "dormant/effects/cimg/TensorField.h"

#define cimg_display 0
#include <CImg.h>

namespace
{
/** 90 on the left and 170 on the right, with a little noise. */
SxRef<SxImageAlphaByte> noisyStep (int width, int height)
{
    return drawMask (width, height,
                     [=, random = Random (1)] (int x, int) mutable
                     { return (x < width / 2 ? 86 : 166) + random.nextInt (9); });
}

SxRef<SxImageAlphaByte> cleanStep (int width, int height)
{
    return drawMask (width, height, [=] (int x, int) { return x < width / 2 ? 90 : 170; });
}
}

TEST (CImgBridge, ConvertsByPlanesAndKeepsAlpha)
{
    const auto picture = noisePicture (5, 4);
    auto planes = cimgFloatFromRgb (*picture);
    EXPECT_FLOAT_EQ (planes (3, 2, 0, 1) * 255, picture->getPixel (3, 2).green);

    SxImageRgbaBytes back (5, 4);
    planes (0, 0, 0, 0) = 7;
    cimgFloatToRgb (planes, back);
    EXPECT_EQ (back.pixels[0], SxRgbaPixel (0, 255, picture->pixels[0].green, picture->pixels[0].blue));
    cimgFloatToRgbOpaque (planes, back);
    EXPECT_EQ (back.pixels[7], withAlpha (picture->pixels[7], 255));

    picture->fill ({ 9, 10, 20, 30 });
    picture->resizeCImg (-200, 3);
    EXPECT_EQ (std::pair (picture->width, picture->height), std::pair (10, 3));
    EXPECT_LE (largestGap (picture->getPixel (5, 1), { 9, 10, 20, 30 }), 1);
    picture->resizeCImg (0, 3);
    EXPECT_EQ (picture->getNumPixels(), 0u);
}

TEST (CImgBridge, GradientsAndQuantising)
{
    // Sobel's gradient of a slope of 5 is 40; the other scheme's is the slope itself.
    const auto slope = drawMask (9, 9, [] (int x, int) { return 5 * x; });
    const auto colours = greysOf (*slope);
    slope->gradientMagnitudeCImg (0, 1, false);
    colours->gradientMagnitudeCImg (0, 1, false);
    EXPECT_NEAR (pixelAt (*slope, 4, 4), 40, 1);
    EXPECT_NEAR (colours->getPixel (4, 4).red, 5, 1);

    EXPECT_EQ (
        coloured ({ opaque (20), opaque (100), opaque (130), opaque (220) }, [] (auto& p) { p.quantizeCImg (2); }),
        (std::vector { opaque (20), opaque (20), opaque (120), opaque (120) }));
}

TEST (CImgBridge, TheWatershedKeepsBlackBasinsAndFlatPictures)
{
    // Two bowls, in blue only.
    SxImageRgbaBytes picture (22, 11);
    forEachPosition (
        areaOf (nullptr, picture), [&] (int x, int y)
        { pixelAt (picture, x, y) = opaque (0, x < 11 ? 0 : 240, 3 * (squared (x % 11 - 5) + squared (y - 5))); });
    picture.watershedSmoothCImg (0.5f, 0);
    EXPECT_EQ (std::pair (picture.getPixel (2, 3), picture.getPixel (19, 8)),
               std::pair (opaque (0), opaque (0, 240, 0)));
    EXPECT_EQ (filtered ({ 9, 9, 9, 9 }, [] (auto& m) { m.watershedSmoothCImg (10, 1); }), Levels (4, 9));
}

TEST (TensorFields, PointAlongEdgesAtTheirWorkingSizes)
{
    const auto step = cleanStep (500, 20);
    auto field = makeDiffusionTensors (*step);
    EXPECT_GT (pixelAt (field.c, 250, 10), 0.9f);
    EXPECT_LT (pixelAt (field.a, 250, 10), 0.01f);

    maskTensorField (field, *step, 1, 0, false, false);
    EXPECT_EQ (std::pair (field.getWidth(), field.getHeight()), std::pair (1001, 41));
    EXPECT_NEAR (pixelAt (field.c, 500, 20), 500.0f / 1024, 0.01f);
    rgbTensorField (field, *greysOf (*step), 1, 0, true, false);
    EXPECT_EQ (field.getWidth(), 500);
    rgbStructureTensorField (field, *greysOf (*step), 1, 1);
    EXPECT_GT (pixelAt (field.a, 500, 20), 1000 * (pixelAt (field.c, 500, 20) + 0.001f));
}

TEST (TensorFields, SmoothingKeepsLevelsAndEdges)
{
    const auto large = noisyStep (3000, 24);
    large->tensorDiffusion (0.5f);
    EXPECT_LE (largestGap (*large, *cleanStep (3000, 24)), 40); // only the pixels at the step itself move
    EXPECT_NEAR (pixelAt (*large, 700, 12), 90, 3);
    EXPECT_NEAR (pixelAt (*large, 2200, 12), 170, 3);

    for (float angleStep : { 30.0f, 70.0f })
    {
        const auto flat = greysOf (*drawMask (20, 20, [] (int, int) { return 128; }));
        flat->anisotropicBlurCImg (20, 0.8f, angleStep, 1);
        EXPECT_EQ (pixelsIn (*flat), std::vector (400, opaque (128)));
    }

    const auto noisy = greysOf (*noisyStep (600, 20)), bilateral = SxImageRgbaBytes::createCopy (noisy.get()),
               unweighted = SxImageRgbaBytes::createCopy (noisy.get());
    const SxImageAlphaByte nothing (600, 20);
    unweighted->anisotropicBlurCImg (20, 0.8f, 30, 1, nullptr, &nothing);
    EXPECT_TRUE (unweighted->equals (*noisy));

    bilateral->bilateralBlurCImg (5, 10, 33, 1);
    EXPECT_LE (largestGap (SxImageAlphaByte (*bilateral), *cleanStep (600, 20)), 2);

    // Must end, with the memory that there is.
    noisyStep (30, 5)->tensorDiffusion (INFINITY);
    noisy->blurCImg (-INFINITY);
    EXPECT_NEAR (noisy->getPixel (0, 0).red, 130, 3); // the mean
    const auto wide = greysOf (*noisyStep (3000, 1));

    for (auto [spatial, range, grid] :
         { std::tuple (INFINITY, 10.0f, 33.0f), { 5, INFINITY, 33 }, { 5, NAN, INFINITY } })
        wide->bilateralBlurCImg (spatial, range, grid, 1);
}
