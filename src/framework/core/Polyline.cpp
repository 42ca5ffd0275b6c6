#include "framework/core/Polyline.h"

#include "framework/core/InterpolationKernels.h"
#include "framework/core/SharedHelpers.h"

namespace
{
SxPoint towards (const SxPoint& from, const SxPoint& to, float t)
{
    return { from.x + (to.x - from.x) * t, from.y + (to.y - from.y) * t };
}
}

void assignPolyline (std::vector<SxPoint>& line, const std::vector<SxPoint>& source) { line = source; }

void offsetPolyline (std::vector<SxPoint>& line, const SxPoint& offset)
{
    for (auto& p : line)
    {
        p.x += offset.x;
        p.y += offset.y;
    }
}

void smoothPolyline (std::vector<SxPoint>& line, float amount)
{
    for (size_t i = 1; i + 1 < line.size(); ++i)
    {
        // The point before has moved already and hands its attributes on.
        auto p = line[i - 1];
        p.x = (1 - amount) * line[i].x + amount * (line[i - 1].x + line[i + 1].x) / 2;
        p.y = (1 - amount) * line[i].y + amount * (line[i - 1].y + line[i + 1].y) / 2;
        line[i] = p;
    }
}

void thinPolyline (std::vector<SxPoint>& line, float minimumDistance)
{
    size_t kept = 0;

    for (size_t i = 0; i < line.size(); ++i)
        if (i == 0 || i + 1 == line.size() || pointDistance (line[i], line[kept - 1]) >= minimumDistance)
            line[kept++] = line[i];

    line.resize (kept);
}

std::vector<SxPoint> resamplePolyline (std::vector<SxPoint>& line, float spacing)
{
    thinPolyline (line, spacing);

    if (line.empty() || ! (spacing > 0))
        return line;

    std::vector<SxPoint> result { line.front() };
    auto position = line.front();

    for (size_t i = 1; i < line.size(); ++i)
    {
        const auto start = position;
        const auto count = maxFloat (pointDistance (start, line[i]) / spacing, 1);

        for (int j = 0; (float) j < count - 1; ++j)
        {
            position = towards (start, line[i], (float) (j + 1) / count);
            result.push_back (position);
        }
    }

    result.push_back (line.back());
    return result;
}

std::vector<SxPoint> subdividePolyline (const std::vector<SxPoint>& line, int steps)
{
    if (steps <= 1)
        return line;

    std::vector<SxPoint> result;

    for (size_t i = 1; i < line.size(); ++i)
        for (int j = 1; j <= steps; ++j)
            result.push_back (towards (line[i - 1], line[i], (float) j / (float) steps));

    return result;
}

void splinePolyline (std::vector<SxPoint>& line)
{
    if (line.size() < 3)
        return;

    std::vector<SxPoint> curve { line.front() };

    for (size_t i = 1; i + 1 < line.size(); ++i)
    {
        const auto& fourth = line[i + 2 < line.size() ? i + 2 : 0];

        for (int step = 0; step < 20; ++step)
        {
            auto p = line.front();
            interpolatePointsSmooth (p, line[i - 1], line[i], line[i + 1], fourth, (float) step * 0.05f);
            curve.push_back (p);
        }
    }

    line = std::move (curve);
}

void cleanPolyline (std::vector<SxPoint>& line)
{
    for (int i = 1; i < (int) line.size() - 1; ++i)
    {
        const auto &before = line[(size_t) i - 1], &here = line[(size_t) i], &after = line[(size_t) i + 1];
        const auto turn = (after.y - here.y) * (here.y - before.y) + (after.x - here.x) * (here.x - before.x);
        const auto tooClose = pointDistance (before, here) < 4;

        if (turn < 0.1f || tooClose)
            line.erase (line.begin() + i);

        if (turn < 0.1f)
        {
            const auto last = jmin (i + 3, (int) line.size() - 2);

            for (auto j = (size_t) jmax (i - 3, 1); (int) j <= last; ++j)
            {
                const auto middle = pointMidpoint (line[j - 1], line[j + 1]);
                line[j] = line[j - 1];
                line[j].x = middle.x;
                line[j].y = middle.y;
            }
        }
    }
}
