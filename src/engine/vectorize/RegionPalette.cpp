#include "engine/vectorize/RegionPalette.h"

#include "engine/vectorize/RegionSimplification.h"

namespace
{
using Colours = std::vector<cv::Point3f>;

/** Pixels on a regular grid, then the darkest and the lightest pixel of all. */
Colours takeSamples (const cv::Mat& lab, const cv::Mat& area)
{
    constexpr size_t mostSamples = 4096;
    const auto stride = jmax (1, (int) std::ceil (std::sqrt ((double) lab.total() / (double) mostSamples)));
    Colours samples;
    const cv::Vec3b *darkest = nullptr, *lightest = nullptr;

    for (int y = 0; y < lab.rows; ++y)
    {
        const auto* pixels = lab.ptr<cv::Vec3b> (y);
        const auto* inside = area.ptr<uint8> (y);
        const bool onGrid = y % stride == stride / 2;

        for (int x = 0; x < lab.cols; ++x)
        {
            if (inside[x] == 0)
                continue;

            if (onGrid && x % stride == stride / 2 && samples.size() < mostSamples)
                samples.push_back (toLabColour (pixels[x]));

            if (darkest == nullptr || pixels[x][0] < (*darkest)[0])
                darkest = &pixels[x];

            if (lightest == nullptr || pixels[x][0] > (*lightest)[0])
                lightest = &pixels[x];
        }
    }

    if (darkest != nullptr)
    {
        samples.push_back (toLabColour (*darkest));
        samples.push_back (toLabColour (*lightest));
    }

    return samples;
}

/** The mean, then again and again the sample farthest from all centres. */
Colours spreadCentres (const Colours& samples)
{
    constexpr size_t mostCentres = 64;
    Colours centres { std::accumulate (samples.begin(), samples.end(), cv::Point3f())
                      * (1.0f / (float) samples.size()) };
    std::vector<float> distances (samples.size(), std::numeric_limits<float>::max());

    while (centres.size() < mostCentres)
    {
        for (size_t i = 0; i < samples.size(); ++i)
            distances[i] = jmin (distances[i], distanceBetween (samples[i], centres.back()));

        const auto farthest = std::max_element (distances.begin(), distances.end());

        if (*farthest < 1.0f)
            break;

        centres.push_back (samples[(size_t) (farthest - distances.begin())]);
    }

    return centres;
}

/** One step of k-means.
    @returns the sum of the squared distances that the centres moved */
float moveCentres (const Colours& samples, Colours& centres)
{
    Colours sums (centres.size());
    std::vector<int> counts (centres.size());

    for (auto& sample : samples)
    {
        const auto c = (size_t) findNearestPoint3Index (sample, centres);
        sums[c] += sample;
        ++counts[c];
    }

    float moved = 0;

    for (size_t c = 0; c < centres.size(); ++c)
        if (counts[c] > 0)
        {
            const auto mean = sums[c] * (1.0f / (float) counts[c]);
            moved += distanceBetween (mean, centres[c]);
            centres[c] = mean;
        }

    return moved;
}
} // namespace

std::vector<cv::Point3f> findRegionPalette (const cv::Mat& lab, const cv::Mat& area)
{
    const auto samples = takeSamples (lab, area);

    if (samples.empty())
        return {};

    auto centres = spreadCentres (samples);

    for (int i = 0; i < 8; ++i)
        if (moveCentres (samples, centres) < 0.01f)
            break;

    return centres;
}
