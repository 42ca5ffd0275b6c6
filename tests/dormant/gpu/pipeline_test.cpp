#include "dormant/gpu/AllPipelines.h"

#include "dormant/gpu/pipelines/Pipelines.h"

#include <thread>

namespace
{
struct EveryPipeline : GlTest, testing::WithParamInterface<Pipeline>
{
    const Picture original = scenePicture (200, 56);

    Picture run() const
    {
        auto picture = copyOf (original);
        GetParam().run (*picture);
        return picture;
    }
};

using Pipelines = GlTest;
}

TEST_P (EveryPipeline, needsGlRunsOnAnyThreadShowsNoTilesAndLeavesNothingBehind)
{
    Picture onWorker;
    runWithoutGl ([&] { onWorker = run(); });
    EXPECT_EQ (difference (onWorker, original), 0);

    std::thread ([&] { onWorker = run(); }).join();
    EXPECT_GT (difference (onWorker, original), 8);
    const auto objects = GlObjectCounts::now();
    EXPECT_EQ (difference (run(), onWorker), 0);

    const ScopedValueSetter<int> smallTiles (gpuTileLimit, 47);
    EXPECT_LE (difference (run(), onWorker), 1);
    EXPECT_EQ (GlObjectCounts::now().asArray(), objects.asArray());
}

TEST_P (EveryPipeline, takesTinyAndEmptyPictures)
{
    for (auto [width, height] : { std::pair (3, 2), { 0, 0 } })
        GetParam().run (*scenePicture (width, height));
}

INSTANTIATE_TEST_SUITE_P (Gpu, EveryPipeline, testing::ValuesIn (allPipelines()),
                          [] (auto& test) { return test.param.name; });

TEST_F (Pipelines, thePassThroughIsExact)
{
    warmUpGpuContext();

    for (auto [width, height] : { std::pair (256, 256), { 1, 7 }, { 251, 3 } })
    {
        const auto picture = randomPicture (width, height, false);
        picture->passThroughOnGpu();
        EXPECT_EQ (difference (picture, randomPicture (width, height, false)), 0);
    }
}

TEST_F (Pipelines, aThousandRunsLeaveNothingBehind)
{
    const auto picture = scenePicture (8, 8);

    const auto runFour = [&] (float length)
    {
        picture->unsharpMaskLabOnGpu (2, 1, 0, 0);
        picture->localContrastOnGpu (4, 1);
        picture->motionBlurOnGpu (length, 0, 0); // another length replaces the cached program
        picture->diffuseOnGpu (300, 2, 0);
    };

    runFour (1);
    const auto objects = GlObjectCounts::now();

    for (int i = 0; i < 250; ++i)
        runFour ((float) (2 + i / 50));

    EXPECT_EQ (GlObjectCounts::now().asArray(), objects.asArray());
}

TEST (RowsFromBuffer, areAddressedByTheirOwnNumber)
{
    const auto wide = randomPicture (5, 3), picture = flatPicture (3, 3, grey (0));
    picture->copyRowRangeFromBuffer ((const uint8*) wide->pixels, 20, 1, 1);
    EXPECT_EQ (picture->getPixel (2, 1), wide->getPixel (2, 1));
    EXPECT_EQ (picture->getPixel (2, 2), grey (0));
    picture->copyRowsFromBuffer ((const uint8*) wide->pixels, 20);
    EXPECT_EQ (picture->getPixel (2, 2), wide->getPixel (2, 2));
}
