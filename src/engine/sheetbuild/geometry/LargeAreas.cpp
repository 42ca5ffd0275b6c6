#include "engine/sheetbuild/geometry/LargeAreas.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"

namespace
{
constexpr size_t pointsInStrip = 4000, mostStrips = 32;
constexpr double overlapMM = 0.0625;

/** Only the polygons that reach the seam have to be united. */
Polygons joinStrips (Polygons left, Polygons right, double seam)
{
    Polygons joined, atSeam;

    for (auto* strip : { &left, &right })
        for (auto& polygon : *strip)
        {
            const auto box = boundsOf (polygon).expanded (2 * overlapMM);
            (box.getX() <= seam && seam <= box.getRight() ? atSeam : joined).push_back (std::move (polygon));
        }

    for (auto& polygon : unitePolygons (atSeam))
        joined.push_back (std::move (polygon));

    return joined;
}
}

Polygons combineLargeAreas (ClipType type, const Polygons& subject, const Polygons& clip, FillRule rule)
{
    const auto count = jmin (mostStrips, (countPoints (subject) + countPoints (clip)) / pointsInStrip);

    if (count < 2)
        return clipperBoolean (type, subject, clip, rule);

    const PolygonClipper subjects (subject), clips (clip);
    const auto box = subjects.bounds().getUnion (clips.bounds()).expanded (1);
    const auto leftOf = [&] (size_t strip) { return box.getX() + box.getWidth() * (double) strip / (double) count; };
    std::vector<Polygons> strips (count);

    const auto combineStrip = [&] (size_t i)
    {
        const auto within = [&] (const PolygonClipper& polygons)
        { return polygons.clip (leftOf (i) - overlapMM, box.getY(), leftOf (i + 1) + overlapMM, box.getBottom()); };

        strips[i] = clipperBoolean (type, within (subjects), within (clips), rule);
    };

    SharedCancel::forEach (count, combineStrip);

    for (size_t width = 1; width < count; width *= 2)
    {
        const auto joinPair = [&] (size_t pair)
        {
            const auto left = 2 * pair * width, right = left + width;
            strips[left] = joinStrips (std::move (strips[left]), std::move (strips[right]), leftOf (right));
        };

        SharedCancel::forEach ((count + width - 1) / (2 * width), joinPair);
    }

    return std::move (strips.front());
}

Polygons offsetLargeArea (const Polygons& polygons, double distance)
{
    return combineLargeAreas (ClipType::Union, moveOutlines (polygons, distance), {}, FillRule::Positive);
}
