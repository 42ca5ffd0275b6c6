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

/** The function is given what the areas hold of each strip and of a margin on its sides, and the strip itself. */
Polygons joinAllStrips (const std::vector<const Polygons*>& areas, size_t count, double margin,
                        const std::function<Polygons (std::vector<Polygons>&, const PolygonBox&)>& compute)
{
    std::vector<PolygonClipper> clippers;
    PolygonBox box;

    for (auto* area : areas)
        box = box.getUnion (clippers.emplace_back (*area).bounds());

    box = box.expanded (1 + margin);
    const auto leftOf = [&] (size_t strip) { return box.getX() + box.getWidth() * (double) strip / (double) count; };
    std::vector<Polygons> strips (count);

    const auto computeStrip = [&] (size_t i)
    {
        const auto left = leftOf (i) - overlapMM, right = leftOf (i + 1) + overlapMM;
        std::vector<Polygons> within;

        for (auto& clipper : clippers)
            within.push_back (clipper.clip (left - margin, box.getY(), right + margin, box.getBottom()));

        strips[i] = compute (within, box.withLeft (left).withRight (right));
    };

    SharedCancel::forEach (count, computeStrip);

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

size_t countStrips (const std::vector<const Polygons*>& areas)
{
    size_t points = 0;

    for (auto* area : areas)
        points += countPoints (*area);

    return jmin (mostStrips, points / pointsInStrip);
}
}

Polygons combineLargeAreas (ClipType type, const Polygons& subject, const Polygons& clip, FillRule rule)
{
    const auto count = countStrips ({ &subject, &clip });

    if (count < 2)
        return clipperBoolean (type, subject, clip, rule);

    return joinAllStrips ({ &subject, &clip }, count, 0,
                          [&] (auto& within, auto&) { return clipperBoolean (type, within[0], within[1], rule); });
}

Polygons offsetLargeArea (const Polygons& polygons, double distance)
{
    // Offsets follow one another, and each would double the points.
    constexpr double toleranceMM = 0.002;
    const auto moved = moveOutlines (simplifyPolygons (polygons, toleranceMM), distance, true);
    return combineLargeAreas (ClipType::Union, moved, {}, FillRule::Positive);
}

Polygons computeInStrips (const std::vector<const Polygons*>& areas, double reach,
                          const std::function<Polygons (const std::vector<Polygons>&)>& compute)
{
    constexpr size_t mostWideStrips = 8;
    const auto count = jlimit ((size_t) 1, mostWideStrips, countStrips (areas));

    const auto computeStrip = [&] (auto& within, const PolygonBox& strip)
    {
        const auto result = compute (within);
        return unitePolygons (
            PolygonClipper (result).clip (strip.getX(), strip.getY(), strip.getRight(), strip.getBottom()));
    };

    return joinAllStrips (areas, count, reach + overlapMM, computeStrip);
}
