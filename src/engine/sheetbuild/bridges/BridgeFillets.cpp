#include "engine/sheetbuild/bridges/BridgeFillets.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

#include <optional>

namespace
{
constexpr double filletRadiusFactor = 0.75;   // radius across the bar, in bar widths
constexpr double filletReachFactor = 1.6;     // longest reach along the bar, in radii
constexpr double smallFilletAreaFactor = 0.6; // a part below radius x reach x this may hang free
constexpr double freeOutlineLimit = 0.4;      // share of free outline from which on a small part does
constexpr double thickFilletFactor = 0.75;    // thickest part, in bar widths
constexpr double smallerFilletFactor = 0.5;   // size of the second try
constexpr double ellipseFactor = 3.0;         // how far from the bar's end a fillet may extend
constexpr double smallerEllipseFactor = 1.5;  // the same for the second try
constexpr double smallestFillet = 0.02;

struct FilletShape
{
    Polygons material; // what there was near the end
    std::vector<Polygons> parts;
};

Polygons moved (const Polygons& polygons, double distance)
{
    return clipperBoolean (ClipType::Union, moveOutlines (polygons, distance, true), {}, FillRule::Positive);
}

/** The corners at one end of a span, filled with a radius across the bar and a reach along it: the material is
    stretched along the bar until both are equal, then closed with that radius. */
FilletShape filletAtSpanEnd (const PolygonClipper& sheet, const BridgeSpan& span, bool atStart, double radius,
                             double reach, double factor)
{
    const auto& end = atStart ? span.start : span.end;
    const auto& other = atStart ? span.end : span.start;
    const auto e = end.point, d = end.direction;
    const auto stretch = radius / reach;
    const auto across = span.widthMM / 2 + radius * factor;
    const auto along = (span.widthMM / 2 + reach * factor) * stretch;
    const auto window = 2 * jmax (radius, reach) + jmax (across, along / stretch) + 0.5;

    FilletShape shape;
    shape.material = unitePolygons (sheet.clipAround (e, window));

    if (shape.material.empty())
        return shape;

    const auto toFrame = [&] (PolygonPoint p)
    {
        const auto x = p.x - e.x, y = p.y - e.y;
        return PolygonPoint ((x * d.x + y * d.y) * stretch, y * d.x - x * d.y);
    };

    const auto fromFrame = [=] (PolygonPoint p)
    {
        const auto x = p.x / stretch;
        return PolygonPoint (e.x + x * d.x - p.y * d.y, e.y + x * d.y + p.y * d.x);
    };

    const auto map = [] (Polygons polygons, auto function)
    {
        for (auto& polygon : polygons)
            for (auto& p : polygon)
                p = function (p);

        return polygons;
    };

    Polygon ellipse;

    for (int i = 0; i < 48; ++i)
    {
        const auto angle = i * MathConstants<double>::pi / 24;
        ellipse.emplace_back (along * std::cos (angle), across * std::sin (angle));
    }

    // What lies further from the ellipse than the radius has no say in it; cutting that off first saves half the time.
    const auto near = [&] (const Polygons& polygons, double margin)
    {
        const auto w = along + margin, h = across + margin;
        return PolygonClipper (polygons).clip (-w, -h, w, h);
    };

    const auto grown = near (moved (near (map (shape.material, toFrame), 2 * radius + 0.3), radius), radius + 0.2);
    auto filled = clipperBoolean (ClipType::Intersection, moveOutlines (grown, -(radius + 0.01), true), { ellipse },
                                  FillRule::Positive);

    if (! other.anchored)
    {
        // Nothing to round beyond the far end: the bar stops there.
        const auto far = 2 * (across + along), stop = toFrame (other.point).x;
        const auto left = atStart ? -far : stop, right = atStart ? stop : far;
        filled = intersectPolygons (filled, { { { left, -far }, { right, -far }, { right, far }, { left, far } } });
    }

    shape.parts = combineIntoPieces (ClipType::Difference, map (filled, fromFrame), shape.material);
    return shape;
}

bool isThickerThan (const Polygons& polygons, double thickness)
{
    return thickness > 0 && ! offsetPolygons (polygons, -thickness / 2).empty();
}

bool filletTouchesSpan (const BridgeSpan& span, const Polygons& part)
{
    const Polygons outer { part.front() };

    if (std::abs (signedArea (part.front())) < 0.001 || keepPolygonsWiderThan (outer, 0.015).empty())
        return false;

    const auto closest = closestPointsBetween (outer, span.gap);
    return closest.found() && pointDistanceF (closest.first, closest.second) <= 0.05f;
}

/** The share of the outline that has no material just outside it. */
double freeOutlineShare (const Polygon& polygon, const EdgeTree& material)
{
    const auto outwards = signedArea (polygon) > 0 ? 0.03 : -0.03;
    double total = 0, free = 0;

    for (size_t i = 0; i < polygon.size(); ++i)
    {
        const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
        const auto dx = b.x - a.x, dy = b.y - a.y, length = std::sqrt (dx * dx + dy * dy);

        if (length < 1.0e-9)
            continue;

        const auto probes = jmax (1, (int) std::ceil (length / 0.05));

        for (int j = 0; j < probes; ++j)
        {
            const auto t = (j + 0.5) / probes;
            const auto x = a.x + t * dx + outwards * dy / length, y = a.y + t * dy - outwards * dx / length;
            total += length / probes;

            if (! material.contains ({ x, y }))
                free += length / probes;
        }
    }

    return total > 0 ? free / total : 1.0;
}

/** The fillets at one end of a span. */
Polygons filletsAtEnd (const PolygonClipper& sheet, const BridgeSpan& span, bool atStart)
{
    constexpr double overlap = 0.01; // so that uniting leaves no hairline gaps
    const auto radius = span.widthMM * filletRadiusFactor;
    const auto reach = jmin (span.length / 2, radius * filletReachFactor);

    if (radius < smallestFillet || reach < smallestFillet || ! (atStart ? span.start : span.end).anchored)
        return {};

    const auto thickest = span.widthMM * thickFilletFactor;
    const auto first = filletAtSpanEnd (sheet, span, atStart, radius, reach, ellipseFactor);

    if (first.parts.empty())
        return {};

    const EdgeTree material (first.material);
    std::optional<FilletShape> smaller;
    Polygons fillets;

    for (auto& part : first.parts)
    {
        if (! filletTouchesSpan (span, part))
            continue;

        const auto hangsFree = reach < radius
                               && radius * smallFilletAreaFactor * reach > std::abs (signedArea (part.front()))
                               && freeOutlineShare (part.front(), material) >= freeOutlineLimit;

        if (! hangsFree && ! isThickerThan (part, thickest))
        {
            fillets.insert (fillets.end(), part.begin(), part.end());
            continue;
        }

        if (! smaller)
            smaller = reach < radius ? filletAtSpanEnd (sheet, span, atStart, reach, reach, smallerEllipseFactor)
                                     : filletAtSpanEnd (sheet, span, atStart, radius * smallerFilletFactor,
                                                        reach * smallerFilletFactor, smallerEllipseFactor);

        for (auto& smallPart : combineIntoPieces (ClipType::Intersection, joinPieces (smaller->parts), part))
            if (filletTouchesSpan (span, smallPart) && ! isThickerThan (smallPart, thickest))
                fillets.insert (fillets.end(), smallPart.begin(), smallPart.end());
    }

    return moved (fillets, overlap);
}
}

void buildBridgeFillets (std::vector<BridgeBar>& bars, const Polygons& sheet, double bridgeMM,
                         const CancelCallback& cancelled)
{
    if (bridgeMM * filletRadiusFactor < smallestFillet)
        return;

    struct End
    {
        BridgeBar& bar;
        const BridgeSpan& span;
        bool atStart;
        Polygons fillets {};
    };

    std::vector<End> ends;

    for (auto& bar : bars)
        for (auto& span : bar.spans)
            for (const bool atStart : { true, false })
                ends.push_back ({ bar, span, atStart });

    const PolygonClipper clipper (sheet);
    SharedCancel cancel (cancelled);

    SharedCancel::forEach (ends.size(),
                           [&] (size_t i) { ends[i].fillets = filletsAtEnd (clipper, ends[i].span, ends[i].atStart); });

    for (auto& end : ends)
        end.bar.material.insert (end.bar.material.end(), end.fillets.begin(), end.fillets.end());
}
