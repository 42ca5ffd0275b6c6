#include "dormant/effects/catalogue/FilterCatalogue.h"
#include "dormant/effects/blend/FurtherBlends.h"
#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"
#include "framework/image/BlendModes.h"
#include "framework/image/SxImageRgbaFloat.h"
#include "support/Ratios.h"

#include <sys/resource.h>

// Both sides work on one thread.

namespace
{
constexpr int width = 4000, height = 3000;

/** The processor's time, which other programs disturb least. A parallel loop inside another one stays on its thread. */
template <class Work>
double secondsOnOneThread (Work&& work)
{
    const auto start = std::clock();

    parallelFor (2,
                 [&] (int index)
                 {
                     if (index == 0)
                         work();
                 });

    return (double) (std::clock() - start) / CLOCKS_PER_SEC;
}

template <class Work>
void add (const std::string& name, Work work)
{
    const auto run = [work] (benchmark::State& state)
    {
        for (auto _ : state)
            state.SetIterationTime (secondsOnOneThread (work));
    };

    benchmark::RegisterBenchmark (name.c_str(), run)
        ->Unit (benchmark::kMillisecond)
        ->Iterations (1)
        ->Repetitions (4)
        ->UseManualTime();
}

/** First of all, so that the process's peak is the segmentation's. */
bool segmentationFitsInMemory()
{
    makeScene (width, height)->fillRegionsWithMeanColour (0.8f, 300, 50);
    rusage usage;
    getrusage (RUSAGE_SELF, &usage);
    std::printf ("The segmentation of 12 megapixels takes %ld MB (limit 1000)\n", usage.ru_maxrss / 1024);
    return usage.ru_maxrss / 1024 <= 1000;
}

/** With nine times the pixels no filter may take three times as long for each. */
bool timesGrowWithThePixels()
{
    const auto secondsFor = [] (const CatalogueEntry& entry, const SxImageRgbaBytes& scene)
    {
        // Short times are mostly the cost of fresh memory.
        const auto once = [&] { return secondsOnOneThread ([&] { entry.run (scene, false, nullptr); }); };
        return jmax (0.005, jmin (once(), once()));
    };

    const auto small = makeScene (400, 300), large = makeScene (1200, 900);
    std::pair<double, String> worst;

    for (auto& entry : getFilterCatalogue())
        if (! entry.name.contains ("tensorDiffusion")) // its number of sweeps grows with the size
            worst = std::max (worst, { secondsFor (entry, *large) / secondsFor (entry, *small) / 9, entry.name });

    std::printf ("The time for each pixel grows most in %s: %.2g times (limit 3)\n", worst.second.toRawUTF8(),
                 worst.first);
    return worst.first <= 3;
}
}

int main (int argc, char** argv)
{
    const bool fits = segmentationFitsInMemory(), grows = timesGrowWithThePixels();
    cv::setNumThreads (1);

    const auto photo = makeScene (width, height), layer = photo->rotated180();
    SxImageRgbaBytes result (width, height);
    SxImageRgbaFloat lab (width, height);
    const SxImageAlphaByte mask (*layer);

    const auto matOf = [] (const SxImageRgbaBytes& image) { return cv::Mat (height, width, CV_8UC4, image.pixels); };
    const auto in = matOf (*photo), other = matOf (*layer);
    auto out = matOf (result);
    cv::Mat colours, floats, cvLab;
    cv::cvtColor (in, colours, cv::COLOR_RGBA2RGB);
    colours.convertTo (floats, CV_32F, 1.0 / 255);

    add ("boxBlur3", [&] { SxImageRgbaBytes::boxBlurInto (*photo, result, 3); });
    add ("boxBlur100", [&] { SxImageRgbaBytes::boxBlurInto (*photo, result, 100); });
    add ("boxFilter", [&] { cv::boxFilter (in, out, -1, { 31, 31 }); });
    add ("median", [&] { SxImageRgbaBytes::medianFilterHistogramInto (*photo, result, 15); });
    add ("medianBlur", [&] { cv::medianBlur (in, out, 31); });
    add ("labAndBack",
         [&]
         {
             photo->toLabFloatInto (lab);
             result.fromLabFloat (lab);
         });
    add ("cvtColor",
         [&]
         {
             cv::cvtColor (floats, cvLab, cv::COLOR_RGB2Lab);
             cv::cvtColor (cvLab, floats, cv::COLOR_Lab2RGB);
         });
    add ("multiply", [&] { blendMultiply (result, *photo, *layer); });
    add ("linearBurn", [&] { blendLinearBurn (result, *photo, *layer); });
    add ("maskedOverlay", [&] { blendOverlayThroughMask (result, *photo, *layer, mask); });
    add ("maskedLinearLight", [&] { blendLinearLightThroughMask (result, *photo, *layer, mask); });
    add ("reflect", [&] { blendReflect (result, *photo, *layer); });
    add ("softDodge", [&] { blendSoftDodge (result, *photo, *layer); });
    add ("softLightThrice", [&] { result.softLightInto (*photo, *layer); });
    add ("hslHue", [&] { blendHslHue (result, *photo, *layer); });
    add ("hslColor", [&] { blendHslColor (result, *photo, *layer); });
    add ("hslColorOnBase", [&] { blendHslColorOnBase (result, *photo, *layer); });
    add ("overlayWithStrength", [&] { blendOverlayWithStrength (result, *photo, *layer, 0.7f); });
    add ("greyLight", [&] { blendGreyLight (result, *photo, *layer, 0.7f); });
    add ("colorBurn", [&] { colorBurnThroughMask (result, *photo, mask, 0.7f); });
    add ("weightedMultiply", [&] { multiplyByMaskWeighted (result, *photo, mask, &mask, 0.7f); });
    add ("luminanceOverlay", [&] { blendOverlayByLuminanceThroughMask (result, *photo, *layer, mask); });
    add ("fourByMask", [&] { result.blendFourByMask (*photo, *layer, *photo, mask); });
    add ("addWeighted", [&] { cv::addWeighted (in, 0.4, other, 0.6, 0, out); });

    const int failed = runWithRatios (argc, argv,
                                      { { "boxBlur3", "boxFilter", 3 },
                                        { "boxBlur100", "boxFilter", 3 },
                                        { "boxBlur100", "boxBlur3", 1.3 },
                                        { "median", "medianBlur", 3 },
                                        { "labAndBack", "cvtColor", 4 },
                                        { "multiply", "addWeighted", 4 },
                                        { "linearBurn", "addWeighted", 4 },
                                        { "maskedOverlay", "addWeighted", 4 },
                                        { "maskedLinearLight", "addWeighted", 4 },
                                        { "reflect", "addWeighted", 4 },
                                        { "softDodge", "addWeighted", 4 },
                                        { "softLightThrice", "addWeighted", 4 },
                                        { "hslHue", "addWeighted", 4 },
                                        { "hslColor", "addWeighted", 4 },
                                        { "hslColorOnBase", "addWeighted", 4 },
                                        { "overlayWithStrength", "addWeighted", 4 },
                                        { "greyLight", "addWeighted", 4 },
                                        { "colorBurn", "addWeighted", 4 },
                                        { "weightedMultiply", "addWeighted", 4 },
                                        { "luminanceOverlay", "addWeighted", 4 },
                                        { "fourByMask", "addWeighted", 4 } });

    return fits && grows ? failed : 1;
}
