#include "engine/sheetbuild/geometry/PolygonClusters.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/BoxTree.h"
#include "engine/sheetbuild/geometry/Groups.h"

namespace
{
using Box = BoxTree::Box;

constexpr size_t edgesInRun = 24;
constexpr double stripsOnSheet = 48;
constexpr double roundingMM = 0.004; // well above the grid of the boolean operations

/** A stretch of an outline. Long slanted edges stand alone, so that the boxes keep close to the outline. */
struct Run
{
    Box box;
    size_t polygon, firstEdge, endEdge;
};

class ClusterSearch
{
public:
    ClusterSearch (const Polygons& subject, const Polygons& clip)
        : numSubjects (subject.size())
    {
        for (auto* list : { &subject, &clip })
            for (auto& polygon : *list)
                polygons.push_back (&polygon);

        const auto bounds = boundsOf (subject).getUnion (boundsOf (clip));
        const auto strip = jmax (bounds.getWidth(), bounds.getHeight(), roundingMM) / stripsOnSheet;

        for (size_t i = 0; i < polygons.size(); ++i)
            addRuns (i, strip * strip / 4);

        // The tree wants neighbours side by side.
        const auto place = [=] (const Run& run) { return std::pair (std::floor (run.box.top / strip), run.box.left); };
        std::sort (runs.begin(), runs.end(), [&] (auto& a, auto& b) { return place (a) < place (b); });
        tree = BoxTree (runs.size(), [this] (size_t i) { return runs[i].box; });
    }

    std::vector<PolygonCluster> findClusters()
    {
        auto groups = groupNeighbours();
        std::vector<PolygonCluster> clusters;
        std::vector<size_t> firstPolygons, clusterOfGroup (polygons.size(), polygons.size());
        clusterOf.resize (polygons.size());

        for (size_t i = 0; i < polygons.size(); ++i)
        {
            if (polygons[i]->empty())
                continue;

            auto& index = clusterOfGroup[groups.find (i)];

            if (index == polygons.size())
            {
                index = clusters.size();
                clusters.emplace_back();
                firstPolygons.push_back (i);
            }

            clusterOf[i] = index;
            clusters[index].members[sideOf (i)].push_back (polygons[i]);
            clusters[index].numPoints += polygons[i]->size();
        }

        SharedCancel::forEach (
            clusters.size(),
            [&] (size_t i) { clusters[i].windingAround = windingOfOthers (i, polygons[firstPolygons[i]]->front()); });
        return clusters;
    }

private:
    const size_t numSubjects;
    std::vector<const Polygon*> polygons;
    std::vector<Run> runs;
    BoxTree tree;
    std::vector<size_t> clusterOf; // by polygon

    size_t sideOf (size_t polygon) const { return polygon < numSubjects ? 0 : 1; }

    static PolygonPoint endOfEdge (const Polygon& polygon, size_t edge)
    {
        return polygon[edge + 1 < polygon.size() ? edge + 1 : 0];
    }

    void addRuns (size_t index, double largestArea)
    {
        const auto& polygon = *polygons[index];

        for (size_t i = 0; i < polygon.size(); ++i)
        {
            const auto edge = Box::around (polygon[i], endOfEdge (polygon, i)).grown (roundingMM);
            const auto both = i > 0 ? Box::around (runs.back().box, edge) : edge;

            if (i > 0 && i - runs.back().firstEdge < edgesInRun
                && (both.right - both.left) * (both.bottom - both.top) <= largestArea)
                runs.back() = { both, index, runs.back().firstEdge, i + 1 };
            else
                runs.push_back ({ edge, index, i, i + 1 });
        }
    }

    Groups groupNeighbours() const
    {
        Groups groups (polygons.size());

        for (size_t i = 0; i < runs.size(); ++i)
        {
            if (i % 256 == 0)
                SharedCancel::checkCurrent();

            tree.visitMeeting (runs[i].box,
                               [&] (size_t k)
                               {
                                   if (k < i && runs[k].polygon != runs[i].polygon && runs[k].box.meets (runs[i].box))
                                       groups.unite (runs[i].polygon, runs[k].polygon);
                               });
        }

        return groups;
    }

    std::array<int, 2> windingOfOthers (size_t cluster, PolygonPoint p) const
    {
        std::array<int, 2> winding {};

        const auto countCrossings = [&] (size_t index)
        {
            const auto& run = runs[index];
            const auto& polygon = *polygons[run.polygon];

            if (clusterOf[run.polygon] == cluster || run.box.top > p.y || run.box.bottom < p.y)
                return;

            for (auto i = run.firstEdge; i < run.endEdge; ++i)
                if (const auto a = polygon[i], b = endOfEdge (polygon, i);
                    (a.y <= p.y) != (b.y <= p.y) && a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y) < p.x)
                    winding[sideOf (run.polygon)] += b.y < a.y ? 1 : -1;
        };

        tree.visitMeeting ({ std::numeric_limits<double>::lowest(), p.y, p.x, p.y }, countCrossings);
        return winding;
    }
};
}

std::vector<PolygonCluster> findPolygonClusters (const Polygons& subject, const Polygons& clip)
{
    return ClusterSearch (subject, clip).findClusters();
}
