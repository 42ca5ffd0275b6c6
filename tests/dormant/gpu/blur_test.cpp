#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/chain/SxGpuPixelSource.h"
#include "dormant/gpu/filters/BilateralFilters.h"
#include "dormant/gpu/filters/BoxBlurs.h"
#include "dormant/gpu/filters/DirectionalBlurs.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"
#include "dormant/gpu/filters/ToneFilters.h"
#include "dormant/gpu/tiles/Tiles.h"
#include "framework/core/OpenCv.h"

namespace
{
using Blurs = GlTest;
using Kernel = std::vector<float>;

cv::Mat matOf (const Picture& picture) { return cv::Mat (picture->height, picture->width, CV_8UC4, picture->pixels); }

/** OpenCV's convolution with kernels that need not sum to 1. */
Picture convolved (const Picture& source, const Kernel& across, const Kernel& down, int passes = 1)
{
    const auto unit = [] (const Kernel& kernel) { return cv::Mat (cv::Mat (kernel, true) / cv::sum (kernel)[0]); };
    auto result = copyOf (source);

    for (int i = 0; i < passes; ++i)
        cv::sepFilter2D (matOf (copyOf (result)), matOf (result), -1, unit (across), unit (down), { -1, -1 }, 0,
                         cv::BORDER_REPLICATE);

    return result;
}

Picture boxed (const Picture& source, int radius, int passes)
{
    const Kernel ones ((size_t) (2 * radius + 1), 1.0f);
    return convolved (source, ones, ones, passes);
}

template <class Work>
Picture after (const Picture& source, Work work)
{
    auto picture = copyOf (source);
    work (*picture);
    return picture;
}

/** Mild enough for range weights to matter everywhere, with one edge that they must keep. */
Picture grainyStep (int size)
{
    Random random (2);
    return makePicture (size, size,
                        [&] (int x, int) { return grey ((x < size / 2 ? 40 : 190) + random.nextInt (24)); });
}
}

TEST_F (Blurs, boxesAgreeWithOpenCv)
{
    const auto picture = randomPicture (64, 48, false);
    const Kernel radius5 { 0.5f, 0.5f, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0.5f, 0.5f }, fiveTaps { 1, 1, 1, 1, 2, 1, 1, 1, 1 };

    EXPECT_LE (difference (after (picture, [] (auto& p) { p.boxBlurOnGpu (4, 1, 2); }), boxed (picture, 4, 2)), 2);
    EXPECT_LE (difference (after (picture, [] (auto& p) { p.boxBlurOnGpu (20, 1, 0); }), boxed (picture, 12, 1)), 2);
    EXPECT_LE (
        difference (after (picture, [] (auto& p) { p.boxBlurOnGpu (5, 1, 1); }), convolved (picture, radius5, radius5)),
        2);

    // Radius 0.5 times spread 2 is half a pair of taps, 3 pixels away.
    const Kernel spread { 1, 0, 0, 1, 0, 0, 1 };
    EXPECT_LE (difference (after (picture, [] (auto& p) { p.boxBlurOnGpu (0.5f, 2, 1); }),
                           convolved (picture, spread, spread)),
               2);

    SxGpuBox4BlurFilter box4;
    SxGpuBox8BlurFilter box8;
    SxGpuBox12BlurFilter box12;

    for (auto [filter, radius] : { std::pair<SxGpuBox4BlurFilter*, int> (&box4, 4), { &box8, 8 }, { &box12, 12 } })
    {
        filter->init (false);
        EXPECT_LE (difference (filtered (picture, *filter), boxed (picture, radius, 1)), 2) << radius;
    }

    SxGpuFiveTapBlur five;
    five.init();
    EXPECT_LE (difference (filtered (picture, five), convolved (picture, fiveTaps, fiveTaps)), 2);
}

TEST_F (Blurs, theGaussianPicksItsBoxesByTheSigma)
{
    const auto picture = scenePicture (96, 80);
    const auto blurred = [&] (float sigma)
    { return after (picture, [sigma] (auto& p) { p.gaussianBlurOnGpu (sigma, false); }); };
    const Kernel threeTaps { 2, 1, 2 };
    Kernel spreadBy2 (31, 0.0f);

    for (int offset : { 3, 7, 11, 15 })
        spreadBy2[(size_t) (15 - offset)] = spreadBy2[(size_t) (15 + offset)] = 1;

    spreadBy2[15] = 0.5f;
    EXPECT_LE (difference (blurred (2), convolved (picture, threeTaps, threeTaps, 2)), 2);
    EXPECT_LE (difference (blurred (8), boxed (picture, 4, 2)), 2);
    EXPECT_LE (difference (blurred (40), boxed (convolved (picture, spreadBy2, spreadBy2, 2), 8, 2)), 2);

    SxGpuGaussianBlur widest;
    widest.initWithSigma (176, 1, false);
    EXPECT_NE (dynamic_cast<SxGpuBox12BlurFilter*> (widest.exitStage), nullptr);
    EXPECT_EQ (SxGpuGaussianBlur::reach (176, 1), 4 * 47 + 3 * 12);
    EXPECT_EQ (difference (filtered (flatPicture (9, 9, grey (77)), widest), flatPicture (9, 9, grey (77))), 0);
}

TEST_F (Blurs, aNewSigmaKeepsTheChainLinked)
{
    const auto picture = scenePicture (40, 30), result = copyOf (picture);
    SxGpuPixelSource input;
    SxGpuGaussianBlur blur;
    SxGpuColorConversion copy;
    input.uploadBytes (picture->pixels, gpuSize (40, 30));
    blur.initWithSigma (40, 1, false);
    copy.init();
    input.addTarget (&blur);
    blur.addTarget (&copy);

    blur.setSigma (8, 1);
    input.pushFrame();
    EXPECT_TRUE (copy.readBackInto (result.get()));
    EXPECT_LE (difference (result, boxed (picture, 4, 1)), 2);
}

TEST_F (Blurs, transparentTapsCountNothingWhenAlphaAware)
{
    const auto picture =
        makePicture (40, 8, [] (int x, int) { return x < 20 ? SxRgbaPixel (255, 200, 100, 50) : SxRgbaPixel(); });

    for (float sigma : { 2.0f, 8.0f, 30.0f })
    {
        EXPECT_GT (difference (after (picture, [&] (auto& p) { p.gaussianBlurOnGpu (sigma, false); }), picture), 50);
        EXPECT_LE (difference (after (picture, [&] (auto& p) { p.gaussianBlurOnGpu (sigma, true); }), picture), 2)
            << sigma;
    }

    const auto mask = makeMask (8, 8, [] (int, int) { return 90; });
    mask->gaussianBlurOnGpu (3, true);
    EXPECT_EQ (mask->pixels[20], 90);
}

TEST_F (Blurs, oneColourStaysThatColourWhateverItsAlphaWhenAlphaAware)
{
    const auto picture = makePicture (90, 8, [] (int x, int) { return SxRgbaPixel (x < 40 ? 255 : 40, 160, 90, 20); });

    for (float sigma : { 2.0f, 8.0f, 30.0f, 200.0f })
        EXPECT_LE (difference (after (picture, [&] (auto& p) { p.gaussianBlurOnGpu (sigma, true); }), picture), 1)
            << sigma;

    // Right of the edge, four texels of nine are light ones of half the weight.
    const auto edge = makePicture (
        40, 8,
        [] (int x, int) { return x < 20 ? SxRgbaPixel (100, 200, 200, 200) : SxRgbaPixel (200, 100, 100, 100); });
    SxGpuBox4BlurFilter box;
    box.init (true);
    EXPECT_LE (difference (filtered (edge, box)->getPixel (20, 4), { 200, 129, 129, 129 }), 1);
}

TEST_F (Blurs, oneThatChangesItsFormChangesItsCachedProgram)
{
    SxGpuBox4BlurFilter blur;
    blur.useProgramCache = true;

    const auto programFor = [&blur] (bool alphaAware)
    {
        blur.init (alphaAware);
        return blur.getProgram();
    };

    const auto* alphaAware = programFor (true);
    EXPECT_NE (programFor (false), alphaAware);
    EXPECT_EQ (programFor (true), alphaAware);
}

TEST_F (Blurs, theSeparableBilateralAgreesWithOpenCv)
{
    // With one row of greys only the pass across counts. OpenCV's window is a disc, whose columns weigh differently,
    // so it gets the row between rows that lie beyond its range.
    const auto row = grainyStep (64);
    const auto picture = makePicture (64, 1, [&] (int x, int) { return row->getPixel (x, 0); });
    cv::Mat framed (11, 64, CV_32F, cv::Scalar (2000)), expected;

    for (int x = 0; x < 64; ++x)
        framed.at<float> (5, x) = picture->getPixel (x, 0).red;

    cv::bilateralFilter (framed, expected, 11, 0.095 * 255 / std::sqrt (2.0), 18, cv::BORDER_REPLICATE);
    picture->bilateralOnGpu (10, 1, 0.5f);

    for (int x = 0; x < 64; ++x)
        EXPECT_NEAR (picture->getPixel (x, 0).red, expected.at<float> (5, x), 1) << x;
}

TEST_F (Blurs, theSquareBilateralAgreesWithOpenCv)
{
    const auto picture = grainyStep (64), expected = copyOf (picture);
    cv::Mat greys, smooth;
    cv::extractChannel (matOf (picture), greys, 1);
    cv::bilateralFilter (greys, smooth, 29, 0.185 * 255 / std::sqrt (2.0), 18);
    picture->singlePassBilateralOnGpu (5, 2, 1, 1);
    EXPECT_LE (
        difference (picture, makePicture (64, 64, [&] (int x, int y) { return grey (smooth.at<uchar> (y, x)); }), 14),
        2);
}

TEST_F (Blurs, bilateralSchedulesAreSinglePassesInARow)
{
    const auto picture = grainyStep (24);

    const auto inARow = [&] (std::vector<std::pair<float, float>> multipliersAndStrengths)
    {
        auto result = copyOf (picture);

        for (auto [multiplier, strength] : multipliersAndStrengths)
            result->singlePassBilateralOnGpu (5, strength, multiplier, 1);

        return result;
    };

    const auto scheduled = [&] (SxGpuSinglePassBilateralFilter&& filter, int passes)
    {
        filter.init();
        filter.setRangeSigma (0.2f);
        filter.setBlurMultiply (0.125f);
        filter.passCount = passes;
        return filtered (picture, filter);
    };

    const float halfRange = (0.0115f - 0.005f) / 0.09f;
    EXPECT_EQ (difference (scheduled (SxGpuCartoonBilateralFilter(), 3),
                           inARow ({ { 0.125f, 0.2f }, { 0.15625f, 0.2f }, { 0.125f, 0.2f } })),
               0);
    EXPECT_LE (
        difference (scheduled (SxGpuMireloBilateralFilter(), 4),
                    inARow ({ { 0.125f, 0.2f }, { 0.15625f, 0.2f }, { 0.0625f, halfRange }, { 0.0625f, halfRange } })),
        1);
    EXPECT_EQ (difference (scheduled (SxGpuMireloBilateralFilter(), 1), inARow ({ { 0.125f, 0.2f } })), 0);
}

TEST_F (Blurs, aBilateralKeepsAPixelThatNoTapIsLike)
{
    const auto board = makePicture (32, 32, [] (int x, int y) { return grey ((x + y) % 2 * 255); });
    EXPECT_EQ (difference (after (board, [] (auto& p) { p.singlePassBilateralOnGpu (5, 0, 1, 1); }), board, 13), 0);
}

TEST_F (Blurs, theEdgeBilateralOnlyDarkensAndStopsAtAlphaEdges)
{
    const auto step = [] (int rightAlpha)
    {
        return makePicture (
            40, 4, [=] (int x, int) { return x < 20 ? grey (0) : SxRgbaPixel ((uint8) rightAlpha, 200, 200, 200); });
    };
    const auto smooth = [] (auto& p) { p.bilateralEdgeOnGpu (5, 0.5f, 1, 1); };

    EXPECT_EQ (after (step (255), smooth)->getPixel (19, 1), grey (0));
    EXPECT_NEAR (after (step (255), smooth)->getPixel (20, 1).red, 105,
                 2); // half the weight, and half the middle taps'
    EXPECT_EQ (difference (after (step (100), smooth), step (100)), 0);
}

TEST_F (Blurs, motionAgreesWithTheCpuBlurRunTwice)
{
    const auto picture = randomPicture (48, 40);
    constexpr auto pi = MathConstants<float>::pi;

    for (auto [mode, angle, cpuAngle, twoSided] : { std::tuple (0, 0.0f, 0.0f, true),
                                                    { 7, pi / 2, pi / 2, true },
                                                    { 1, pi / 2, pi / 2, false },
                                                    { 2, 0.0f, pi, false } })
    {
        const auto expected = copyOf (picture);

        for (int pass = 0; pass < 2; ++pass)
            SxImageRgbaBytes::motionBlurInto (*expected, *expected, 5, cpuAngle, twoSided);

        const auto result = copyOf (picture);
        result->motionBlurOnGpu (5, angle, mode);
        EXPECT_LE (difference (result, expected, 10), 2) << mode;
    }

    EXPECT_LE (difference (after (picture, [] (auto& p) { p.motionBlurOnGpu (3, 0, 3); }),
                           convolved (picture, { 1, 2, 6, 2, 1 }, { 1 }, 2)),
               2);
}

TEST_F (Blurs, theAngledBlurStepsInPixelsWhateverThePicturesShape)
{
    const auto picture = randomPicture (20, 60);
    Kernel nineTaps (17, 0.5f);
    nineTaps[8] = 1;

    SxGpuAngledBlur blur;
    blur.init();
    EXPECT_LE (difference (filtered (picture, blur), convolved (picture, nineTaps, { 1 }, 2)), 2);
    blur.setAngle (MathConstants<float>::halfPi);
    EXPECT_LE (difference (filtered (picture, blur), convolved (picture, { 1 }, nineTaps, 2)), 2);
}

TEST_F (Blurs, resizingAgreesWithOpenCv)
{
    const auto picture = randomPicture (90, 60, false);
    const ScopedValueSetter<int> smallTiles (gpuTileLimit, 32);

    for (auto [width, height, mode, method] : { std::tuple (37, 51, 1, cv::INTER_LINEAR),
                                                { 200, 70, 1, cv::INTER_LINEAR },
                                                { 90, 60, 1, cv::INTER_LINEAR },
                                                { 41, 30, 2, cv::INTER_LINEAR },
                                                { 180, 240, 2, cv::INTER_NEAREST },
                                                { 1, 1, 1, cv::INTER_LINEAR } })
    {
        const auto expected = flatPicture (width, height, {}), result = copyOf (picture);
        cv::resize (matOf (picture), matOf (expected), { width, height }, 0, 0, method);
        result->resizeOnGpu (gpuSize (width, height), mode);
        EXPECT_LE (difference (result, expected), 2) << width;
    }

    for (auto [from, to] : { std::pair (5886, 100), { 2, 250 } })
    {
        const auto strip = flatPicture (from, 1, grey (99));
        strip->resizeOnGpu (gpuSize (to, 1), 1);
        EXPECT_EQ (difference (strip, flatPicture (to, 1, grey (99))), 0);
    }
}

TEST_F (Blurs, sharpeningAddsTheDifferenceFromTheBlur)
{
    const auto picture = scenePicture (64, 48);

    const auto sharpened = [] (const Picture& sharp, const Picture& blurred, cv::Scalar intensities)
    {
        cv::Mat detail, result;
        cv::subtract (matOf (sharp), matOf (blurred), detail, cv::noArray(), CV_32F);
        auto sum = copyOf (sharp);
        cv::add (matOf (sharp), detail.mul (intensities), matOf (sum), cv::noArray(), CV_8U);
        return sum;
    };

    EXPECT_LE (difference (after (picture, [] (auto& p) { p.unsharpMaskOnGpu (8, 0.7f); }),
                           sharpened (picture, boxed (picture, 4, 2), { 0, 0.7, 0.7, 0.7 })),
               2);

    const auto lab = after (picture, [] (auto& p) { p.convertToLabOnGpu(); });
    const auto expected =
        sharpened (lab, after (lab, [] (auto& p) { p.gaussianBlurOnGpu (8, false); }), { 0, 1, 0, 2 });
    expected->convertFromLabOnGpu();
    EXPECT_EQ (difference (after (picture, [] (auto& p) { p.unsharpMaskLabOnGpu (8, 1, 0, 2); }), expected), 0);

    const auto small = flatPicture (8, 6, {}), large = copyOf (picture);
    cv::resize (matOf (picture), matOf (small), { 8, 6 });
    cv::resize (matOf (convolved (small, { 2, 1, 2 }, { 2, 1, 2 }, 2)), matOf (large), { 64, 48 });
    EXPECT_LE (difference (after (picture, [] (auto& p) { p.localContrastOnGpu (6.4f, 0.5f); }),
                           sharpened (picture, large, { 0, 0.5, 0.5, 0.5 })),
               2);
}

TEST_F (Blurs, thePassesAreOpenCvsMedianAndBinomial)
{
    const auto picture = randomPicture (40, 30, false), median = copyOf (picture);
    cv::medianBlur (matOf (picture), matOf (median), 3);
    EXPECT_EQ (difference (after (picture, [] (auto& p) { p.neighbourhoodPassesOnGpu (1); }), median), 0);
    EXPECT_LE (difference (after (picture, [] (auto& p) { p.repeatedPassesOnGpu (2); }),
                           convolved (picture, { 1, 2, 1 }, { 1, 2, 1 }, 2)),
               2);
}
