#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"
#include "framework/core/SxRect.h"
#include "framework/image/Compositing.h"
#include "framework/image/OpenCvThreads.h"
#include "framework/image/RasterTools.h"
#include "framework/image/SxImageRgbaFloat.h"

#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>

namespace
{
SxRef<SxImageRgbaBytes> makeNoise (int width, int height, int seed = 1)
{
    auto image = makeRef<SxImageRgbaBytes> (width, height);
    Random random (seed);

    for (size_t i = 0; i < image->getNumPixels(); ++i)
        image->pixels[i] = SxRgbaPixel ((uint32) random.nextInt());

    return image;
}

SxRef<SxImageAlphaByte> makeMaskNoise (int width, int height)
{
    auto mask = makeRef<SxImageAlphaByte> (width, height);
    Random random (2);

    for (size_t i = 0; i < mask->getNumPixels(); ++i)
        mask->pixels[i] = (uint8) random.nextInt (256);

    return mask;
}

cv::Mat asMat (const SxImageRgbaBytes& image) { return { image.height, image.width, CV_8UC4, image.pixels }; }

SxRef<SxImageRgbaBytes> onePixel (SxRgbaPixel pixel)
{
    auto image = makeRef<SxImageRgbaBytes> (1, 1);
    image->setPixel (pixel, 0, 0);
    return image;
}

void expectPixel (SxRgbaPixel actual, int a, int r, int g, int b)
{
    EXPECT_EQ (actual, SxRgbaPixel ((uint8) a, (uint8) r, (uint8) g, (uint8) b))
        << (int) actual.alpha << " " << (int) actual.red << " " << (int) actual.green << " " << (int) actual.blue;
}
}

TEST (SxRef, countsHoldersAcrossThreads)
{
    struct Watched : SxSmartPtr
    {
        explicit Watched (bool& f)
            : flag (f)
        {
        }
        ~Watched() override { flag = true; }
        bool& flag;
    };

    bool deleted = false;

    {
        auto first = makeRef<Watched> (deleted);
        parallelFor (64,
                     [&] (int)
                     {
                         for (int i = 0; i < 1000; ++i)
                             auto copy = SxRef<SxSmartPtr> (first);
                     });
        EXPECT_EQ (first->getReferenceCount(), 1);

        auto shared = SxRef<Watched>::share (first.get());
        first = nullptr;
        EXPECT_FALSE (deleted);
        EXPECT_EQ (shared->getReferenceCount(), 1);
    }

    EXPECT_TRUE (deleted);
}

TEST (SxImageRgbaBytes, refusesImpossibleSizes)
{
    EXPECT_THROW (SxImageRgbaBytes (-1, 5), std::bad_alloc);
    EXPECT_THROW (SxImageRgbaBytes (2000000000, 2000000000), std::bad_alloc); // the product wraps in 32 bits
    EXPECT_THROW (SxImageRgbaFloat (1 << 30, 1 << 30), std::bad_alloc);

    std::array<uint32, 4> buffer { 1, 2, 3, 4 };
    {
        SxImageRgbaBytes wrapped (2, 2, buffer.data());
        wrapped.setPixel (SxRgbaPixel (9u), 1, 1);
        EXPECT_EQ (wrapped.getPixel (2, 0), SxRgbaPixel());
    }
    EXPECT_EQ (buffer, (std::array<uint32, 4> { 1, 2, 3, 9 }));
}

TEST (Resampling, shrinksLikeOpenCv)
{
    const auto source = makeNoise (240, 180);

    for (auto ratio : { 2, 3, 5, 12 })
    {
        auto small = SxImageRgbaBytes::createCopy (source.get());
        small->resize (240 / ratio, 180 / ratio, 4);

        cv::Mat expected;
        cv::resize (asMat (*source), expected, { 240 / ratio, 180 / ratio }, 0, 0, cv::INTER_AREA);
        EXPECT_LE (cv::norm (expected, asMat (*small), cv::NORM_INF), 1) << ratio;
    }
}

TEST (Resampling, followsTheRulesOfEachMode)
{
    auto two = makeRef<SxImageRgbaBytes> (2, 1);
    two->setPixel ({ 255, 255, 255, 255 }, 1, 0);
    expectPixel (two->sample (0.5f, 0, 1), 127, 127, 127, 127);
    expectPixel (two->sample (-3, 9, 1), 0, 0, 0, 0);
    expectPixel (two->sample (1, NAN, 1), 0, 0, 0, 0);

    const auto noise = makeNoise (9, 7);

    for (int mode = 0; mode < 4; ++mode)
        EXPECT_EQ (noise->sample (4, 3, mode), noise->getPixel (4, 3)) << mode;

    // Equal spans copy, whatever the mode; outside the source nothing is copied.
    SxImageRgbaBytes copy (9, 7);
    copy.resampleFrom (*noise, { 2, 1, 5, 4 }, { 4, 3, 7, 6 }, 6);
    EXPECT_EQ (copy.getPixel (4, 3), noise->getPixel (2, 1));
    EXPECT_EQ (copy.getPixel (7, 6), noise->getPixel (5, 4));
    EXPECT_EQ (copy.getPixel (8, 6), SxRgbaPixel());

    auto resized = SxImageRgbaBytes::createCopy (noise.get());
    resized->resize (18, 14, 50);
    EXPECT_EQ (resized->getOpaqueBounds (0), SxRect (18, 14, 0, 0));

    // The picture covers the square, so its middle third stays.
    auto stripes = makeRef<SxImageRgbaBytes> (300, 100);
    stripes->fillRect ({ 100, 0, 199, 99 }, { 255, 9, 9, 9 });
    stripes->resizeToCover ({ 0, 0, 49, 49 }, 4);
    EXPECT_EQ (stripes->getOpaqueBounds (254), SxRect (0, 0, 49, 49));

    auto photo = makeRef<SxImageRgbaBytes> (400, 200);
    photo->shrinkToFit ({ 0, 0, 99, 99 });
    EXPECT_EQ (photo->width, 100);
    EXPECT_EQ (photo->height, 50);

    SxRect wide (0, 0, 399, 199), small (0, 0, 49, 49);
    EXPECT_EQ (fitRectWithinBound (wide, { 0, 0, 99, 99 }), SxRect (0, 0, 199, 99));
    EXPECT_EQ (fitRectWithinBound (small, { 0, 0, 99, 99 }), SxRect (0, 0, 49, 49));
}

TEST (Resampling, neverLeavesTheRasters)
{
    const auto source = makeNoise (13, 11);
    const auto mask = makeMaskNoise (13, 11);
    Random random (3);
    const auto edge = [&] { return (float) random.nextInt (60) * 0.7f - 15; };

    // The address sanitizer is the judge.
    for (int i = 0; i < 3000; ++i)
    {
        const SxRect from (edge(), edge(), edge(), edge()), to (edge(), edge(), edge(), edge());
        SxImageRgbaBytes dest (9, 17);
        SxImageAlphaByte destMask (9, 17);
        dest.resampleFrom (*source, from, to, i % 6);
        dest.copyRegionFrom (*source, from, { to.left, to.top });
        destMask.drawFrom (*mask, from, to, i % 6);
        destMask.copyFromAt (*mask, from, { to.left, to.top });
        dest.drawLine ({ from.left, from.top }, { to.left, to.top }, SxRgbaPixel (1u));
        dest.fillCircle ({ from.left, from.top }, std::abs (to.left), SxRgbaPixel (1u));
        destMask.drawThickLine ({ from.left, from.top }, { to.left, to.top }, 1, 5);
        compositeOver (dest, *source, &from);
        fillColourThroughMaskAt (dest, SxRgbaPixel (255u), *mask, (int) to.left, (int) to.top, &from);
    }
}

TEST (SxImageRgbaBytes, turnsAndMirrors)
{
    const auto source = makeNoise (3, 2);

    for (auto& [turned, code] : { std::pair (source->rotatedClockwise(), cv::ROTATE_90_CLOCKWISE),
                                  std::pair (source->rotatedCounterClockwise(), cv::ROTATE_90_COUNTERCLOCKWISE),
                                  std::pair (source->rotated180(), cv::ROTATE_180) })
    {
        cv::Mat expected;
        cv::rotate (asMat (*source), expected, code);
        EXPECT_EQ (cv::norm (expected, asMat (*turned), cv::NORM_INF), 0) << code;
    }

    for (bool horizontal : { true, false })
    {
        auto flipped = SxImageRgbaBytes::createCopy (source.get());
        flipped->flip (horizontal);
        cv::Mat expected;
        cv::flip (asMat (*source), expected, horizontal ? 1 : 0);
        EXPECT_EQ (cv::norm (expected, asMat (*flipped), cv::NORM_INF), 0);
    }
}

TEST (MedianFilter, findsTheMiddleValue)
{
    for (int radius : { 1, 2, 6 })
    {
        const auto source = makeNoise (31, 22);
        auto filtered = SxImageRgbaBytes::createCopy (source.get());
        medianFilterRgba (*filtered, *filtered, radius);

        for (int y = 0; y < source->height; ++y)
        {
            for (int x = 0; x < source->width; ++x)
            {
                std::vector<uint8> values;

                for (int dy = -radius; dy <= radius; ++dy)
                    for (int dx = -radius; dx <= radius; ++dx)
                        values.push_back (source->getPixel (jlimit (0, 30, x + dx), jlimit (0, 21, y + dy)).green);

                std::nth_element (values.begin(), values.begin() + (int) values.size() / 2, values.end());
                ASSERT_EQ (filtered->getPixel (x, y).green, values[values.size() / 2])
                    << radius << " " << x << " " << y;
            }
        }
    }
}

TEST (BoxBlur, takesTheMeanOfEachSquareInsideThePicture)
{
    const auto source = makeNoise (37, 23);
    const auto mask = makeMaskNoise (37, 23);
    const cv::Mat ones (23, 37, CV_64F, cv::Scalar (1));

    for (const auto& [radius, reach] : { std::pair (1.49f, 1), { 1.5f, 2 }, { 6.0f, 6 }, { 1e9f, 40 } })
    {
        const auto sumsOf = [reach = reach] (const cv::Mat& in)
        {
            cv::Mat sums;
            cv::boxFilter (in, sums, CV_64F, { 2 * reach + 1, 2 * reach + 1 }, { -1, -1 }, false, cv::BORDER_CONSTANT);
            return sums;
        };

        const cv::Mat counts = sumsOf (ones), sums = sumsOf (asMat (*source));
        const cv::Mat maskSums = sumsOf (cv::Mat (23, 37, CV_8U, mask->pixels));

        const auto blurred = SxImageRgbaBytes::createCopy (source.get());
        SxImageRgbaBytes::boxBlurInto (*blurred, *blurred, radius);
        SxImageAlphaByte blurredMask (37, 23);
        const SxRect part (5, 0, 30, 21);
        SxImageAlphaByte::boxBlurInto (*mask, blurredMask, radius, &part);

        for (int y = 0; y < 23; ++y)
        {
            for (int x = 0; x < 37; ++x)
            {
                const auto& sum = sums.at<cv::Vec4d> (y, x);
                const double count = counts.at<double> (y, x);
                expectPixel (blurred->getPixel (x, y), (int) (sum[0] / count), (int) (sum[1] / count),
                             (int) (sum[2] / count), (int) (sum[3] / count));

                const bool isInPart = x >= 5 && x <= 30 && y <= 21;
                EXPECT_EQ (blurredMask.getRowPointer (y)[x], isInPart ? (int) (maskSums.at<double> (y, x) / count) : 0);
            }
        }
    }

    const auto copy = makeRef<SxImageRgbaBytes> (37, 23);
    SxImageRgbaBytes::boxBlurInto (*source, *copy, 0.99f);
    EXPECT_TRUE (copy->equals (*source));
}

TEST (UnsharpMask, movesValuesAwayFromTheirSurroundings)
{
    // A grey of 100 in 10, whose surroundings of 3 x 3 have a mean of 20
    SxImageAlphaByte mask (3, 3);
    mask.fillRect ({ 0, 0, 2, 2 }, 10);
    mask.getRowPointer (1)[1] = 100;
    SxImageAlphaByte::unsharpMask (mask, mask, 0.6, 0.5);
    EXPECT_EQ (mask.getRowPointer (1)[1], 140);
    EXPECT_EQ (mask.getRowPointer (0)[0], 0); // 10 - (32 - 10) / 2 lies below

    const auto source = makeNoise (20, 10);
    const auto same = makeRef<SxImageRgbaBytes> (20, 10);
    same->unsharpMaskFast (*source, 2, NAN); // any bytes, but no cast of a NaN
    same->unsharpMaskFast (*source, 2, 0);
    EXPECT_TRUE (same->equals (*source));

    source->fill ({ 200, 10, 20, 250 });
    same->unsharpMaskFast (*source, 2, 9);
    EXPECT_TRUE (same->equals (*source));
}

// Against exact fractions: alpha a over b gives a + b (255 - a) / 255 and colours weighted by alpha.
TEST (Compositing, laysEveryAlphaOverEveryOther)
{
    auto over = makeRef<SxImageRgbaBytes> (256, 256);
    auto under = makeRef<SxImageRgbaBytes> (256, 256);

    for (int y = 0; y < 256; ++y)
    {
        for (int x = 0; x < 256; ++x)
        {
            over->setPixel ({ (uint8) x, 255, (uint8) (x ^ y), 0 }, x, y);
            under->setPixel ({ (uint8) y, 0, 200, 255 }, x, y);
        }
    }

    compositeOver (*under, *over);

    for (int a = 0; a < 256; ++a)
    {
        for (int b = 0; b < 256; ++b)
        {
            const auto result = under->getPixel (a, b);
            const double alpha = a + b * (255 - a) / 255.0;
            ASSERT_NEAR (result.alpha, alpha, 0.501) << a << " over " << b;

            if (alpha == 0)
                continue;

            // The destination's share is a whole number, so a colour may be off by half a step of the result's alpha.
            const double tolerance = 1.001 + 0.5 * 255 / alpha;
            ASSERT_NEAR (result.red, 255 * a / alpha, tolerance) << a << " over " << b;
            ASSERT_NEAR (result.green, ((a ^ b) * a + 200 * (alpha - a)) / alpha, tolerance) << a << " over " << b;
            ASSERT_NEAR (result.blue, 255 * (alpha - a) / alpha, tolerance) << a << " over " << b;
        }
    }
}

TEST (Compositing, keepsTheExactBytesOfTheRules)
{
    const auto over = [] (SxRgbaPixel dest, SxRgbaPixel source)
    {
        const auto image = onePixel (dest);
        compositeOver (*image, *onePixel (source));
        return image->getPixel (0, 0);
    };

    expectPixel (over ({ 255, 255, 255, 255 }, { 128, 255, 0, 0 }), 255, 255, 127, 127);
    expectPixel (over ({}, { 41, 255, 0, 0 }), 41, 254, 0, 0);
    expectPixel (over ({ 7, 1, 2, 3 }, { 0, 9, 9, 9 }), 7, 1, 2, 3);

    SxRgbaPixel blended (255, 0, 0, 0);
    blendPixelOver (blended, { 128, 255, 0, 0 });
    expectPixel (blended, 255, 128, 0, 0);

    auto image = onePixel ({ 0, 3, 4, 5 });
    image->flattenOntoColour ({ 255, 10, 20, 30 });
    expectPixel (image->getPixel (0, 0), 255, 10, 20, 30);

    SxImageAlphaByte mask (1, 1);
    mask.pixels[0] = 255;
    compositeThroughMask (*image, *onePixel ({ 255, 1, 2, 3 }), mask);
    expectPixel (image->getPixel (0, 0), 255, 1, 2, 3);
    compositeThroughInvertedMask (*image, *onePixel ({ 255, 9, 9, 9 }), mask);
    expectPixel (image->getPixel (0, 0), 255, 1, 2, 3);
    fillColourThroughInvertedMask (*image, SxRgbaPixel (0xffffffffu), mask);
    expectPixel (image->getPixel (0, 0), 255, 1, 2, 3);

    image = onePixel ({ 128, 200, 100, 0 });
    compositeUnderWithOpacity (*image, *onePixel ({ 255, 0, 0, 0 }), 1.0f);
    EXPECT_EQ (image->getPixel (0, 0), over ({ 255, 0, 0, 0 }, { 128, 200, 100, 0 }));
}

TEST (SxImageRgbaBytes, convertsChannels)
{
    const auto noise = makeNoise (20, 10);
    auto image = SxImageRgbaBytes::createCopy (noise.get());
    image->convertArgbToRgbaOrder();
    EXPECT_EQ (image->getPixel (0, 0).getPacked(),
               (noise->getPixel (0, 0).getPacked() >> 8) | (noise->getPixel (0, 0).getPacked() << 24));
    image->convertRgbaToArgbOrder();
    EXPECT_TRUE (image->equals (*noise));

    SxImageAlphaByte channel (20, 10);
    noise->extractChannel (channel, 2);
    image->clear();
    image->insertChannel (channel, 2);
    expectPixel (image->getPixel (3, 4), 0, 0, noise->getPixel (3, 4).green, 0);
}

TEST (Drawing, setsThePixelsOfLines)
{
    SxImageRgbaBytes image (4, 4);
    image.drawLine ({ -5, 2 }, { 5, 2 }, SxRgbaPixel (255u));
    EXPECT_EQ (image.getOpaqueBounds (0), SxRect (0, 2, 3, 2));

    SxImageAlphaByte thin (40, 20), thick (40, 20);
    thin.drawLine ({ 3, 4 }, { 35, 11 }, 255);
    thick.drawThickLine ({ 3, 4 }, { 35, 11 }, 255, 1);
    EXPECT_EQ (std::memcmp (thin.pixels, thick.pixels, 800), 0);

    SxImageAlphaByte band (40, 20);
    band.drawThickLine ({ 5, 10 }, { 30, 10 }, 255, 5);
    const auto bounds = band.getBoundsAboveThreshold (0);
    EXPECT_NEAR (bounds.bottom - bounds.top + 1, 5, 1);

    // Lines from beyond any raster: the first crosses this one, the second covers it, the others are none.
    const auto count = [] (const SxPoint& start, const SxPoint& end, float lineWidth)
    {
        SxImageAlphaByte mask (40, 20);
        mask.drawThickLine (start, end, 1, lineWidth);
        return std::count (mask.pixels, mask.pixels + 800, 1);
    };
    EXPECT_NEAR (count ({ -1e9f, 10 }, { 1e9f, 10 }, 5), 200, 40);
    EXPECT_EQ (count ({ -1e9f, 10 }, { 1e9f, 10 }, 1e9f), 800);
    EXPECT_EQ (count ({ 5, std::nanf ("") }, { 30, 10 }, 5), 0);
    EXPECT_EQ (count ({ 5, 10 }, { 30, 1e30f * 1e30f }, 5), 0);

    SxImageAlphaByte framed (5, 4);
    framed.fillRect ({ 0, 0, 4, 3 }, 7);
    framed.drawFramedRectangle ({ 1, 0, 4, 3 }, 50, 201, 0, 1);
    EXPECT_EQ (std::vector<uint8> (framed.getRowPointer (2), framed.getRowPointer (3)),
               (std::vector<uint8> { 7, 201, 50, 50, 201 }));
}

TEST (SxImageAlphaByte, samplesAndScales)
{
    SxImageAlphaByte two (2, 2);
    two.pixels[1] = 255;
    uint8 value = 0;
    EXPECT_EQ (two.sample (value, 0.5f, 0, 1), 127);

    const auto noise = makeMaskNoise (8, 6);

    for (int mode = 0; mode < 4; ++mode)
        EXPECT_EQ (noise->sample (value, 5, 2, mode), noise->getRowPointer (2)[5]) << mode;

    SxImageAlphaByte four (4, 4);
    four.drawFrom (two, { 0, 0, 1, 1 }, { 0, 0, 3, 3 }, 0);
    EXPECT_EQ (std::vector<uint8> (four.pixels, four.pixels + 4), (std::vector<uint8> { 0, 0, 0, 255 }));
}

TEST (OpenCv, worksOnWhenTheSystemGivesNoMoreThreads)
{
    GTEST_FLAG_SET (death_test_style, "threadsafe");

    const auto blurWithLittleMemory = []
    {
        shareThreadsWithOpenCv();
        cv::Mat picture (1000, 1000, CV_8UC1, cv::Scalar (7));

        int64 pages = 0;
        std::ifstream ("/proc/self/statm") >> pages;
        const rlim_t roomForTwoStacks = 20 << 20, bytes = (rlim_t) pages * 4096 + roomForTwoStacks;
        const rlimit limit { bytes, bytes };
        setrlimit (RLIMIT_AS, &limit);

        cv::GaussianBlur (picture, picture, {}, 5);
        std::_Exit (picture.at<uint8> (500, 500));
    };

    EXPECT_EXIT (blurWithLittleMemory(), testing::ExitedWithCode (7), "");
}
