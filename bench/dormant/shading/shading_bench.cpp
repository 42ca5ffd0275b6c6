#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/records/SxStroke.h"
#include "dormant/shading/KnownRegions.h"
#include "dormant/shading/superpixels/SlicSegmenter.h"
#include "support/Ratios.h"

namespace
{
// 4 megapixels in 4096 superpixels, and 1.
constexpr int side = 2048, step = 32, count = (side / step) * (side / step), levels = 5, bins = 5;

const KnownRegions& large()
{
    static const KnownRegions regions (side, side, 90);
    return regions;
}

const KnownRegions& small()
{
    static const KnownRegions regions (side / 2, side / 2, 90);
    return regions;
}

void slic()
{
    LabelPlane labels;
    int labelCount;
    SlicSegmenter().segmentWithStep (large().picture, labels, labelCount, step);
}

void openCvSlic()
{
    const auto segmenter = cv::ximgproc::createSuperpixelSLIC (large().labMat, cv::ximgproc::SLICO, step);
    segmenter->iterate (10);
    segmenter->enforceLabelConnectivity (25);
}

void seeds()
{
    SeedsSegmenter segmenter (SeedsPicture (large().lab), levels, 2, 2, bins, 1, 0.1f);
    segmenter.initialize();
    segmenter.iterate (2);
}

// Its iterations are passes over the pixels, of which ours makes two for each.
void openCvSeeds()
{
    cv::ximgproc::createSuperpixelSEEDS (side, side, 3, count, levels, 1, bins)->iterate (large().labMat, 4);
}

void findPencilStrokes (const KnownRegions& regions)
{
    std::vector<SxStroke> strokes;
    regions.picture.generatePencilStrokes (strokes, 100, 1, 10, SxBrush (3));
}

void add (const char* name, void (*work)())
{
    const auto run = [work] (benchmark::State& state)
    {
        // Inside a parallel loop all further ones stay on the thread.
        for (auto _ : state)
            parallelFor (2, [work] (int index) { index == 0 ? work() : void(); });
    };

    benchmark::RegisterBenchmark (name, run)
        ->Unit (benchmark::kMillisecond)
        ->MeasureProcessCPUTime()
        ->Iterations (1)
        ->Repetitions (3);
}
}

int main (int argc, char** argv)
{
    cv::setNumThreads (1);
    large();
    small();

    add ("slic", slic);
    add ("openCvSlic", openCvSlic);
    add ("seeds", seeds);
    add ("openCvSeeds", openCvSeeds);
    add ("pencilStrokes4MP", [] { findPencilStrokes (large()); });
    add ("pencilStrokes1MP", [] { findPencilStrokes (small()); });

    return runWithRatios (
        argc, argv,
        { { "slic", "openCvSlic", 2 }, { "seeds", "openCvSeeds", 2 }, { "pencilStrokes4MP", "pencilStrokes1MP", 6 } });
}
