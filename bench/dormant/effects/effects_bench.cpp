#include "dormant/effects/catalogue/FilterCatalogue.h"
#include "dormant/effects/blend/FurtherBlends.h"
#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"
#include "framework/image/BlendModes.h"
#include "framework/image/Compositing.h"
#include "framework/image/SxImageRgbaFloat.h"
#include "support/Ratios.h"

#include <malloc.h>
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
void add (const std::string& name, Work work, int repetitions = 4)
{
    const auto run = [work] (benchmark::State& state)
    {
        for (auto _ : state)
            state.SetIterationTime (secondsOnOneThread (work));
    };

    benchmark::RegisterBenchmark (name.c_str(), run)
        ->Unit (benchmark::kMillisecond)
        ->Iterations (1)
        ->Repetitions (repetitions)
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

/** For each pixel. A quick filter is repeated until the time can be measured. */
double secondsPerPixel (const CatalogueEntry& entry, const SxImageRgbaBytes& scene)
{
    constexpr double longEnough = 0.01;
    double seconds = 0, pixels = 0;

    for (; seconds < longEnough; pixels += (double) scene.getNumPixels())
        seconds += secondsOnOneThread ([&] { entry.run (scene, false, nullptr); });

    return seconds / pixels;
}

/** Other programs only ever add to a time, so the shortest of each size counts, and a doubtful figure gets more rounds.
 */
double growthOf (const CatalogueEntry& entry, const SxImageRgbaBytes& small, const SxImageRgbaBytes& large)
{
    constexpr int mostRounds = 20;
    constexpr double beyondDoubt = 2.4;
    double onSmall = secondsPerPixel (entry, small), onLarge = std::numeric_limits<double>::max();

    for (int round = 0; round < mostRounds && onLarge > beyondDoubt * onSmall; ++round)
    {
        onLarge = jmin (onLarge, secondsPerPixel (entry, large));
        onSmall = jmin (onSmall, secondsPerPixel (entry, small));
    }

    return onLarge / onSmall;
}

/** With nine times the pixels no filter may take three times as long for each. Last of all: it changes the allocator.
 */
bool timesGrowWithThePixels()
{
    // Left to itself the allocator keeps small blocks and hands large ones back, and only the large scene would pay for
    // fresh memory.
    mallopt (M_MMAP_MAX, 0);
    mallopt (M_TRIM_THRESHOLD, std::numeric_limits<int>::max());

    constexpr double limit = 3;
    const auto small = makeScene (400, 300), large = makeScene (1200, 900);
    std::pair<double, String> worst;

    for (auto& entry : getFilterCatalogue())
        if (! entry.name.contains ("tensorDiffusion")) // its number of sweeps grows with the size
            worst = std::max (worst, { growthOf (entry, *small, *large), entry.name });

    std::printf ("a pixel of %s takes %.3g times one of a ninth the picture (limit %g)%s\n", worst.second.toRawUTF8(),
                 worst.first, limit, worst.first <= limit ? "" : ": FAILED");
    return worst.first <= limit;
}

using Blends = std::vector<std::pair<std::string, std::function<void()>>>;

/** Into d, from a base, a source, a source of another size and a mask. */
Blends getBlends (SxImageRgbaBytes& d, const SxImageRgbaBytes& b, SxImageRgbaBytes& s, const SxImageRgbaBytes& smaller,
                  const SxImageAlphaByte& m, SxImageAlphaByte& destMask)
{
    static constexpr SxRgbaPixel colour (200, 30, 140, 220);
    static constexpr float strength = 0.7f;

    return {
        { "compositeOver", [&] { compositeOver (d, s); } },
        { "compositeThroughMask", [&] { compositeThroughMask (d, s, m); } },
        { "blendDarken", [&] { blendDarken (d, b, s); } },
        { "blendMultiply", [&] { blendMultiply (d, b, s); } },
        { "blendColorBurn", [&] { blendColorBurn (d, b, s, 1); } },
        { "blendLighten", [&] { blendLighten (d, b, s, strength); } },
        { "blendScreen", [&] { blendScreen (d, b, s); } },
        { "blendColorDodge", [&] { blendColorDodge (d, b, s); } },
        { "blendOverlay", [&] { blendOverlay (d, b, s); } },
        { "blendOverlayStretched", [&] { blendOverlay (d, b, smaller); } },
        { "blendSoftLight", [&] { blendSoftLight (d, b, s); } },
        { "blendHardLight", [&] { blendHardLight (d, b, s, 1); } },
        { "blendLinearLight", [&] { blendLinearLight (d, b, s); } },
        { "blendHslColorOnBase", [&] { blendHslColorOnBase (d, b, s); } },
        { "blendHslColor", [&] { blendHslColor (d, b, s); } },
        { "blendHslHue", [&] { blendHslHue (d, b, s); } },
        { "blendScreenColour", [&] { blendScreenColour (d, s, colour); } },
        { "blendAddByAlpha", [&] { blendAddByAlpha (d, b, s); } },
        { "blendLinearBurn", [&] { blendLinearBurn (d, b, s); } },
        { "blendSoftDodge", [&] { blendSoftDodge (d, b, s); } },
        { "blendReflect", [&] { blendReflect (d, b, s); } },
        { "blendGreyLight", [&] { blendGreyLight (d, b, s, strength); } },
        { "blendLightMap", [&] { blendLightMap (d, b, s, strength); } },
        { "colorBurnThroughMask", [&] { colorBurnThroughMask (d, b, m, strength); } },
        { "multiplyByMask", [&] { multiplyByMask (d, b, m, strength); } },
        { "multiplyByMaskWeighted", [&] { multiplyByMaskWeighted (d, b, m, &m, strength); } },
        { "multiplyColourThroughMask", [&] { multiplyColourThroughMask (d, b, m, colour); } },
        { "multiplyThroughMask", [&] { d.multiplyThroughMask (s, m, strength); } },
        { "multiplyThroughMaskWithStrength", [&] { multiplyThroughMaskWithStrength (d, b, s, m, strength); } },
        { "multiplySquaredThroughMask", [&] { d.multiplySquaredThroughMask (b, s, m, strength); } },
        { "darkenBy", [&] { d.darkenBy (b, s, strength); } },
        { "blendOverlayWithStrength", [&] { blendOverlayWithStrength (d, b, s, strength); } },
        { "blendOverlayWithStrengthStretched", [&] { blendOverlayWithStrength (d, b, smaller, strength); } },
        { "blendOverlayThroughMask", [&] { blendOverlayThroughMask (d, b, s, m); } },
        { "blendOverlayColourThroughMask", [&] { blendOverlayColourThroughMask (d, b, m, colour); } },
        { "blendOverlayByGreyDistance", [&] { d.blendOverlayByGreyDistance (b, s, strength, 128); } },
        { "blendOverlayByLuminanceThroughMask", [&] { blendOverlayByLuminanceThroughMask (d, b, s, m); } },
        { "blendLinearLightThroughMask", [&] { blendLinearLightThroughMask (d, b, s, m); } },
        { "blendGreyLinearLightThroughMask", [&] { d.blendGreyLinearLightThroughMask (b, s, m, strength); } },
        { "blendGreyLinearLightLuminosityThroughMask",
          [&] { blendGreyLinearLightLuminosityThroughMask (d, b, s, m); } },
        { "blendGreyBurnThroughMask", [&] { blendGreyBurnThroughMask (d, b, s, m); } },
        { "blendGreyDodgeThroughMask", [&] { blendGreyDodgeThroughMask (d, b, s, m); } },
        { "softLightInto", [&] { d.softLightInto (b, s); } },
        { "softLightColourByMaskInto", [&] { d.softLightColourByMaskInto (s, m, colour); } },
        { "blendFourByMask", [&] { d.blendFourByMask (b, s, b, m); } },
        { "tintByMask", [&] { d.tintByMask (m, colour); } },
        { "drawImageAt", [&] { d.drawImageAt (s, width, height, 0.5f, 0); } },
        { "drawMaskAt", [&] { d.drawMaskAt (m, colour, width, height, 0.5f, 0); } },
        { "screenMask", [&] { screenMask (destMask, destMask, m); } },
        { "hardLightMask", [&] { hardLightMask (destMask, destMask, m); } },
        { "multiplyMask", [&] { multiplyMask (destMask, destMask, m); } },
        { "overlayMask", [&] { overlayMask (destMask, destMask, m); } },
        { "lightenBy", [&] { destMask.lightenBy (destMask, m, strength); } },
        { "softLightDuotoneMix", [&] { d.softLightDuotoneMix (s, 0.4f, colour, strength); } },
    };
}
}

int main (int argc, char** argv)
{
    mallopt (M_ARENA_MAX, 1); // all threads reuse the same memory
    const bool fits = segmentationFitsInMemory();
    cv::setNumThreads (1);

    const auto photo = makeScene (width, height), layer = photo->rotated180(), smaller = makeScene (1500, 1100);
    SxImageRgbaBytes result (width, height);
    SxImageRgbaFloat lab (width, height);
    const SxImageAlphaByte mask (*layer);
    SxImageAlphaByte destMask (*photo);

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
    std::vector<Ratio> ratios { { "boxBlur3", "boxFilter", 3 },
                                { "boxBlur100", "boxFilter", 3 },
                                { "boxBlur100", "boxBlur3", 1.3 },
                                { "median", "medianBlur", 3 },
                                { "labAndBack", "cvtColor", 4 } };

    constexpr int quickRepetitions = 10;
    add (
        "addWeighted", [&] { cv::addWeighted (in, 0.4, other, 0.6, 0, out); }, quickRepetitions);

    for (auto& [name, blend] : getBlends (result, *photo, *layer, *smaller, mask, destMask))
    {
        add (name, blend, quickRepetitions);
        ratios.push_back ({ name, "addWeighted", 4 });
    }

    const int failed = runWithRatios (argc, argv, ratios);
    return timesGrowWithThePixels() && fits ? failed : 1;
}
