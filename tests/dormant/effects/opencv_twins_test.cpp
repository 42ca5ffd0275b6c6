#include "Mats.h"

#include "dormant/effects/blur/RecursiveGaussian.h"
#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/quantiser/MedianCut.h"
#include "dormant/effects/quantiser/QuantColorHash.h"
#include "dormant/effects/quantiser/QuantKmeans.h"
#include "dormant/effects/quantiser/QuantNearestIndex.h"
#include "dormant/effects/records/MaskTracing.h"
#include "dormant/effects/regions/RegionForest.h"
#include "dormant/effects/support/SxFloatPlane.h"
#include "dormant/effects/support/SxShortPlane.h"
#include "dormant/effects/textures/SxDisplacementField.h"
#include "framework/image/MedianFilter.h"

#define int64 cvInt64
#define uint64 cvUint64
#include <opencv2/ximgproc/segmentation.hpp>
#undef int64
#undef uint64

namespace
{
cv::Mat squareSums (const cv::Mat& values, int radius)
{
    cv::Mat sums;
    cv::boxFilter (doublesOf (values), sums, -1, { 2 * radius + 1, 2 * radius + 1 }, { -1, -1 }, false,
                   cv::BORDER_CONSTANT);
    return sums;
}

cv::Mat squareMeans (const cv::Mat& values, int radius)
{
    return squareSums (values, radius)
           / squareSums (cv::Mat (values.size(), values.type(), cv::Scalar::all (1)), radius);
}

cv::Mat withoutFractions (const cv::Mat& values)
{
    cv::Mat_<double> whole = values.clone().reshape (1);
    std::transform (whole.begin(), whole.end(), whole.begin(), [] (double v) { return std::floor (v + 1.0e-9); });
    return cv::Mat (whole).reshape (values.channels());
}

cv::Mat separable (const cv::Mat& values, std::vector<double> taps, int border)
{
    const cv::Mat kernel = cv::Mat (taps) / cv::sum (taps)[0];
    cv::Mat result;
    cv::sepFilter2D (doublesOf (values), result, -1, kernel, kernel, { -1, -1 }, 0, border);
    return result;
}

cv::Mat gaussian (const cv::Mat& values, double sigma)
{
    cv::Mat result;
    cv::GaussianBlur (doublesOf (values), result, {}, sigma, sigma, cv::BORDER_REPLICATE);
    return result;
}

SxFloatPlane floatsOf (const SxImageAlphaByte& mask)
{
    SxFloatPlane plane (mask.width, mask.height);
    std::copy_n (mask.pixels, mask.getNumPixels(), plane.pixels);
    return plane;
}

SxRef<SxImageAlphaByte> ring()
{
    return drawMask (150, 100,
                     [] (int x, int y) { return std::abs (std::hypot (x - 80, y - 50) - 30) < 14 ? 255 : 0; });
}
}

TEST (BoxBlurs, AreTheExactMeansOfTheClippedSquares)
{
    const auto picture = noisePicture (150, 420);
    const SxImageAlphaByte grey (*picture);

    for (int radius : { 1, 3, 9, 129, 500 })
    {
        SxImageRgbaBytes colours (*picture), weighted (*picture);
        SxImageAlphaByte mask (*picture);
        SxShortPlane shorts (grey);
        auto floats = floatsOf (grey);
        SxImageRgbaBytes::boxBlurInto (colours, colours, (float) radius + 0.49f);
        SxImageRgbaBytes::alphaWeightedBoxBlurInto (weighted, weighted, (float) radius);
        SxImageAlphaByte::boxBlurInto (mask, mask, (float) radius);
        SxShortPlane::boxBlurInto (shorts, shorts, (float) radius);
        SxFloatPlane::boxBlurInto (floats, floats, radius == 1 ? 0.2f : (float) radius);

        EXPECT_EQ (largestGap (matOf (colours), withoutFractions (squareMeans (matOf (*picture), radius))), 0);
        EXPECT_EQ (largestGap (matOf (mask), withoutFractions (squareMeans (matOf (grey), radius))), 0);
        EXPECT_EQ (largestGap (matOf (shorts), withoutFractions (squareMeans (matOf (SxShortPlane (grey)), radius))),
                   0);
        EXPECT_LT (largestGap (matOf (floats), squareMeans (matOf (grey), radius)), 1.0e-4);

        std::vector<cv::Mat> in, out;
        cv::split (doublesOf (matOf (*picture)), in);
        cv::split (matOf (weighted), out);
        EXPECT_EQ (largestGap (out[0], withoutFractions (squareMeans (in[0], radius))), 0);
        EXPECT_EQ (
            largestGap (out[2], withoutFractions (squareSums (in[2].mul (in[0]), radius) / squareSums (in[0], radius))),
            0);
    }
}

TEST (BoxBlurs, OfSixteenBitsCopyBelowARadiusOfOne)
{
    SxShortPlane dest (2, 1);
    SxShortPlane::boxBlurInto (SxShortPlane (*maskOf ({ 0, 255 })), dest, 0.99f);
    EXPECT_EQ (levelsOf (dest), (Levels { 255, 65535 }));
}

TEST (BoxBlurs, OfPlanesWriteOnlyTheirRectangle)
{
    const auto source = floatsOf (*greyScene (30, 20));
    const SxRect rect (-3, 4, 11.5f, 90);

    for (auto blur : { SxFloatPlane::boxBlurInto, SxFloatPlane::cosineWindowBlurInto })
    {
        auto whole = source, part = source, expected = source;
        blur (*source.createCopy(), whole, 3, nullptr);
        blur (part, part, 3, &rect);
        matOf (whole) ({ 0, 4, 12, 16 }).copyTo (matOf (expected) ({ 0, 4, 12, 16 }));
        EXPECT_LT (largestGap (matOf (part), matOf (expected)), 1.0e-4);
    }
}

TEST (Medians, EqualOpenCvsAcrossTheSeamsOfBands)
{
    const auto picture = noisePicture (1100, 40);
    const SxImageAlphaByte grey (*picture);

    for (int radius : { 1, 3, 9, 30, 127 })
    {
        cv::Mat expected;
        SxImageRgbaBytes colours (*picture);
        colours.medianFilterThreaded (radius);
        cv::medianBlur (matOf (*picture), expected, 2 * radius + 1);
        EXPECT_EQ (largestGap (matOf (colours), expected), 0) << radius;

        SxImageAlphaByte mask (*picture);
        medianFilterAlpha (mask, mask, radius);
        cv::medianBlur (matOf (grey), expected, 2 * radius + 1);
        EXPECT_EQ (largestGap (matOf (mask), expected), 0) << radius;
    }

    // Beyond the 16-bit counters: at the ends the repeated border is the majority, in the middle the three tie.
    EXPECT_EQ (filtered ({ 10, 200, 90 }, [] (auto& m) { m.medianFilterThreaded (300); }), (Levels { 10, 90, 90 }));
}

TEST (Medians, OfColoursTakeTheirAlphaFromSourceOrDestination)
{
    const auto source = noisePicture (20, 12);
    SxImageRgbaBytes all (*source), own (20, 12), kept (20, 12);
    all.medianFilterThreaded (2);
    kept.fill ({ 77, 0, 0, 0 });
    SxImageRgbaBytes::medianFilterHistogramInto (*source, own, 1.5f);
    SxImageRgbaBytes::medianFilterKeepAlphaInto (*source, kept, 2.4f);
    EXPECT_EQ (own.pixels[50], withAlpha (all.pixels[50], source->pixels[50].alpha));
    EXPECT_EQ (kept.pixels[50], withAlpha (all.pixels[50], 77));

    SxImageRgbaBytes::medianFilterHistogramInto (*source, own, 4.1f);
    EXPECT_TRUE (own.equals (*source));
}

TEST (WeightedBlurs, FollowTheirKernels)
{
    const auto picture = makeScene (70, 50);
    const SxImageAlphaByte grey (*picture);
    SxImageRgbaBytes colours (70, 50);

    // Each pass that ends in bytes may cut off nearly a level.
    SxImageRgbaBytes::stackBlurInto (*picture, colours, 3.9f);
    EXPECT_LT (
        largestGap (matOf (colours), separable (matOf (*picture), { 1, 2, 3, 4, 3, 2, 1 }, cv::BORDER_REPLICATE)), 2);

    auto floats = floatsOf (grey);
    SxFloatPlane::cosineWindowBlurInto (floats, floats, 2);
    const auto hann = [] (const cv::Mat& m) {
        return separable (m, { 0.25, 0.75, 1, 0.75, 0.25 }, cv::BORDER_CONSTANT);
    };
    EXPECT_LT (largestGap (matOf (floats), hann (matOf (grey)) / hann (cv::Mat::ones (50, 70, CV_8U))), 0.001);

    SxImageAlphaByte mask (*picture);
    mask.gaussianBlur (6);
    EXPECT_LT (largestGap (matOf (mask), gaussian (matOf (grey), (1.35 * 6 + 1) / std::sqrt (2 * std::log (255.0)))),
               2.5);

    for (double sigma : { 1.0, 4.0, 20.0 })
    {
        mask.copyFrom (grey);
        recursiveGaussianBlur (mask, sigma);
        EXPECT_LT (largestGap (matOf (mask), gaussian (matOf (grey), sigma)), 2.5) << sigma;
    }

    // CImg's recursion is of second order, and a little wider than its sigma.
    colours.copyPixelsFrom (*picture);
    colours.blurCImg (-3);
    EXPECT_LT (meanGap (matOf (colours), gaussian (matOf (*picture), 2.1)), 2);

    cv::Mat line;
    cv::filter2D (doublesOf (matOf (*picture)), line, -1, cv::Mat::ones (1, 5, CV_64F) / 5, { 0, 0 });
    SxImageRgbaBytes::motionBlurInto (*picture, colours, 5, 0, false);
    EXPECT_LT (largestGap (matOf (colours).colRange (0, 65), line.colRange (0, 65)), 1);

    cv::filter2D (doublesOf (matOf (*picture)), line, -1,
                  cv::Mat::diag (cv::Mat (std::vector { 1.0, 1.0, 2.0, 1.0, 1.0 })) / 6);
    SxImageRgbaBytes::motionBlurInto (*picture, colours, 3, MathConstants<float>::pi / 4, true);
    EXPECT_LT (largestGap (matOf (colours) ({ 3, 3, 60, 40 }), line ({ 3, 3, 60, 40 })), 1);
}

TEST (ColourSpaces, AgreeWithOpenCvAndComeBack)
{
    struct Case
    {
        ColourConversion *there, *back;
        int code;
        std::array<int, 3> order;
        float tolerance;
    };

    constexpr int none = -1;
    const Case cases[] { { rgbToLab, labToRgb, cv::COLOR_RGB2Lab, { 0, 1, 2 }, 0.5f },
                         { rgbToLuv, luvToRgb, cv::COLOR_RGB2Luv, { 0, 1, 2 }, 0.1f },
                         { rgbToHsv, hsvToRgb, cv::COLOR_RGB2HSV, { 0, 1, 2 }, 0.01f },
                         { rgbToHsl, hslToRgb, cv::COLOR_RGB2HLS, { 0, 2, 1 }, 0.01f },
                         { rgbToJpegYCbCr, jpegYCbCrToRgb, cv::COLOR_RGB2YCrCb, { 0, 2, 1 }, 0.001f },
                         { rgbToYuv, yuvToRgb, none },
                         { rgbToYCbCr, yCbCrToRgb, none },
                         { rgbToYDbDr, yDbDrToRgb, none },
                         { rgbToYiq, yiqToRgb, none },
                         { rgbToHsi, hsiToRgb, none },
                         { rgbToLch, lchToRgb, none },
                         { rgbToCat02Lms, cat02LmsToRgb, none } };

    cv::Mat_<cv::Vec3f> colours (1, 3000), expected;
    cv::RNG (1).fill (colours, cv::RNG::UNIFORM, 0, 1);

    for (auto& c : cases)
    {
        if (c.code != none)
            cv::cvtColor (colours, expected, c.code);

        for (int i = 0; i < colours.cols; ++i)
        {
            cv::Vec3f there, back;
            c.there (&there[0], &there[1], &there[2], colours (i)[0], colours (i)[1], colours (i)[2]);
            c.back (&back[0], &back[1], &back[2], there[0], there[1], there[2]);
            ASSERT_LT (cv::norm (back - colours (i), cv::NORM_INF), 0.003) << &c - cases;

            for (int k = 0; k < 3 && c.code != none; ++k)
                ASSERT_NEAR (there[k], expected (i)[c.order[k]], c.tolerance) << &c - cases;
        }
    }
}

TEST (Masks, OtsuSobelAndLabelsEqualOpenCvs)
{
    const auto grey = greyScene (80, 60), mask = greyScene (80, 60);
    cv::Mat expected, across, down, stats, centres;

    mask->otsuThreshold();
    cv::threshold (matOf (*grey), expected, 0, 255, cv::THRESH_BINARY_INV | cv::THRESH_OTSU);
    EXPECT_EQ (largestGap (matOf (*mask), expected), 0);

    grey->sobelEdgesInto (*mask);
    cv::Sobel (matOf (*grey), across, CV_64F, 1, 0);
    cv::Sobel (matOf (*grey), down, CV_64F, 0, 1);
    expected = cv::Mat::zeros (60, 80, CV_64F);
    cv::Mat (cv::min (cv::abs (across) + cv::abs (down), 255)) ({ 1, 1, 78, 58 }).copyTo (expected ({ 1, 1, 78, 58 }));
    EXPECT_EQ (largestGap (matOf (*mask), expected), 0);

    const SxImageAlphaByte specks (*noisePicture (60, 50));
    SxShortPlane labels (60, 50);
    std::vector<SxRect> bounds;
    std::vector<SxPoint> seeds;
    specks.labelRegions (&labels, bounds, seeds, 125, true);
    ASSERT_EQ ((int) bounds.size(),
               cv::connectedComponentsWithStats (matOf (specks) >= 125, expected, stats, centres, 4) - 1);

    for (size_t i = 0; i < seeds.size(); ++i)
    {
        const auto* s = stats.ptr<int> (expected.at<int> ((int) seeds[i].y, (int) seeds[i].x));
        EXPECT_EQ (bounds[i],
                   SxRect ((float) s[0], (float) s[1], (float) (s[0] + s[2] - 1), (float) (s[1] + s[3] - 1)));
        EXPECT_EQ (cv::countNonZero (matOf (labels) == (double) i + 1), s[cv::CC_STAT_AREA]);
    }
}

TEST (Masks, ThinningKeepsComponentsAndHolesAndLeavesLines)
{
    const auto topology = [] (const SxImageAlphaByte& mask)
    {
        cv::Mat padded, labels;
        cv::copyMakeBorder (matOf (mask) >= 200, padded, 1, 1, 1, 1, cv::BORDER_CONSTANT);
        return std::pair (cv::connectedComponents (padded, labels, 8), cv::connectedComponents (~padded, labels, 4));
    };

    for (int seed = 0; seed < 40; ++seed)
    {
        SxImageAlphaByte shapes (60, 50);
        shapes.fillFractalNoise (seed, 9, 90, 2, 1);
        shapes.thresholdBand (120, 256, 255);
        const auto before = topology (shapes);
        shapes.thinToSkeleton();
        EXPECT_EQ (topology (shapes), before);
        EXPECT_LT (cv::norm (squareSums (matOf (shapes), 1), cv::NORM_INF), 8 * 255);
    }
}

TEST (Masks, TheDistanceProfileIsTheDistanceToTheOutline)
{
    const auto mask = ring();
    cv::Mat distances;
    cv::distanceTransform (matOf (*mask), distances, cv::DIST_L2, cv::DIST_MASK_PRECISE);
    SxImageAlphaByte::distanceProfileInto (*mask, *mask, 10, false, nullptr, 127);

    // Ours ends half a pixel sooner, between the last pixel inside and the first outside.
    EXPECT_LT (largestGap (matOf (*mask), cv::max (cv::min ((distances - 0.5) * 25.5, 255), 0)), 25.5 / 2);
}

TEST (Warp, ReadsWhereRemapDoes)
{
    const auto picture = makeScene (120, 90);
    SxDisplacementField field (120, 90);
    field.stampStroke ({ { { 40, 40 }, { 70, 50 } }, 50, SxDisplacementStroke::twirlOneWay, 1 });

    for (const float farAway : { 1.0e30f, INFINITY }) // must end
        SxDisplacementField (12, 9).stampStroke (
            { { { 10, 10 }, { farAway, 10 } }, 50, SxDisplacementStroke::push, 1 });

    cv::Mat_<cv::Vec2f> places (90, 120);
    forEachPositionInOrder (
        areaOf (nullptr, field),
        [&] (int x, int y) {
            places (y, x) = { (float) x + 0.5f * pixelAt (field, x, y).x, (float) y + 0.5f * pixelAt (field, x, y).y };
        });

    cv::Mat expected;
    cv::remap (matOf (*picture), expected, places, {}, cv::INTER_LINEAR);
    ASSERT_GT (largestGap (matOf (*picture), expected), 50);
    picture->applyDisplacementField (*picture, field, 0.5f);
    EXPECT_LE (largestGap (matOf (*picture), expected), 4);
}

TEST (Segmentation, FindsTheRegionsThatOpenCvFinds)
{
    // OpenCV joins four neighbours where we join eight, so the picture has clear regions.
    const auto patchAt = [] (int x, int y) { return x / 30 + 4 * (y / 25); };
    const auto picture = greysOf (*drawMask (120, 75,
                                             [&, random = Random (1)] (int x, int y) mutable
                                             { return 20 + patchAt (x, y) * 7 % 12 * 18 + random.nextInt (5); }));

    cv::Mat colours, labels;
    cv::cvtColor (matOf (*picture), colours, cv::COLOR_RGBA2RGB);
    cv::ximgproc::segmentation::createGraphSegmentation (0.01, 3000, 30)->processImage (colours, labels);
    auto forest = picture->segmentRegions (0, 3000, 30);

    std::set<std::pair<int, int>> pairs;

    for (int i = 0; i < 120 * 75; ++i)
        pairs.emplace (forest.findRoot (i), labels.at<int> (i));

    EXPECT_EQ (forest.regionCount, 12);
    EXPECT_EQ (pairs.size(), 12u);
    EXPECT_EQ (cv::norm (labels, cv::NORM_INF), 11);
    forest.release();
    EXPECT_EQ (forest.nodes.capacity(), 0u);

    const auto mean = cv::mean (matOf (*picture) ({ 30, 25, 30, 25 }))[1];
    picture->fillRegionsWithMeanColour (0, 3000, 30);
    EXPECT_EQ (picture->getPixel (31, 49), opaque ((int) mean));
}

TEST (MaskTracing, FilledCurvesDifferFromTheMaskOnlyAtItsEdges)
{
    const auto cornered = drawMask (150, 100,
                                    [] (int x, int y) {
                                        return x >= 30 && y >= 20 && (x < 60 || y >= 50) && x < 120 && y < 80
                                                       && ! (x / 10 == 4 && y / 10 == 6)
                                                   ? 255
                                                   : 0;
                                    });

    for (const auto& mask : { ring(), cornered })
    {
        cv::Mat edges;
        cv::morphologyEx (matOf (*mask), edges, cv::MORPH_GRADIENT, cv::Mat::ones (5, 5, CV_8U));
        const auto wrongPixels = [&] (const cv::Mat& filled)
        { return cv::countNonZero ((filled != matOf (*mask)) & ~edges); };

        std::vector<SxBezierCurve> open, closed;
        traceMaskToBezierCurves (open, *mask, 0, 25, 256, 0.4f);
        traceMaskToClosedBezierCurves (closed, *mask, 2, traceByThreshold, 0);

        for (auto* curves : { &open, &closed })
        {
            ASSERT_EQ (curves->size(), 2u);
            cv::Mat filled = cv::Mat::zeros (100, 150, CV_8U);

            for (auto& curve : *curves)
            {
                EXPECT_EQ (curve.Closed, curves == &closed);
                std::vector<SxPoint> points;
                curve.flatten (points, 20);
                std::vector<cv::Point> polygon;

                for (auto& p : points)
                    polygon.emplace_back ((int) p.x, (int) p.y);

                cv::fillPoly (filled, std::vector<std::vector<cv::Point>> { polygon }, curve.PositivePath ? 255 : 0);
            }

            EXPECT_EQ (wrongPixels (filled), 0);
        }

        SxImageAlphaByte smoothed (150, 100);
        smoothMaskByTracing (*mask, smoothed, 2, traceByThreshold, 0, 0);
        EXPECT_EQ (wrongPixels (matOf (smoothed)), 0);
    }

    std::vector<SxBezierCurve> open;
    traceMaskToBezierCurves (open, *maskOf ({ 75, 75, 75, 75 }, 2), 0, traceByThreshold, 0, 1);
    EXPECT_TRUE (open.empty());
}

TEST (Quantiser, FindsTheNearestEntryAndComesCloseToKMeans)
{
    const auto picture = makeScene (160, 120);
    picture->convertArgbToRgbaOrder();
    const auto* words = (const uint32*) picture->pixels;
    const auto hash = QuantColorHash::create (100000, 160 * 120, 0);
    ASSERT_TRUE (hash->addRows (&words, 160 * 120, 1, nullptr));

    // With this gamma the quantiser's colours are the bytes / 255.
    cv::Mat samples;
    matOf (*picture).reshape (1, 160 * 120).colRange (0, 3).convertTo (samples, CV_32F, 1.0 / 255);

    for (uint32 size : { 16, 64, 256 })
    {
        auto histogram = hash->toHistogram (0.5499);
        auto palette = medianCutPalette (histogram, 1, size, 0, 1);
        ASSERT_EQ (palette.entries.size(), size);
        double error = 0;

        for (int pass = 0; pass < 10; ++pass)
            error = QuantKmeans::iterate (histogram, palette, 1);

        cv::Mat labels;
        cv::setRNGSeed (1);
        const double best =
            cv::kmeans (samples, (int) size, labels, { cv::TermCriteria::COUNT, 20, 0 }, 1, cv::KMEANS_PP_CENTERS);
        EXPECT_LT (error, 1.1 * 2 * best / samples.rows) << size; // our differences count each channel twice

        const auto index = QuantNearestIndex::create (palette);

        // The picture's own colours, and any others.
        std::vector<QuantColor> asked;
        const auto table = buildQuantGammaTable (0.5499);

        for (auto& item : histogram.items)
            asked.push_back (item.colour);

        for (auto pixel : pixelsIn (*noisePicture (100, 100)))
            for (uint32 alphaBits : { 0u, 0xff000000u })
                asked.push_back (table.convert (pixel.getPacked() | alphaBits));

        for (auto& colour : asked)
        {
            float found, nearest = 100;
            const auto entry = index.findNearest (colour, 1, &found);

            for (auto& other : palette.entries)
                nearest = jmin (nearest, colourDifference (colour, other.colour));

            ASSERT_EQ (found, nearest);
            ASSERT_EQ (colourDifference (colour, palette.entries[entry].colour), nearest);
        }
    }
}
