#include "engine/vectorize/RegionSimplification.h"

#include "engine/vectorize/PixelNeighbours.h"
#include "engine/vectorize/RegionPalette.h"
#include "framework/core/Parallel.h"

namespace
{
constexpr int longestWorkingSide = 1024;

cv::Size getWorkingSize (const cv::Mat& picture)
{
    const auto scale = jmin (1.0, (double) longestWorkingSide / jmax (picture.cols, picture.rows));
    return { jmax (1, (int) std::lround (picture.cols * scale)), jmax (1, (int) std::lround (picture.rows * scale)) };
}

/** Shrinks a picture; colours count by their alpha.
    @param valid  becomes 255 where there is any */
void reducePicture (const cv::Mat& picture, cv::Mat& reduced, cv::Mat& valid)
{
    const auto size = getWorkingSize (picture);
    reduced = cv::Mat::zeros (size, CV_8UC3);
    valid = cv::Mat::zeros (size, CV_8UC1);

    const auto edge = [] (int i, int sourceSize, int targetSize)
    { return (int) ((int64) i * sourceSize / targetSize); };

    parallelFor (size.height,
                 [&] (int row)
                 {
                     const auto top = edge (row, picture.rows, size.height);
                     const auto bottom = edge (row + 1, picture.rows, size.height);

                     for (int column = 0; column < size.width; ++column)
                     {
                         const auto left = edge (column, picture.cols, size.width);
                         const auto right = edge (column + 1, picture.cols, size.width);
                         std::array<int64, 4> sums {};

                         for (int y = top; y < bottom; ++y)
                         {
                             const auto* pixels = picture.ptr<cv::Vec4b> (y);

                             for (int x = left; x < right; ++x)
                             {
                                 for (int c = 0; c < 3; ++c)
                                     sums[(size_t) c] += pixels[x][3] * pixels[x][c];

                                 sums[3] += pixels[x][3];
                             }
                         }

                         if (sums[3] == 0)
                             continue;

                         valid.at<uint8> (row, column) = 255;

                         for (int c = 0; c < 3; ++c)
                             reduced.at<cv::Vec3b> (row, column)[c] =
                                 (uint8) ((2 * sums[(size_t) c] + sums[3]) / (2 * sums[3]));
                     }
                 });
}

cv::Mat smoothPicture (const cv::Mat& picture, float strength, float fidelity)
{
    const auto diameter = 3 + 2 * (int) (3 * strength);
    const auto colourSigma = (1 - 0.5f * fidelity) * 60 * strength + 12;
    const auto spaceSigma = 5 * strength + 1;
    cv::Mat smoothed;
    cv::bilateralFilter (picture, smoothed, diameter, colourSigma, spaceSigma, cv::BORDER_REPLICATE);

    if (strength <= 0.6f)
        return smoothed;

    cv::Mat again;
    cv::bilateralFilter (smoothed, again, diameter, colourSigma, spaceSigma, cv::BORDER_REPLICATE);
    return again;
}

/** Gives every pixel of the area the nearest colour's index, counted from an offset. */
void labelByPalette (const cv::Mat& lab, const cv::Mat& area, const std::vector<cv::Point3f>& palette, int offset,
                     cv::Mat& labels)
{
    parallelFor (lab.rows,
                 [&] (int y)
                 {
                     const auto* pixels = lab.ptr<cv::Vec3b> (y);
                     const auto* inside = area.ptr<uint8> (y);
                     auto* row = labels.ptr<int> (y);

                     for (int x = 0; x < lab.cols; ++x)
                     {
                         if (inside[x] == 0)
                             continue;

                         const bool asBefore = x > 0 && inside[x - 1] != 0 && pixels[x] == pixels[x - 1];
                         row[x] =
                             asBefore ? row[x - 1] : offset + findNearestPoint3Index (toLabColour (pixels[x]), palette);
                     }
                 });
}

/** Numbers the connected areas of equal palette label. */
void findRegions (const cv::Mat& paletteLabels, const cv::Mat& lab, RegionSimplification& result)
{
    const auto size = paletteLabels.size();
    const auto* colours = paletteLabels.ptr<int>();
    const auto* labPixels = lab.ptr<cv::Vec3b>();
    const auto* pixels = result.workingImage.ptr<cv::Vec3b>();
    auto* labels = result.labels.ptr<int>();
    std::vector<int> queue;

    for (int start = 0; start < size.area(); ++start)
    {
        if (colours[start] < 0 || labels[start] >= 0)
            continue;

        const auto region = (int) result.regions.size();
        cv::Point3d sum;
        double luma = 0;
        queue.assign (1, start);
        labels[start] = region;
        spreadPixels (queue, size.width, size.height,
                      [&] (int, int to)
                      {
                          if (labels[to] >= 0 || colours[to] != colours[start])
                              return false;

                          labels[to] = region;
                          return true;
                      });

        for (auto index : queue)
        {
            const auto colour = toLabColour (labPixels[index]);
            const auto& pixel = pixels[index];
            sum += cv::Point3d (colour.x, colour.y, colour.z);
            luma += 0.299 * pixel[0] + 0.587 * pixel[1] + 0.114 * pixel[2];
        }

        const auto area = (double) queue.size();
        const bool isInside = result.mask.empty() || result.mask.ptr()[start] >= 128;
        result.regions.push_back ({ (int) queue.size(), isInside ? 1 : 0, (float) (sum.x / area),
                                    (float) (sum.y / area), (float) (sum.z / area), (float) (luma / area) });
    }
}

/** For every region too small to stay the neighbour that is most like it, or -1. Links lead to larger regions, or to
   equal ones of lower index, so they form trees. */
std::vector<int> findMergeTargets (const RegionSimplification& result, int smallestArea, float fidelity)
{
    const auto& regions = result.regions;
    std::vector<int> targets (regions.size(), -1);
    std::vector<float> distances (regions.size(), std::numeric_limits<float>::max());

    const auto consider = [&] (int small, int large)
    {
        const auto &a = regions[(size_t) small], &b = regions[(size_t) large];

        if (a.area >= smallestArea || a.part != b.part || b.area < a.area || (b.area == a.area && large > small))
            return;

        if (const auto distance = distanceBetween (a.getMean(), b.getMean()); distance < distances[(size_t) small])
        {
            distances[(size_t) small] = distance;
            targets[(size_t) small] = large;
        }
    };

    const auto considerPair = [&] (int a, int b)
    {
        if (a < 0 || b < 0 || a == b)
            return;

        consider (a, b);
        consider (b, a);
    };

    const auto& labels = result.labels;

    for (int y = 0; y < labels.rows; ++y)
        for (int x = 0; x < labels.cols; ++x)
        {
            const auto region = labels.at<int> (y, x);

            if (x + 1 < labels.cols)
                considerPair (region, labels.at<int> (y, x + 1));

            if (y + 1 < labels.rows)
                considerPair (region, labels.at<int> (y + 1, x));
        }

    if (fidelity > 0)
        for (size_t i = 0; i < targets.size(); ++i)
            if (distances[i] >= square (55 - 43 * fidelity))
                targets[i] = -1;

    return targets;
}

void mergeSmallRegions (RegionSimplification& result, float strength, float fidelity)
{
    const auto fullSize = (double) longestWorkingSide * longestWorkingSide;
    const auto smallestArea = 2 + (int) (110.0 * strength * strength * (double) result.labels.total() / fullSize);
    auto links = findMergeTargets (result, smallestArea, fidelity);

    const auto findRoot = [&] (int region)
    {
        auto root = region;

        while (links[(size_t) root] >= 0)
            root = links[(size_t) root];

        while (region != root)
            region = std::exchange (links[(size_t) region], root);

        return root;
    };

    std::vector<SimplifiedRegion> merged;
    std::vector<int> newIndices (links.size(), -1), indexOfRoot (links.size(), -1);

    for (size_t i = 0; i < links.size(); ++i)
    {
        auto& index = indexOfRoot[(size_t) findRoot ((int) i)];

        if (index < 0)
        {
            index = (int) merged.size();
            merged.push_back ({ 0, result.regions[i].part });
        }

        // The means are sums until all members are in.
        const auto& member = result.regions[i];
        auto& region = merged[(size_t) index];
        const auto area = (float) member.area;
        region.area += member.area;
        region.meanL += area * member.meanL;
        region.meanA += area * member.meanA;
        region.meanB += area * member.meanB;
        region.meanLuma += area * member.meanLuma;
        newIndices[i] = index;
    }

    for (auto& region : merged)
        for (auto* mean : { &region.meanL, &region.meanA, &region.meanB, &region.meanLuma })
            *mean /= (float) region.area;

    for (auto *label = result.labels.ptr<int>(), *end = label + result.labels.total(); label != end; ++label)
        if (*label >= 0)
            *label = newIndices[(size_t) *label];

    result.regions = std::move (merged);
}

cv::Mat spreadPart (const RegionSimplification& result, int part)
{
    cv::Mat ofPart (result.labels.size(), CV_8UC1, cv::Scalar (0));
    const auto* labels = result.labels.ptr<int>();

    for (int i = 0; i < (int) result.labels.total(); ++i)
        if (labels[i] >= 0 && result.regions[(size_t) labels[i]].part == part)
            ofPart.data[i] = 255;

    if (cv::countNonZero (ofPart) == 0)
        return {};

    auto spread = result.labels.clone();
    fillUnmarked<int> (spread, ofPart);
    return spread;
}
} // namespace

RegionSimplification simplifyRegions (const cv::Mat& picture, const cv::Mat& mask,
                                      const RegionSimplificationSettings& settings)
{
    RegionSimplification result;

    if (picture.empty() || picture.dims != 2 || picture.type() != CV_8UC4
        || (! mask.empty() && (mask.dims != 2 || mask.type() != CV_8UC1)))
    {
        result.error = "Region simplification requires an RGBA image and an optional byte mask.";
        return result;
    }

    cv::Mat valid;
    reducePicture (picture, result.workingImage, valid);
    const auto size = result.workingImage.size();
    result.labels = cv::Mat (size, CV_32SC1, cv::Scalar (-1));

    if (! mask.empty())
        cv::resize (mask, result.mask, size, 0, 0, cv::INTER_LINEAR);

    if (cv::countNonZero (valid) == 0)
        return result;

    fillUnmarked<cv::Vec3b> (result.workingImage, valid);

    const auto strength = clampUnit (settings.strength, 0.5f);
    const auto fidelity = clampUnit (settings.colorFidelity, 0.7f);
    result.smoothedImage = smoothPicture (result.workingImage, strength, fidelity);

    cv::Mat lab;
    cv::cvtColor (result.smoothedImage, lab, cv::COLOR_RGB2Lab);

    const cv::Mat inside = result.mask.empty() ? valid : cv::Mat (valid & (result.mask >= 128));
    const cv::Mat outside = valid - inside;

    cv::Mat paletteLabels (size, CV_32SC1, cv::Scalar (-1));
    const auto palette = findRegionPalette (lab, inside);
    labelByPalette (lab, inside, palette, 0, paletteLabels);
    labelByPalette (lab, outside, findRegionPalette (lab, outside), (int) palette.size(), paletteLabels);

    findRegions (paletteLabels, lab, result);
    mergeSmallRegions (result, strength, fidelity);

    for (int part = 0; part < 2; ++part)
        result.partLabels[(size_t) part] = spreadPart (result, part);

    return result;
}

int RegionSimplification::regionAt (const cv::Vec4b& pixel, const SampleCoordinate& column, const SampleCoordinate& row,
                                    bool refine, int part) const
{
    if (labels.empty() || pixel[3] == 0 || part < 0 || part > 1)
        return -1;

    const auto regionOfPart = [&] (int y, int x)
    {
        const auto region = labels.at<int> (y, x);
        return region >= 0 && regions[(size_t) region].part == part ? region : -1;
    };

    if (! refine)
        if (const auto region = regionOfPart (row.nearest, column.nearest); region >= 0)
            return region;

    int best = -1;
    auto bestScore = std::numeric_limits<float>::max();

    for (int y = jmax (0, row.nearest - 1); y <= jmin (labels.rows - 1, row.nearest + 1); ++y)
        for (int x = jmax (0, column.nearest - 1); x <= jmin (labels.cols - 1, column.nearest + 1); ++x)
        {
            const auto region = regionOfPart (y, x);

            if (region < 0)
                continue;

            const auto& colour = workingImage.at<cv::Vec3b> (y, x);
            const auto colourDistance =
                square (pixel[0] - colour[0]) + square (pixel[1] - colour[1]) + square (pixel[2] - colour[2]);
            const auto score = (float) colourDistance
                               + 700 * (square ((float) y - row.position) + square ((float) x - column.position));

            if (score < bestScore)
            {
                bestScore = score;
                best = region;
            }
        }

    const auto& spread = partLabels[(size_t) part];
    return best >= 0 || spread.empty() ? best : spread.at<int> (row.nearest, column.nearest);
}

//==============================================================================
SampleCoordinate resampleCoordinate (int index, int sourceSize, int targetSize)
{
    SampleCoordinate c;
    c.position = ((float) index + 0.5f) * (float) sourceSize / (float) targetSize - 0.5f;
    c.position = jmax (0.0f, jmin (c.position, (float) (sourceSize - 1)));
    c.lower = (int) c.position;
    c.upper = jmin (c.lower + 1, sourceSize - 1);
    c.nearest = jmin ((int) (c.position + 0.5f), sourceSize - 1);
    c.fraction = c.position - (float) c.lower;
    return c;
}

int findNearestPoint3Index (const cv::Point3f& colour, const std::vector<cv::Point3f>& colours)
{
    int nearest = 0;
    auto nearestDistance = std::numeric_limits<float>::max();

    for (size_t i = 0; i < colours.size(); ++i)
        if (const auto distance = distanceBetween (colour, colours[i]); distance < nearestDistance)
        {
            nearestDistance = distance;
            nearest = (int) i;
        }

    return nearest;
}

float clampUnit (float value, float defaultValue)
{
    return std::isfinite (value) ? jlimit (0.0f, 1.0f, value) : defaultValue;
}
