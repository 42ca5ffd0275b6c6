#include "dormant/extras/stylized/StylizedRenderer.h"

#include "engine/vectorize/RegionPalette.h"
#include "framework/core/Parallel.h"

namespace StylizedRenderer
{
namespace
{
constexpr int fewestColours = 8, mostColours = 65;
constexpr size_t numCells = 32 * 32 * 32;

size_t cellOf (const cv::Vec4b& pixel) { return (size_t) (pixel[0] / 8 * 1024 + pixel[1] / 8 * 32 + pixel[2] / 8); }
Rgb rgbOf (const cv::Vec4b& pixel) { return { pixel[0], pixel[1], pixel[2] }; }

bool areUsable (const cv::Mat& image, const cv::Mat& mask)
{
    const auto holds = [] (const cv::Mat& matrix, int type) { return matrix.dims == 2 && matrix.type() == type; };
    return ! image.empty() && holds (image, CV_8UC4) && (mask.empty() || holds (mask, CV_8UC1));
}

/** Where the columns and rows of a picture fall in a matrix of another size. */
struct SampleGrid
{
    SampleGrid (const cv::Mat& sampled, const cv::Mat& picture)
    {
        for (int x = 0; x < picture.cols; ++x)
            columns.push_back (resampleCoordinate (x, jmax (1, sampled.cols), picture.cols));

        for (int y = 0; y < picture.rows; ++y)
            rows.push_back (resampleCoordinate (y, jmax (1, sampled.rows), picture.rows));
    }

    std::vector<SampleCoordinate> columns, rows;
};

/** A mask stretched over a picture, from 0 to 1; an empty one is 1 everywhere. */
class StretchedMask
{
public:
    StretchedMask (const cv::Mat& maskToUse, const cv::Mat& picture)
        : mask (maskToUse)
        , grid (maskToUse, picture)
    {
    }

    float at (int x, int y) const
    {
        if (mask.empty())
            return 1;

        const auto &column = grid.columns[(size_t) x], &row = grid.rows[(size_t) y];
        const auto inRow = [&] (const uint8* bytes)
        { return jmap<float> (column.fraction, bytes[column.lower], bytes[column.upper]); };

        return jmap (row.fraction, inRow (mask.ptr (row.lower)), inRow (mask.ptr (row.upper))) / 255;
    }

private:
    const cv::Mat mask;
    const SampleGrid grid;
};

void blendToward (cv::Vec4b& pixel, const Rgb& colour, float strength)
{
    for (int c = 0; c < 3; ++c)
        pixel[c] = cv::saturate_cast<uint8> ((float) (colour[(size_t) c] - pixel[c]) * strength + pixel[c]);
}

std::shared_ptr<const Analysis> findAnalysis (const Output* previous, bool withRegions)
{
    const bool fits = previous != nullptr && previous->analysis && previous->analysis->hasRegions == withRegions;
    return fits ? previous->analysis : nullptr;
}

std::shared_ptr<const Analysis> analyzeRegions (const cv::Mat& image, const cv::Mat& mask, const Settings& settings)
{
    auto analysis = std::make_shared<Analysis>();
    analysis->hasRegions = true;

    const auto& simplified = analysis->simplification =
        simplifyRegions (image, mask, { settings.smoothing, settings.detail });

    if (simplified.error.isEmpty())
        analysis->statistics = computeRegionStatistics (image, simplified.labels, (int) simplified.regions.size());

    return analysis;
}

/** Gives an output that has its analysis the grouping and a copy of the image, or else the reason why not. */
bool addGroups (Output& output, const cv::Mat& image, const Settings& settings, const Output* previous)
{
    const int count = jlimit (fewestColours, mostColours, settings.colourCount);

    if (previous != nullptr && previous->analysis == output.analysis && previous->grouping
        && previous->grouping->colorCount == count)
        output.grouping = previous->grouping;
    else
        output.grouping = std::make_shared<const RegionColorGrouping::Result> (
            RegionColorGrouping::group (output.analysis->statistics, count));

    output.message = output.grouping->error;

    if (output.message.isEmpty())
        output.image = image.clone();

    return output.message.isEmpty();
}

void paintRegions (Output& output, const cv::Mat& mask, float strength, bool maskScalesStrength)
{
    const auto& simplified = output.analysis->simplification;
    const bool scaled = simplified.labels.size() != output.image.size();
    const SampleGrid grid (simplified.labels, output.image);
    const StretchedMask stretched (mask, output.image);

    const auto paintRow = [&] (int y)
    {
        auto* pixels = output.image.ptr<cv::Vec4b> (y);

        for (int x = 0; x < output.image.cols; ++x)
        {
            const float masked = stretched.at (x, y);
            const int part = cvRound (masked * 255) >= 128 ? 1 : 0;
            const int region =
                simplified.regionAt (pixels[x], grid.columns[(size_t) x], grid.rows[(size_t) y], scaled, part);

            if (region >= 0 && output.grouping->regionColors[(size_t) region] >= 0)
                blendToward (pixels[x], output.regionColours[(size_t) region],
                             maskScalesStrength ? strength * masked : strength);
        }
    };

    parallelFor (output.image.rows, paintRow);
}

void paintCells (Output& output, const cv::Mat& mask, const RegionColours& cells)
{
    auto lookup = output.analysis->cellLookup;
    const auto groupColours = toLab (output.grouping->palette);
    const StretchedMask stretched (mask, output.image);

    for (int y = 0; y < output.image.rows; ++y)
    {
        for (int x = 0; x < output.image.cols; ++x)
        {
            auto& pixel = output.image.at<cv::Vec4b> (y, x);

            if (pixel[3] == 0)
                continue;

            auto& cell = lookup[cellOf (pixel)];

            if (cell < 0) // the analysis is that of another picture
            {
                const int group = findNearestPoint3Index (toLab ({ rgbOf (pixel) })[0], groupColours);
                cell = output.grouping->colorRegions[(size_t) group].front();
            }

            blendToward (pixel, cells.colours[(size_t) cell], cells.strength * stretched.at (x, y));
        }
    }
}

/** The means hold sums until all pixels are counted. */
void countPixel (Analysis& cube, const cv::Vec4b& pixel, const cv::Point3d& lab)
{
    auto& cells = cube.statistics.regions;
    auto& index = cube.cellLookup[cellOf (pixel)];

    if (index < 0)
    {
        index = (int) cells.size();
        cells.push_back ({ 0, 0, 0, 0, rgbOf (pixel), lab.x, lab.y, lab.z });
    }

    auto& cell = cells[(size_t) index];
    const double weight = pixel[3] / 255.0;
    cell.weight += weight;
    cell.meanL += lab.x * weight;
    cell.meanA += lab.y * weight;
    cell.meanB += lab.z * weight;
}
} // namespace

std::shared_ptr<const Analysis> analyzeColorCube (const cv::Mat& image)
{
    auto cube = std::make_shared<Analysis>();
    cube->cellLookup.assign (numCells, -1);

    if (! areUsable (image, {}))
        return cube;

    cv::Mat rgb, lab;

    for (int y = 0; y < image.rows; ++y)
    {
        cv::cvtColor (image.row (y), rgb, cv::COLOR_RGBA2RGB);
        cv::cvtColor (rgb, lab, cv::COLOR_RGB2Lab);

        for (int x = 0; x < image.cols; ++x)
            if (const auto& pixel = image.at<cv::Vec4b> (y, x); pixel[3] != 0)
                countPixel (*cube, pixel, toLabColour (lab.at<cv::Vec3b> (x)));
    }

    for (auto& cell : cube->statistics.regions)
        for (auto* sum : { &cell.meanL, &cell.meanA, &cell.meanB })
            *sum /= cell.weight;

    return cube;
}

Output renderColorCube (const cv::Mat& image, const cv::Mat& mask, const Settings& settings, const Output* previous)
{
    Output output;

    if (! areUsable (image, mask))
        return output;

    if (output.analysis = findAnalysis (previous, false); ! output.analysis)
        output.analysis = analyzeColorCube (image);

    if (addGroups (output, image, settings, previous) && ! output.grouping->palette.empty())
        paintCells (output, settings.maskScalesStrength ? mask : cv::Mat(),
                    buildRegionColors (settings.palette, (int) output.analysis->statistics.regions.size(),
                                       *output.grouping, settings.seed));

    return output;
}

Output render (const cv::Mat& image, const cv::Mat& mask, const Settings& settings, const Output* previous)
{
    if (! settings.regionMode)
        return renderColorCube (image, mask, settings, previous);

    Output output;

    if (! areUsable (image, mask))
        return output;

    auto analysis = findAnalysis (previous, true);

    if (! analysis)
        analysis = analyzeRegions (image, mask, settings);

    const auto& simplified = analysis->simplification;

    if (output.message = simplified.error; output.message.isNotEmpty())
        return output;

    output.analysis = analysis;
    output.labels = simplified.labels.clone();
    output.regionCount = (int) simplified.regions.size();

    if (! addGroups (output, image, settings, previous) || output.regionCount == 0)
        return output;

    auto regions = buildRegionColors (settings.palette, output.regionCount, *output.grouping, settings.seed);
    output.regionColours = std::move (regions.colours);

    for (auto& region : simplified.regions)
        output.regionFlags.push_back (region.part == 1 ? 1 : 0);

    paintRegions (output, mask, regions.strength, settings.maskScalesStrength);
    return output;
}

Output renderWithDefaults (const cv::Mat& image, float smoothing, float detail, int colourCount, float strength,
                           uint32 mode)
{
    return render (image, {}, { colourCount, true, smoothing, detail, unshuffledSeed, { {}, mode, strength }, true },
                   nullptr);
}
} // namespace StylizedRenderer
