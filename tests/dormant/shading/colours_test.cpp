#include "Pictures.h"

#include "dormant/shading/colours/LevelPosteriser.h"
#include "dormant/shading/colours/LinearRandom.h"
#include "dormant/shading/colours/PaletteExtraction.h"
#include "dormant/shading/colours/PaletteSearch.h"
#include "dormant/shading/colours/Remapping.h"
#include "dormant/shading/colours/ToneCurve.h"
#include "framework/core/OpenCv.h"

#include <numeric>

namespace
{
QuantPalette greyPalette (const std::vector<std::array<float, 3>>& alphaGreyAndPopularity)
{
    QuantPalette palette;

    for (auto [alpha, grey, popularity] : alphaGreyAndPopularity)
        palette.entries.push_back ({ { alpha, grey, grey, grey }, popularity });

    return palette;
}

double meanOf (const Levels& levels)
{
    return std::accumulate (levels.begin(), levels.end(), 0.0) / (double) levels.size();
}

cv::Mat coloursOf (const SxImageRgbaBytes& picture)
{
    cv::Mat colours;
    cv::Mat ((int) picture.getNumPixels(), 4, CV_8U, picture.pixels).colRange (1, 4).convertTo (colours, CV_32F);
    return colours;
}
}

TEST (ToneCurve, IsTheNaturalSplineWithLevelEnds)
{
    const auto tableOf = [] (std::vector<SxPoint> points) { return buildToneCurveTable (points); };
    Levels identity (256);
    std::iota (identity.begin(), identity.end(), 0);

    EXPECT_EQ (tableOf ({ { 0.5f, 0.5f } }), Levels (256, 127));
    EXPECT_EQ (tableOf ({ { -2, 0 }, { -1, 0.7f }, { 1, 1 }, { 3, 0 } }), identity);
    EXPECT_EQ (tableOf ({}), identity);

    // An arch is 3x - 4x^3 in its first half; 0.199 is read at 0.2.
    std::vector<SxPoint> arch { { 0, 0 }, { 0.5f, 1 }, { 1, 0 } };
    EXPECT_NEAR (evaluateToneCurve (0.199f, arch), 0.568f, 1.0e-5f);
    EXPECT_NEAR (evaluateFourPointToneCurve (0.2f, arch[0], arch[1], arch[1], arch[2]), 0.568f, 1.0e-5f);
    EXPECT_EQ (evaluateToneCurve (0.4999f, arch), 1);
}

TEST (LinearRandom, HasItsKnownSequence)
{
    LinearRandom random;
    EXPECT_EQ ((Levels { random.next(), random.next(), random.next() }), (Levels { 41, 18467, 6334 }));
}

TEST (Palettes, FewColoursStayAsTheyAreLeastPopularFirst)
{
    const std::vector pixels { opaque (200, 10, 1), opaque (3, 128, 255), opaque (200, 10, 1) };
    const auto picture = rowOf (pixels);
    SxImageAlphaByte indices (3, 1);
    EXPECT_EQ (extractPalette (*picture, 4, false, &indices), (std::vector { pixels[1], pixels[0] }));
    EXPECT_EQ (pixelsIn (*picture), pixels);
    EXPECT_EQ (levelsOf (indices), (Levels { 1, 0, 1 }));

    // 255 * (144 / 255) ^ (0.5499 / 0.45455) is 127.7.
    EXPECT_EQ (extractPaletteColours (*rowOf ({ opaque (255), opaque (144), opaque (144) }), 4, true, 9),
               (std::vector { opaque (128), opaque (255) }));
    EXPECT_EQ (extractPaletteColours (*rowOf ({ opaque (255), opaque (144), opaque (144) }), 4, false, 6),
               (std::vector { opaque (255), opaque (127) }));
}

TEST (Palettes, AGivenPaletteIsUsedAsItIs)
{
    const std::vector pixels { opaque (120), opaque (10), SxRgbaPixel (0, 9, 9, 9) };
    EXPECT_EQ (coloured (pixels,
                         [] (auto& p) {
                             remapToPalette (p, { opaque (128), opaque (0) }, false);
                         })[0],
               opaque (144));
    EXPECT_EQ (coloured (pixels, [] (auto& p) { remapToPalette (p, {}, true); }), pixels);

    const auto borrowed = coloured (pixels,
                                    [] (auto& p) {
                                        extractPaletteFrom (p, 2, false, *rowOf ({ opaque (150), opaque (30) }));
                                    });
    EXPECT_EQ (std::tuple (borrowed[0], borrowed[1], borrowed[2].alpha), std::tuple (opaque (150), opaque (30), 0));
}

TEST (Palettes, ComeNearToOpenCvsKmeans)
{
    for (auto [width, colours] : { std::pair (120, 4), { 120, 24 }, { 520, 8 } })
    {
        const auto picture = makeScene (width, 40);
        const auto original = coloursOf (*picture);
        EXPECT_EQ ((int) extractPalette (*picture, colours, false, nullptr).size(), colours);

        cv::Mat labels;
        cv::setRNGSeed (1);
        const double best =
            cv::kmeans (original, colours, labels, { cv::TermCriteria::COUNT, 30, 0 }, 2, cv::KMEANS_PP_CENTERS);
        EXPECT_LT (cv::norm (coloursOf (*picture), original), 1.15 * std::sqrt (best)) << colours;
    }

    const auto noise = noisePicture (40, 40);
    EXPECT_LE (extractPalette (*noise, 5000, true, nullptr).size(), 256u);
    EXPECT_EQ (alphasOf (*noise), alphasOf (*noisePicture (40, 40)));

    EXPECT_EQ (filtered ({ 10, 10, 12, 12, 200, 200 }, [] (auto& m) { quantiseMaskLevels (m, 2, false); }),
               (Levels { 11, 11, 11, 11, 200, 200 }));
}

TEST (Palettes, DitherKeepsTheMeanAndRepeats)
{
    const auto dithered = []
    {
        const auto picture = plainPicture (40, 40, opaque (110));
        extractPaletteFrom (*picture, 2, true, *rowOf ({ opaque (100), opaque (140) }));
        return redsOf (*picture);
    };

    EXPECT_NEAR (meanOf (dithered()), 110, 2);
    EXPECT_EQ (dithered(), dithered());

    // A map of zeros switches it off.
    QuantImage image (*plainPicture (8, 8, opaque (110)));
    image.ditherMap = SxFloatPlane (8, 8);
    auto palette = greyPalette ({ { 0.5f, 0, 0 }, { 1, 0.32f, 0 }, { 1, 0.48f, 0 } });
    QuantOptions options;
    options.dither = options.fixedPalette = true;
    options.speed = 5;
    QuantRemapResult result;
    EXPECT_EQ (remapImage (palette, image, result, options), 0);
    EXPECT_EQ (levelsOf (result.indices), Levels (64, 1));
    EXPECT_EQ (std::pair (result.translucentCount, image.ditherMap.width), std::pair (1, 0));

    // A run of 3 with 3 like it beside it.
    result.indices = Plane<uint8> (4, 2);
    SxFloatPlane map (4, 2, 1.0f);
    weightDitherMap (result, map);
    EXPECT_FLOAT_EQ (pixelAt (map, 3, 1), 1 - 2.5f / 8.5f);
}

TEST (Palettes, AreSortedAndMayBeRefused)
{
    const auto sorted = [] (bool clearEntryLast)
    {
        auto palette = greyPalette ({ { 1, 0, 4 }, { 0, 0, 3 }, { 1, 0, 1 }, { 0.5f, 0, 2 } });
        QuantOptions options;
        options.clearEntryLast = clearEntryLast;
        sortPalette (palette, options);
        Levels order;

        for (auto& entry : palette.entries)
            order.push_back ((int) entry.popularity);

        return order;
    };

    EXPECT_EQ (sorted (false), (Levels { 2, 3, 1, 4 }));
    EXPECT_EQ (sorted (true), (Levels { 1, 2, 4, 3 }));
    EXPECT_FLOAT_EQ (greyPalette ({ { 1, 0, 0 }, { 1, 1, 0 }, { 1, 0.5f, 0 } }).distanceToClosestOther (0), 1.5f);

    // Black and white are each 1.5 from their mean.
    for (double limit : { 1.4, 1.6 })
    {
        QuantHistogram histogram { { { { 1, 0, 0, 0 }, 1, 1 }, { { 1, 1, 1, 1 }, 1, 1 } }, 2 };
        QuantOptions options;
        options.maxColours = 1;
        options.largestError = limit;
        options.speed = 9;
        EXPECT_EQ (quantiseHistogram (histogram, options).has_value(), limit > 1.5);
    }
}

TEST (Palettes, NoiseIsLessImportantThanAnEdge)
{
    QuantImage image (
        *drawPicture (60, 20, [] (int x, int y) { return opaque (x < 20 ? (x + y) % 2 * 144 : (x < 40 ? 0 : 144)); }));
    buildDetailPlanes (image);
    EXPECT_LT (pixelAt (image.importance, 8, 10), 0.01f);
    EXPECT_NEAR (pixelAt (image.importance, 40, 10), 1, 0.01f);
    EXPECT_NEAR (pixelAt (image.edges, 40, 10), 0.5f, 0.01f);
}

TEST (LevelPosteriser, MovesLevelsToTheValuesAndDithersInThirds)
{
    const auto posterised = [] (const std::vector<SxRgbaPixel>& pixels, int levels)
    { return coloured (pixels, [=] (auto& p) { posteriseLevels (p, levels, false); }); };

    EXPECT_EQ (posterised ({ opaque (100), opaque (111), opaque (5), { 0, 1, 2, 3 } }, 3),
               (std::vector { opaque (105), opaque (105), opaque (0), SxRgbaPixel() }));

    // Half the light is at 186.08, the thirds at 154.8 and 212.1.
    EXPECT_EQ (posterised ({ opaque (186, 187, 0) }, 2)[0], opaque (0, 255, 0));
    EXPECT_EQ (
        coloured ({ opaque (154, 155, 213), opaque (155, 212, 213) }, [] (auto& p) { posteriseLevels (p, 0, true); }),
        (std::vector { opaque (0, 255, 255), opaque (0, 0, 255) }));

    const auto noise = noisePicture (20, 20);
    noise->raiseAlpha (1);
    EXPECT_EQ (posterised (pixelsIn (*noise), 256), pixelsIn (*noise));
}
