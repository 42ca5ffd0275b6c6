#include "framework/core/OpenCv.h"
#include "support/Ratios.h"
#include "engine/vectorize/KelvaneVectorizer.h"

namespace
{
/** Twelve million pixels with soft light, edges and grain. */
Image makePhotograph()
{
    Image photo (Image::RGB, 4000, 3000, false);

    {
        Graphics g (photo);
        g.setGradientFill ({ Colours::skyblue, 0, 0, Colours::darkolivegreen, 800, 3000, false });
        g.fillAll();
        Random random (3);

        for (int i = 0; i < 300; ++i)
        {
            // One draw to a name: the order of a call's arguments is the compiler's.
            const auto hue = random.nextFloat(), brightness = random.nextFloat();
            const auto size = 20 + 400 * square (random.nextFloat());
            const auto x = random.nextFloat() * 4000, y = random.nextFloat() * 3000;
            g.setColour (Colour::fromHSV (hue, 0.5f, brightness, 1));
            g.fillEllipse (x, y, size, size * 0.7f);
        }
    }

    const Image::BitmapData pixels (photo, Image::BitmapData::readWrite);
    Random random (4);

    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width * pixels.pixelStride; ++x)
        {
            auto& value = pixels.getLinePointer (y)[x];
            value = (uint8) jlimit (0, 255, value + random.nextInt (24) - 12);
        }

    return photo;
}

const Image& getPhotograph()
{
    static const Image photo = makePhotograph();
    return photo;
}

void tracePreview (benchmark::State& state)
{
    const auto& photo = getPhotograph();

    for (auto _ : state)
        benchmark::DoNotOptimize (KelvaneVectorizer::trace (photo, {}).pieceCount);
}

/** What the preview cannot do without, left to OpenCV. */
void shrinkFilterCluster (benchmark::State& state)
{
    const Image::BitmapData pixels (getPhotograph(), Image::BitmapData::readOnly);
    const cv::Mat photo (pixels.height, pixels.width, CV_8UC3, pixels.data, (size_t) pixels.lineStride);

    for (auto _ : state)
    {
        cv::Mat small, smooth, colours, labels;
        cv::resize (photo, small, { 1024, 768 }, 0, 0, cv::INTER_AREA);
        cv::bilateralFilter (small, smooth, 5, 31.5, 3.5, cv::BORDER_REPLICATE);
        smooth.reshape (1, (int) smooth.total()).convertTo (colours, CV_32F);
        benchmark::DoNotOptimize (cv::kmeans (
            colours, 5, labels, { cv::TermCriteria::COUNT + cv::TermCriteria::EPS, 12, 1 }, 1, cv::KMEANS_PP_CENTERS));
    }
}

BENCHMARK (tracePreview)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (5);
BENCHMARK (shrinkFilterCluster)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (5);
} // namespace

int main (int argc, char** argv)
{
    const ScopedJuceInitialiser_GUI toolkit;
    return runWithRatios (argc, argv, { { "tracePreview", "shrinkFilterCluster", 4 } });
}
