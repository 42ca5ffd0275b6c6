#include "engine/sheetbuild/bridges/BridgeFillets.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

#include <optional>

namespace
{
constexpr double filletRadiusFactor = 0.75;  // radius across the bar, in bar widths
constexpr double filletReachFactor = 1.6;    // longest reach along the bar, in radii
constexpr double reachShareOfSpan = 0.45;    // the same in lengths of the span; fillets that meet would close the cut
constexpr double mostAlongArtwork = 0.55;    // share of a part's outline; with more it fills a cut beside the bar
constexpr double mostAlongOtherEdge = 0.1;   // the same for all but the longest stretch; with more it closes a cut
constexpr double smallerFilletFactor = 0.5;  // size of the second try
constexpr double ellipseFactor = 3.0;        // how far from the bar's end a fillet may extend
constexpr double smallerEllipseFactor = 1.5; // the same for the second try
constexpr double smallestFillet = 0.02;

Polygons moved (const Polygons& polygons, double distance)
{
    return clipperBoolean (ClipType::Union, moveOutlines (polygons, distance, true), {}, FillRule::Positive);
}

/** The corners at one end of a span, filled with a radius across the bar and a reach along it: the material is
    stretched along the bar until both are equal, then closed with that radius. */
std::vector<Polygons> cornersAtSpanEnd (const PolygonClipper& sheet, const BridgeSpan& span, bool atStart,
                                        double radius, double reach, double factor)
{
    const auto& end = atStart ? span.start : span.end;
    const auto& other = atStart ? span.end : span.start;
    const auto e = end.point, d = end.direction;
    const auto stretch = radius / reach;
    const auto across = span.widthMM / 2 + radius * factor;
    const auto along = (span.widthMM / 2 + reach * factor) * stretch;
    const auto window = 2 * jmax (radius, reach) + jmax (across, along / stretch) + 0.5;

    const auto material = unitePolygons (sheet.clipAround (e, window));

    if (material.empty())
        return {};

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

    const auto grown = near (moved (near (map (material, toFrame), 2 * radius + 0.3), radius), radius + 0.2);
    auto filled = clipperBoolean (ClipType::Intersection, moveOutlines (grown, -(radius + 0.01), true), { ellipse },
                                  FillRule::Positive);

    if (! other.anchored)
    {
        // Nothing to round beyond the far end: the bar stops there.
        const auto far = 2 * (across + along), stop = toFrame (other.point).x;
        const auto left = atStart ? -far : stop, right = atStart ? stop : far;
        filled = intersectPolygons (filled, { { { left, -far }, { right, -far }, { right, far }, { left, far } } });
    }

    return combineIntoPieces (ClipType::Difference, map (filled, fromFrame), material);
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

/** Whether a part lies in a narrow cut. What fills a corner between a bar and the artwork touches that on one side. */
bool closesCut (const Polygon& part, const EdgeTree& artwork)
{
    constexpr double touching = 0.01;
    double total = 0, along = 0, stretch = 0, longest = 0;

    // Twice round, as a stretch may begin before the first point.
    for (size_t i = 0; i < 2 * part.size(); ++i)
    {
        const auto a = part[i % part.size()], b = part[(i + 1) % part.size()];
        const auto length = std::sqrt (squaredDistanceBetween (a, b));
        const bool isAlong = artwork.isWithin ((a + b) * 0.5, touching);
        total += length / 2;
        along += isAlong ? length / 2 : 0;
        stretch = isAlong ? stretch + length : 0;
        longest = jmax (longest, stretch);
    }

    return along > mostAlongArtwork * total || along - longest > mostAlongOtherEdge * total;
}

/** The fillets at one end of a span. */
Polygons filletsAtEnd (const PolygonClipper& sheet, const EdgeTree& artwork, const BridgeSpan& span, bool atStart)
{
    constexpr double overlap = 0.01; // so that uniting leaves no hairline gaps
    const auto widest = span.widthMM * filletRadiusFactor;
    const auto reach = jmin (span.length * reachShareOfSpan, widest * filletReachFactor);
    const auto radius = jmin (widest, reach);

    if (radius < smallestFillet || ! (atStart ? span.start : span.end).anchored)
        return {};

    const auto roundsCorner = [&] (const Polygons& part)
    { return ! isThickerThan (part, radius) && ! closesCut (part.front(), artwork); };

    std::optional<Polygons> smaller;
    Polygons fillets;

    for (auto& part : cornersAtSpanEnd (sheet, span, atStart, radius, reach, ellipseFactor))
    {
        if (! filletTouchesSpan (span, part))
            continue;

        if (roundsCorner (part))
        {
            fillets.insert (fillets.end(), part.begin(), part.end());
            continue;
        }

        if (! smaller)
            smaller = joinPieces (cornersAtSpanEnd (sheet, span, atStart, radius * smallerFilletFactor,
                                                    reach * smallerFilletFactor, smallerEllipseFactor));

        for (auto& smallPart : combineIntoPieces (ClipType::Intersection, *smaller, part))
            if (filletTouchesSpan (span, smallPart) && roundsCorner (smallPart))
                fillets.insert (fillets.end(), smallPart.begin(), smallPart.end());
    }

    return moved (fillets, overlap);
}
}

void buildBridgeFillets (std::vector<BridgeBar>& bars, const Polygons& sheet, const Polygons& materialOfBars,
                         double bridgeMM, const CancelCallback& cancelled)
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

    auto withBars = materialOfBars;
    withBars.insert (withBars.end(), sheet.begin(), sheet.end());
    const PolygonClipper clipper (withBars);
    const EdgeTree artwork (sheet);
    SharedCancel cancel (cancelled);

    SharedCancel::forEach (ends.size(), [&] (size_t i)
                           { ends[i].fillets = filletsAtEnd (clipper, artwork, ends[i].span, ends[i].atStart); });

    for (auto& end : ends)
        end.bar.material.insert (end.bar.material.end(), end.fillets.begin(), end.fillets.end());
}
