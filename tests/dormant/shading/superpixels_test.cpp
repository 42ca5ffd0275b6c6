#include "KnownRegions.h"
#include "Pictures.h"

#include "dormant/shading/colours/LinearRandom.h"
#include "dormant/shading/superpixels/SeedsMeanSegmenter.h"
#include "dormant/shading/superpixels/SlicSegmenter.h"
#include "dormant/shading/superpixels/SxColorRegionMap.h"

namespace
{
cv::Mat matOf (const LabelPlane& labels) { return { labels.height, labels.width, CV_32S, labels.pixels }; }

LabelPlane planeOf (const Levels& labels, int width)
{
    LabelPlane plane (width, (int) labels.size() / width);
    std::copy (labels.begin(), labels.end(), plane.pixels);
    return plane;
}

cv::Mat bordersOf (const cv::Mat& labels)
{
    const cv::Rect inner (0, 0, labels.cols - 1, labels.rows - 1);
    return (labels (inner) != labels (inner + cv::Point (1, 0)))
           | (labels (inner) != labels (inner + cv::Point (0, 1)));
}

/** The percentage of the true borders with a found one at most a pixel away. */
double boundaryRecall (const LabelPlane& truth, const cv::Mat& labels)
{
    cv::Mat near;
    cv::dilate (bordersOf (labels), near, {});
    return 100.0 * cv::countNonZero (bordersOf (matOf (truth)) & near) / cv::countNonZero (bordersOf (matOf (truth)));
}

struct Segmentation
{
    LabelPlane labels;
    int count = 0;

    Segmentation (SeedsSegmenter&& seeds)
    {
        seeds.initialize();
        seeds.iterate (2);
        labels = seeds.getLabels();
        count = seeds.getSuperpixelCount();
    }

    Segmentation (const SxImageRgbaBytes& picture, decltype (&SlicSegmenter::segmentWithStep) entry, int number)
    {
        (SlicSegmenter().*entry) (picture, labels, count, number);
    }

    /** Each label is one connected region, and there are no others. */
    bool isSound() const
    {
        cv::Mat pieces;

        for (int label = 0; label < count; ++label)
            if (cv::connectedComponents (matOf (labels) == label, pieces, 4) != 2)
                return false;

        return cv::countNonZero ((matOf (labels) < 0) | (matOf (labels) >= count)) == 0;
    }
};

constexpr auto byStep = &SlicSegmenter::segmentWithStep, byCount = &SlicSegmenter::segmentWithCount;
}

TEST (Superpixels, FindKnownBordersAsWellAsOpenCv)
{
    const KnownRegions known (256, 192, 45);
    const SeedsPicture lab (known.lab);
    cv::Mat slicLabels, seedsLabels;

    const auto slic = cv::ximgproc::createSuperpixelSLIC (known.labMat, cv::ximgproc::SLICO, 16);
    slic->iterate (10);
    slic->enforceLabelConnectivity (25);
    slic->getLabels (slicLabels);

    const auto seeds = cv::ximgproc::createSuperpixelSEEDS (256, 192, 3, 192, 4, 1, 5);
    seeds->iterate (known.labMat, 4);
    seeds->getLabels (seedsLabels);

    const std::tuple<const char*, Segmentation, cv::Mat> cases[] = {
        { "SLIC", { known.picture, byStep, 16 }, slicLabels },
        { "SLIC by count", { known.picture, byCount, 192 }, slicLabels },
        { "SEEDS", SeedsSegmenter (lab, 192, 5, 1, 0.1f), seedsLabels },
        { "SEEDS by means", SeedsMeanSegmenter (lab, 192, 5, 1, 0.1f, 0.25f), seedsLabels },
    };

    for (auto& [name, ours, theirs] : cases)
    {
        const double recall = boundaryRecall (known.truth, matOf (ours.labels)),
                     yardstick = boundaryRecall (known.truth, theirs);
        std::cout << name << ": " << ours.count << " superpixels, recall " << recall << " beside " << yardstick
                  << std::endl;
        EXPECT_GT (recall, yardstick - 5) << name;
        EXPECT_TRUE (ours.isSound()) << name;
    }
}

TEST (Superpixels, AreSoundOnTinyThinPlainAndNoisyPictures)
{
    for (auto [width, height] : { std::pair (1, 1), { 3, 3 }, { 3, 40 }, { 90, 1 }, { 37, 29 }, { 71, 53 } })
    {
        for (auto& picture :
             { plainPicture (width, height, opaque (70)), noisePicture (width, height), makeScene (width, height) })
        {
            for (int number : { 0, 2, 9, 40, 1000 })
            {
                SCOPED_TRACE (testing::Message() << width << " x " << height << ", " << number);
                const SeedsPicture lab (picture);
                EXPECT_TRUE (Segmentation (*picture, byStep, number + 2).isSound());
                EXPECT_TRUE (Segmentation (*picture, byCount, number % 999).isSound());
                EXPECT_TRUE (Segmentation (SeedsSegmenter (lab, number, 3, 0, 0)).isSound());
                EXPECT_TRUE (Segmentation (SeedsMeanSegmenter (lab, 3, 2, 4, number, 1, 0, 0)).isSound());
            }
        }
    }
}

TEST (Seeds, ChooseTheirGridAndDescendIt)
{
    SeedsMeanSegmenter seeds (SeedsPicture (plainPicture (640, 480, opaque (9))), 200, 5, 1, 0.1f, 0.25f);
    EXPECT_EQ (std::tuple (seeds.getSuperpixelCount(), seeds.blockWidthAtLevel (5), seeds.blockHeightAtLevel (5),
                           seeds.gridColumnsAtLevel (5)),
               std::tuple (200, 32, 48, 20));

    seeds.setLevelCount (6);
    seeds.setMinimumBlockSize (3, 7);
    seeds.setSpatialShare (1);
    seeds.initialize();
    EXPECT_EQ (std::pair (seeds.getCurrentLevel(), seeds.getSuperpixelCount()), std::pair (5, 12));
    EXPECT_EQ (Levels (seeds.getLabels().getRowPointer (3), seeds.getLabels().getRowPointer (3) + 14),
               (Levels { 6, 6, 7, 7, 8, 8, 9, 9, 10, 10, 11, 11, 11, -1 }));
}

TEST (Seeds, MoveABorderOntoAnEdge)
{
    const auto halves = drawPicture (32, 16, [] (int x, int) { return opaque (x < 21 ? 40 : 200); });
    const auto expected = levelsOf (*drawMask (32, 16, [] (int x, int) { return x < 21 ? 0 : 1; }));
    EXPECT_EQ (levelsOf (Segmentation (SeedsSegmenter (SeedsPicture (halves), 4, 2, 2, 5, 0, 0.1f)).labels), expected);
    EXPECT_EQ (levelsOf (Segmentation (SeedsMeanSegmenter (SeedsPicture (halves), 2, 2, 5, 4, 1, 0.1f, 0)).labels),
               expected);
}

TEST (Slic, ConvertsColoursAndKeepsAGridOnAPlainPicture)
{
    std::vector<SlicSegmenter::Channel> l, a, b;
    SlicSegmenter::framesToLabPlanes ({ rowOf ({ opaque (0), opaque (255), opaque (255, 0, 0) }).get() }, l, a, b);
    EXPECT_NEAR (l.at (0).pixels[0], 0, 1.0e-9);
    EXPECT_NEAR (l[0].pixels[1], 100, 0.001);
    EXPECT_NEAR (a[0].pixels[2], 80.09, 0.02);
    EXPECT_NEAR (b[0].pixels[2], 67.20, 0.02);

    const auto plain = plainPicture (100, 100, opaque (70));
    EXPECT_EQ (Segmentation (*plain, byStep, 10).count, 100);
    EXPECT_EQ (Segmentation (*plain, byCount, 100).count, 95);
}

TEST (Slic, TracesBorders)
{
    const auto labels = planeOf ({ 0, 0, 0, 1, 1, 1, 0, 0, 0, 1, 1, 1 }, 6);
    std::vector<uint32> thin (12, 7), twoTone (12, 7);
    SlicSegmenter::traceBorders (thin.data(), labels, 9);
    SlicSegmenter::traceBordersTwoTone (twoTone.data(), labels);
    EXPECT_EQ (thin, (std::vector<uint32> { 7, 7, 9, 7, 7, 7, 7, 7, 9, 7, 7, 7 }));
    EXPECT_EQ (twoTone, (std::vector<uint32> { 7, 0, 0xffffff, 0xffffff, 0, 7, 7, 0, 0xffffff, 0xffffff, 0, 7 }));
}

TEST (LabelTools, CountRenumberAndPaint)
{
    auto labels = planeOf ({ 7, 7, 3, 3, 9, 7 }, 3);
    EXPECT_EQ (countDistinctLabels (labels), 3);
    relabelConsecutive (labels);
    EXPECT_EQ (levelsOf (labels), (Levels { 0, 0, 1, 1, 2, 0 }));

    labels = planeOf ({ 0, 0, -1 }, 3);
    const std::vector pixels { opaque (10), SxRgbaPixel (5, 13, 13, 13), opaque (99) };
    EXPECT_EQ (coloured (pixels, [&] (auto& p) { paintLabelMeans (labels, p); }),
               (std::vector { opaque (11), SxRgbaPixel (5, 11, 11, 11), opaque (0) }));
    EXPECT_EQ (pixelsIn (*outlineSuperpixels (labels, *rowOf (pixels), { 1, 2, 259 })),
               (std::vector { opaque (10), SxRgbaPixel (0, 3, 2, 1), SxRgbaPixel (0, 3, 2, 1) }));

    // The fourth to sixth numbers are 26500, 19169 and 15724.
    LinearRandom::forThisThread().setSeed (1);
    EXPECT_EQ (coloured (pixels, [&] (auto& p) { paintRandomLabelColours (labels, p); })[0], opaque (108, 225, 132));
}

TEST (LabelTools, SmallUtilities)
{
    EXPECT_TRUE (isBrighter (opaque (0, 255, 0), opaque (255, 0, 0))
                 && isBrighter (opaque (255, 0, 0), opaque (0, 0, 255)));
    EXPECT_EQ (firstDifferences ({ 3, 5, 4 }), (std::vector<float> { 3, 2, -1 }));
    EXPECT_TRUE (neighbours8 (9 << 16, 10, 10) == (std::vector<Point<uint16>> { { 1, 9 }, { 0, 8 }, { 1, 8 } }));

    int x = 0, y = 0;
    maskCentroid (*boxMask (100000, 4, { 0, 2, 100000, 2 }), x, y);
    EXPECT_EQ (std::pair (x, y), std::pair (49999, 2));

    const std::vector<uint8> bytes (20000, 255);
    EXPECT_EQ (adler32Checked (1, bytes.data(), bytes.size(), true), 0x9f51d664u);
    EXPECT_EQ (std::tuple (adler32Checked (0, bytes.data(), 0, false), adler32Checked (0, bytes.data(), 0, true),
                           adler32Checked (5, nullptr, 9, true)),
               std::tuple (0u, 0xffffffff, 1u));
}

TEST (SxColorRegionMap, KnowsRegionsAndNeighboursThroughMerges)
{
    // Keys 2 2 3 4
    //      5 5 5 4
    const auto labels =
        drawPicture (4, 2, [] (int x, int y) { return opaque (0, 0, x == 3 ? 3 : (y == 1 ? 4 : 1 + x / 2)); });
    SxColorRegionMap map;
    EXPECT_TRUE (map.buildFromLabels (*labels));
    EXPECT_EQ (labels->getPixel (0, 1), opaque (0, 0, 5));
    EXPECT_EQ (map.neighbours, (decltype (map.neighbours) {
                                   { 2, { 3, 5 } }, { 3, { 2, 4, 5 } }, { 4, { 3, 5 } }, { 5, { 2, 3, 4 } } }));
    map.sortKeysBySize();
    EXPECT_EQ (map.keys, (Levels { 5, 2, 4, 3 }));

    map.regions[3].extraValuesA = { 8 };
    map.mergeRegions ({ 3, 4 });
    map.mergeRegions ({ 3, 4 });
    EXPECT_EQ (map.neighbours, (decltype (map.neighbours) { { 2, { 4, 5 } }, { 4, { 2, 5 } }, { 5, { 2, 4 } } }));
    EXPECT_EQ (map.regions[4].extraValuesA.size(), 1u);

    std::array<int, 4> box;
    map.regions[4].bounds (box[0], box[1], box[2], box[3]);
    EXPECT_EQ (box, (std::array { 2, 0, 2, 2 }));

    const auto marked = drawPicture (4, 2, [] (int x, int y) { return opaque (x + y == 0 ? 1 : 0); });
    map.mergeUniformNeighbours (*marked);
    EXPECT_EQ (map.keys, (Levels { 2, 4 }));
    EXPECT_EQ (std::pair (map.isUniform (*marked, 2), map.isUniform (*marked, 4)), std::pair (false, true));

    std::vector pairs { SxColorRegionMap::orderedPair (9, 1), SxColorRegionMap::orderedPair (3, 4) };
    SxColorRegionMap::sortPairsByFirst (pairs, true);
    EXPECT_EQ (pairs, (decltype (pairs) { { 3, 4 }, { 1, 9 } }));
}

TEST (SxColorRegionMap, PaintsRegionsInTheNearestColours)
{
    const auto source = rowOf ({ opaque (40), opaque (60), opaque (90), opaque (10) });
    const std::vector palette { opaque (0), opaque (100), opaque (0) };

    for (bool merge : { false, true })
    {
        const auto labels = rowOf ({ opaque (255), opaque (254), opaque (10, 20, 30), opaque (0) });
        SxImageRgbaBytes output (4, 1);
        const SxColorRegionMap map (&output, *source, *labels, palette, true, merge, 1);
        EXPECT_EQ (pixelsIn (output), (std::vector { opaque (0), opaque (0), opaque (100), opaque (0) }));
        EXPECT_EQ (map.keys, merge ? (Levels { 1, 0x0a141f }) : (Levels { 1, 0x0a141f, 0xfefeff }));
        EXPECT_EQ (map.neighbours.empty(), merge);
    }
}
