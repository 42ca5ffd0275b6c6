#include "engine/sheetbuild/geometry/Tangles.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/LargeAreas.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
// What one step may hold: about a tenth of a second's work.
constexpr double crossingsAtOnce = 50000;
constexpr size_t pointsAtOnce = 30000;

constexpr double mostCrossings = 1000000; // of a step that cannot be made smaller; no sheet could be built of more

using Edge = EdgeTree::Edge;

Edge edgeOf (const Polygon& polygon, size_t i) { return { polygon[i], polygon[i + 1 < polygon.size() ? i + 1 : 0] }; }

bool cross (const Edge& e, const Edge& f)
{
    const auto side = [] (const Edge& edge, PolygonPoint p)
    { return (edge.b.x - edge.a.x) * (p.y - edge.a.y) - (edge.b.y - edge.a.y) * (p.x - edge.a.x); };
    return side (e, f.a) * side (e, f.b) < 0 && side (f, e.a) * side (f, e.b) < 0;
}

std::vector<Edge> sampleEdges (const Polygons& polygons, size_t numEdges)
{
    constexpr size_t count = 257;
    std::vector<Edge> samples;
    size_t before = 0;

    for (auto& polygon : polygons)
    {
        while (samples.size() * numEdges / count < before + polygon.size())
            samples.push_back (edgeOf (polygon, samples.size() * numEdges / count - before));

        before += polygon.size();
    }

    return samples;
}

/** From a sample of the edges; for so few questions a tree would take longer to build than to use. */
double estimateCrossings (const Polygons& polygons)
{
    constexpr size_t edgesInRun = 64;
    const auto numEdges = countPoints (polygons);

    if (square ((double) numEdges) / 2 < crossingsAtOnce)
        return 0;

    const auto samples = sampleEdges (polygons, numEdges);
    size_t crossings = 0;

    for (auto& polygon : polygons)
        for (size_t first = 0; first < polygon.size(); first += edgesInRun)
        {
            SharedCancel::checkCurrent();
            const auto end = jmin (first + edgesInRun, polygon.size());
            auto box = BoxTree::Box::around (polygon[first], polygon[end % polygon.size()]);

            for (auto i = first; i < end; ++i)
                box = BoxTree::Box::around (box, BoxTree::Box::around (polygon[i], polygon[i]));

            for (auto& sample : samples)
                if (box.meets (BoxTree::Box::around (sample.a, sample.b)))
                    for (auto i = first; i < end; ++i)
                        crossings += cross (sample, edgeOf (polygon, i));
        }

    return (double) crossings / 2 * (double) numEdges / (double) samples.size();
}

Polygons uniteWithCrossings (const Polygons& polygons, FillRule rule, double crossings)
{
    if (crossings > mostCrossings)
        throw std::runtime_error ("Unable to combine sheet paths.");

    if (crossings > crossingsAtOnce || countPoints (polygons) > pointsAtOnce)
        return combineLargeAreas (ClipType::Union, polygons, {}, rule);

    return clipperBoolean (ClipType::Union, polygons, {}, rule);
}

Polygons uniteIfPossible (const Polygons& polygons, FillRule rule)
{
    return uniteWithCrossings (polygons, rule, estimateCrossings (polygons));
}

/** Thick lines cover one another, so that halves that were united have far fewer crossings left. */
Polygons uniteInHalves (const Polygons* first, const Polygons* end)
{
    SharedCancel::checkCurrent();

    if (end - first == 1)
        return *first;

    {
        const auto all = joinPieces (std::vector<Polygons> (first, end));

        if (const auto crossings = estimateCrossings (all); crossings <= crossingsAtOnce)
            return uniteWithCrossings (all, FillRule::NonZero, crossings);
    }

    const auto* middle = first + (end - first) / 2;
    return uniteIfPossible (joinPieces ({ uniteInHalves (first, middle), uniteInHalves (middle, end) }),
                            FillRule::NonZero);
}
}

std::optional<Path> untangled (const Path& path)
{
    const auto polygons = pathToPolygons (path);
    const auto crossings = estimateCrossings (polygons);

    if (crossings > crossingsAtOnce)
        return {};

    return polygonsToPath (uniteWithCrossings (polygons, fillRuleOf (path), crossings));
}

Path unionTangledPaths (const std::vector<Path>& paths, const CancelCallback& cancelled)
{
    const SharedCancel cancel (cancelled);
    std::vector<Polygons> areas;

    for (auto& path : paths)
        areas.push_back (uniteIfPossible (pathToPolygons (path), fillRuleOf (path)));

    return areas.empty() ? Path() : polygonsToPath (uniteInHalves (areas.data(), areas.data() + areas.size()));
}
