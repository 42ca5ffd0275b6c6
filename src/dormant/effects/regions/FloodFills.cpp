#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/support/SxShortPlane.h"
#include "framework/image/GeometryDrawing.h"

namespace
{
/** Fills run by run from a seed and returns the bounds of what it entered. A seed that cannot be entered itself still
    lets the fill go on to its left.
    @param enter  (x, y) has to make canEnter (x, y) false */
template <class CanEnter, class Enter>
SxRect floodRuns (const PixelArea& area, Point<int> seed, CanEnter canEnter, Enter enter,
                  int64 mostSeeds = std::numeric_limits<int64>::max())
{
    const auto isOpen = [&] (int x, int y)
    { return x >= area.left && x <= area.right && y >= area.top && y <= area.bottom && canEnter (x, y); };
    auto bounds = kUnsetRect;

    if (seed.x < area.left || seed.x > area.right)
        return bounds;

    for (std::vector seeds { seed }; ! seeds.empty() && mostSeeds > 0; --mostSeeds)
    {
        const auto start = seeds.back();
        seeds.pop_back();

        for (int step : { 1, -1 })
        {
            bool wasOpen[2] = {}; // above and below

            for (int x = step > 0 ? start.x : start.x - 1; isOpen (x, start.y); x += step)
            {
                enter (x, start.y);
                bounds.expandToInclude ({ (float) x, (float) start.y });

                for (int side = 0; side < 2; ++side)
                {
                    const int y = start.y + 2 * side - 1;

                    if (! std::exchange (wasOpen[side], isOpen (x, y)) && wasOpen[side])
                        seeds.emplace_back (x, y);
                }
            }
        }
    }

    return bounds;
}

size_t countRegions (const SxImageAlphaByte& mask)
{
    std::vector<SxRect> bounds;
    std::vector<SxPoint> seeds;
    mask.labelRegions (nullptr, bounds, seeds, 200, true);
    return bounds.size();
}
}

void SxImageAlphaByte::fillPolygon (std::vector<SxPoint>& points, float value)
{
    fillPolygonInMask (points, *this, toByte (value <= 1 ? value * 255 : value));
}

void SxImageRgbaBytes::floodSelectSoft (SxImageAlphaByte& mask, const SxPoint& seed, int redTolerance,
                                        int greenTolerance, int blueTolerance, int alphaTolerance) const
{
    const Point start (toInt (seed.x), toInt (seed.y));
    const auto colour = getPixel (start.x, start.y);

    const auto strengthAt = [&] (int x, int y)
    {
        const auto gap = [] (int a, int b, int tolerance)
        { return squared ((float) (a - b) / (tolerance != 0 ? (float) tolerance : 0.0001f)); };
        const auto p = pixelAt (*this, x, y);
        const float sum = gap (p.red, colour.red, redTolerance) + gap (p.green, colour.green, greenTolerance)
                          + gap (p.blue, colour.blue, blueTolerance) + gap (p.alpha, colour.alpha, alphaTolerance);
        return toByte (255 - std::sqrt (sum) * 255);
    };

    // What was selected before must not stand in the way of a wider selection.
    SxImageAlphaByte reached (mask.width, mask.height);
    const auto canEnter = [&] (int x, int y) { return pixelAt (reached, x, y) < strengthAt (x, y); };
    const auto enter = [&] (int x, int y)
    {
        pixelAt (reached, x, y) = strengthAt (x, y);
        pixelAt (mask, x, y) = jmax (pixelAt (mask, x, y), pixelAt (reached, x, y));
    };
    floodRuns (areaOf (nullptr, *this, mask), start, canEnter, enter, 99999);
}

void SxImageAlphaByte::floodLabel (SxShortPlane& labels, uint8 threshold, SxRect& bounds, int x, int y,
                                   uint16 label) const
{
    const auto canEnter = [&] (int i, int j)
    { return label != 0 && pixelAt (*this, i, j) >= threshold && pixelAt (labels, i, j) == 0; };
    bounds = floodRuns (areaOf (nullptr, *this, labels), { x, y }, canEnter,
                        [&] (int i, int j) { pixelAt (labels, i, j) = label; });
}

void SxImageAlphaByte::floodGradedInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int threshold,
                                        SxRect& bounds, int x, int y)
{
    const auto grades = makeByteTable (
        [threshold] (int value)
        {
            return threshold >= 255
                       ? 255
                       : toByte (((float) value - (float) threshold) / (255 - (float) threshold) * 255) + 1;
        });

    const auto canEnter = [&] (int i, int j)
    { return pixelAt (source, i, j) >= threshold && pixelAt (dest, i, j) == 0; };
    bounds = floodRuns (areaOf (nullptr, source, dest), { x, y }, canEnter,
                        [&] (int i, int j) { pixelAt (dest, i, j) = grades[pixelAt (source, i, j)]; });
}

void SxImageAlphaByte::labelRegions (SxShortPlane* labels, std::vector<SxRect>& bounds, std::vector<SxPoint>& seeds,
                                     uint8 threshold, bool flood, const SxRect* limit) const
{
    constexpr size_t mostRegions = 1000;
    auto own = labels == nullptr ? SxShortPlane (width, height) : SxShortPlane();
    auto& plane = labels == nullptr ? own : *labels;
    plane.fill (0);

    auto common = kUnsetRect;
    uint16 label = 0;

    forEachPositionInOrder (areaOf (limit, *this, plane),
                            [&] (int x, int y)
                            {
                                if (pixelAt (*this, x, y) < threshold || pixelAt (plane, x, y) != 0)
                                    return;

                                if (! flood)
                                {
                                    pixelAt (plane, x, y) = 1;
                                    common.expandToInclude ({ (float) x, (float) y });
                                }
                                else if (bounds.size() < mostRegions)
                                {
                                    floodLabel (plane, threshold, bounds.emplace_back(), x, y, ++label);
                                    seeds.emplace_back ((float) x, (float) y);
                                }
                            });

    if (common != kUnsetRect)
        bounds.push_back (common);
}

bool SxImageAlphaByte::binariseIfFewRegions (int mostRegions)
{
    const auto shapes = createCopy (this);
    shapes->thresholdBand (128, 256, 255);

    if (shapes->getBoundsAboveThreshold (200) == wholeRect (width, height))
        shapes->invert();

    auto count = (int) countRegions (*shapes);

    if (count > mostRegions)
    {
        shapes->medianFilterThreaded ((int) (sizeScale (*this) * 5));
        count = (int) countRegions (*shapes);
    }

    if (count == 0 || count > mostRegions)
        return false;

    copyFrom (*shapes);
    return true;
}
