#include "dormant/shading/strokes/LineSegments.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
using Pixel = Point<int>;

constexpr int brightLevel = 100;

SxPoint toPoint (Pixel pixel) { return { (float) pixel.x, (float) pixel.y }; }

/** Walks the bright pixels around a seed, breadth first, for the farthest that a straight bright line leads to. */
class EndFinder
{
public:
    EndFinder (const SxImageAlphaByte& maskToWalk, int shortest, int longest, int neighbourStep)
        : mask (maskToWalk)
        , visited (mask.width, mask.height)
        , nearReach (shortest)
        , farReach (longest)
        , step (neighbourStep)
    {
    }

    std::optional<Pixel> findEnd (Pixel seed)
    {
        for (auto pixel : queue)
            pixelAt (visited, pixel.x, pixel.y) = 0;

        queue.clear();
        visit (seed);
        std::optional<Pixel> end;
        int bestScore = 0;

        for (size_t i = 0; i < queue.size(); ++i)
        {
            const auto pixel = queue[i];
            const int across = std::abs (pixel.x - seed.x), down = std::abs (pixel.y - seed.y),
                      reach = jmax (across, down);

            if (reach > farReach)
                break;

            if (reach > nearReach && reach < farReach && across + down > bestScore
                && isLineInsideMask (toPoint (seed), toPoint (pixel), brightLevel, mask))
            {
                end = pixel;
                bestScore = across + down;
            }

            for (auto offset : { Pixel (-step, 0), Pixel (0, -step), Pixel (step, 0), Pixel (0, step) })
                visit (pixel + offset);
        }

        return end;
    }

private:
    void visit (Pixel pixel)
    {
        if (mask.contains (pixel.x, pixel.y) && pixelAt (mask, pixel.x, pixel.y) > brightLevel
            && std::exchange (pixelAt (visited, pixel.x, pixel.y), (uint8) 255) == 0)
            queue.push_back (pixel);
    }

    const SxImageAlphaByte& mask;
    SxImageAlphaByte visited; // set for just the pixels in the queue
    std::vector<Pixel> queue;
    const int nearReach, farReach, step;
};

void cover (SxImageAlphaByte& covered, Pixel from, Pixel to)
{
    const auto span = to - from;
    const int steps = jmax (1, std::abs (span.x), std::abs (span.y));

    for (int i = 0; i <= steps; ++i)
        pixelAt (covered, from.x + i * span.x / steps, from.y + i * span.y / steps) = 255;
}
}

bool isLineInsideMask (const SxPoint& from, const SxPoint& to, int threshold, const SxImageAlphaByte& mask)
{
    Pixel at (toInt (from.x), toInt (from.y));
    const Pixel end (toInt (to.x), toInt (to.y));

    if (! mask.contains (at.x, at.y) || ! mask.contains (end.x, end.y))
        return false;

    const int across = std::abs (end.x - at.x), down = std::abs (end.y - at.y);
    const Pixel stepX (end.x < at.x ? -1 : 1, 0), stepY (0, end.y < at.y ? -1 : 1);
    const auto majorStep = across >= down ? stepX : stepY, minorStep = across >= down ? stepY : stepX;
    const int major = jmax (across, down), minor = jmin (across, down);

    for (int error = 2 * minor - major; pixelAt (mask, at.x, at.y) >= threshold; error += 2 * minor)
    {
        if (at == end)
            return true;

        at += majorStep;

        if (error > 0)
        {
            at += minorStep;
            error -= 2 * major;
        }
    }

    return false;
}

void SxImageAlphaByte::findLineSegments (std::vector<SxSegment>& segments, float shortest, float longest,
                                         float gridStep, float neighbourStep) const
{
    EndFinder finder (*this, toInt (shortest * 0.7f), toInt (longest * 0.7f), jmax (1, toInt (neighbourStep)));
    SxImageAlphaByte covered (width, height);
    const int step = jmax (1, toInt (gridStep));

    for (int x = 0; x < width; x += step)
    {
        for (int y = 0; y < height; y += step)
        {
            if (pixelAt (*this, x, y) <= brightLevel || pixelAt (covered, x, y) != 0)
                continue;

            if (const auto end = finder.findEnd ({ x, y }))
            {
                segments.emplace_back (toPoint ({ x, y }), toPoint (*end));
                cover (covered, { x, y }, *end);
            }
        }
    }
}
