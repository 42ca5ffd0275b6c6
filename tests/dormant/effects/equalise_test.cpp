#include "Rasters.h"

#include "dormant/effects/equalise/HeContext.h"

namespace
{
/** Runs the engine on a picture's greys with these settings. */
template <class Settings>
SxRef<SxImageRgbaBytes> equalised (const SxImageRgbaBytes& picture, Settings&& change)
{
    auto result = SxImageRgbaBytes::createCopy (&picture);
    auto context = heCreateContext (*result, picture);
    context.params.termCount = 60;
    context.params.passFactor = 0;
    context.params.windowWidth = context.params.windowHeight = 21;
    change (context);
    heRun (context);
    return result;
}
}

TEST (LocalEqualisation, TheSeriesIsItsIntegral)
{
    for (float exponent : { 0.0f, 0.2f, 0.5f, 1.0f })
    {
        for (int n : { 1, 2, 3, 10, 45 })
        {
            constexpr int steps = 20000;
            double integral = 0;

            for (double u = 0.5 / steps; u < 1; u += 1.0 / steps)
                integral +=
                    2 * std::pow (2 * u, exponent) * std::sin ((n - 0.5) * MathConstants<double>::pi * u) / steps;

            EXPECT_NEAR (heSeriesCoefficient (exponent, n), integral, 1.0e-5) << exponent << " " << n;
        }
    }
}

TEST (LocalEqualisation, GivesEachPixelItsRankInTheWindow)
{
    const SxImageAlphaByte grey (*noisePicture (60, 50));

    const auto ranks = drawMask (
        60, 50,
        [&] (int x, int y)
        {
            // Near the border the first whole window stands in.
            const int i = jlimit (10, 49, x), j = jlimit (10, 39, y), own = pixelAt (grey, x, y);
            double below = 0;
            forEachPositionInOrder ({ i - 10, j - 10, i + 10, j + 10 }, [&] (int u, int v)
                                    { below += pixelAt (grey, u, v) == own ? 0.5 : pixelAt (grey, u, v) < own; });
            return 255 * below / 441;
        });

    for (bool twoBytes : { false, true })
    {
        const auto result = equalised (
            *greysOf (grey),
            [&] (HeContext& c)
            {
                c.params.twoBytePrecision = twoBytes;
                c.buffers.greyImage = { 60, 50 };
                pixelsOf (c.buffers.greyImage, grey).forEach ([] (uint16& out, uint8 in) { out = (uint16) (in << 8); });
            });

        EXPECT_LE (largestGap (SxImageAlphaByte (*result), *ranks), 6);
    }
}

TEST (LocalEqualisation, FlatPicturesMoveTowardsMiddleGreyAndKeepAlpha)
{
    SxImageRgbaBytes picture (200, 30);
    picture.fill ({ 77, 40, 40, 40 });
    picture.equalizeHistogramLocalDefault();
    EXPECT_LE (largestGap (picture.getPixel (3, 3), { 77, 79, 79, 79 }), 1);

    picture.fill (opaque (40));
    const auto levelWith = [&] (auto change) { return (int) equalised (picture, change)->getPixel (9, 9).red; };
    EXPECT_NEAR (levelWith ([] (HeContext& c) { c.params.biasedDiffusion = true; }), 127, 1);
    EXPECT_NEAR (levelWith (
                     [] (HeContext& c)
                     {
                         c.params.seriesSource = HeParams::Series::signFunction;
                         c.params.separateReference = true;
                         c.buffers.reference = { 200, 30, 200 << 8 };
                     }),
                 0, 1);
    EXPECT_NEAR (levelWith (
                     [] (HeContext& c)
                     {
                         c.params.addbackMode = HeParams::Addback::localMean;
                         c.params.addbackFactor = 1;
                     }),
                 40, 2);
    EXPECT_NEAR (levelWith (
                     [] (HeContext& c)
                     {
                         c.params.addbackSet = false;
                         c.params.heFactor = 1;
                     }),
                 40, 1);
    EXPECT_EQ (levelWith ([] (HeContext& c) { c.params.windowHeight = 1; }), 40);
    EXPECT_EQ (levelWith ([] (HeContext& c) { c.params.clippingFieldOutput = true; }), 128);

    // Any level, but no cast of a NaN
    for (auto number : { &HeParams::heFactor, &HeParams::smootherWidth, &HeParams::passFactor, &HeParams::prescale })
        levelWith ([=] (HeContext& c) { c.params.*number = NAN; });

    // The sine of (40 - 127.5) * pi / 510 is -0.513.
    for (auto mode : { HeParams::Diagnostic::rawSine, HeParams::Diagnostic::filteredSine })
        EXPECT_NEAR (levelWith (
                         [=] (HeContext& c)
                         {
                             c.params.termCount = 1;
                             c.params.diagnosticMode = mode;
                         }),
                     62, 1);
}

TEST (LocalEqualisation, ColourModes)
{
    // The colour's luminance is 58.
    const auto written = [] (int mode, int level, SxRgbaPixel colour = opaque (140, 40, 10))
    {
        const auto picture = rowOf ({ colour });
        auto context = heCreateContext (*picture, *picture);
        context.params.ioType = HeParams::Io::colour;
        context.params.colourMode = mode;
        context.buffers.accumulator = { 1, 1, (int16) (level * 128 - heUnit) };
        heWriteOutput (context.images, context.params, context.buffers);
        return picture->pixels[0];
    };

    EXPECT_LE (largestGap (written (0, 29), opaque (65, 21, 5)), 3);
    EXPECT_EQ (written (4, 29), opaque (29));
    EXPECT_EQ (written (9, 29), opaque (140, 40, 10));
    EXPECT_EQ (written (0, 29, opaque (5, 1, 14)), opaque (29));
    EXPECT_LE (largestGap (written (5, 29), opaque (69, 20, 5)), 1);

    // Too light for its chromaticity: one mode gives up saturation, the other lightness.
    EXPECT_GT (written (0, 200).green, 170);
    EXPECT_LT (written (2, 200).green, 90);
    EXPECT_GE (jmin (written (0, 200).red, written (2, 200).red), 250);
    EXPECT_LT (written (1, 29, opaque (70, 20, 5)).red, written (0, 29, opaque (70, 20, 5)).red - 10);
}

TEST (LocalEqualisation, TrimsReportsAndChecksWindows)
{
    HeParams params;
    params.heFactor = 1;
    params.addbackMode = HeParams::Addback::zeroInput;
    params.addbackFactor = 0.5f;
    hePrepareSeries (params);
    heTrimAndReport (params);

    EXPECT_EQ (
        heReport (params),
        "HE factor: 1.000000.\nGray input; gray output.\nStandard precision process.\nGaussian smoother width: "
        "0.000000.\n"
        "Hamming windowing of HE series.\nPrescale: 1.000000\tInput offset: 127.500000.\nPass-thru, factor 1.000000.\n"
        "Addback: zero-input, factor 0.500000, coefficients windowed/blurred.\nCoefficient tolerance 0.002500; active "
        "terms 1.\n"
        "Window filtering.\nTerm:  cos-w cos-h sin-w sin-h; series; addback.\n");

    EXPECT_EQ (heCheckWindows (params, 25, 25), "");
    EXPECT_EQ (heCheckWindows (params, 25, 24), "Cosine window height (  1:   12) too large for image.");
    params.term (2).sineWidth = 1;
    EXPECT_EQ (heCheckWindows (params, 25, 25), "Sine window width (  2:    1) too small.");
}
