#include "dormant/effects/regions/RegionForest.h"

#include "framework/core/Parallel.h"

#include <numeric>

namespace
{
/** Deals the edges into piles by the leading bits of their weights and sorts the piles on all cores; in place, because
    the edges are most of the memory. */
void sortByWeight (std::vector<RegionEdge>& edges)
{
    constexpr size_t numPiles = 4096;

    const auto pileOf = [] (const RegionEdge& edge)
    {
        uint32 bits;
        std::memcpy (&bits, &edge.weight, sizeof (bits));
        return (bits >> 19) % numPiles;
    };

    std::vector<size_t> starts (numPiles + 1);

    for (auto& edge : edges)
        ++starts[pileOf (edge) + 1];

    std::partial_sum (starts.begin(), starts.end(), starts.begin());
    auto next = starts;

    for (size_t pile = 0; pile < numPiles; ++pile)
    {
        while (next[pile] < starts[pile + 1])
        {
            auto& edge = edges[next[pile]];
            std::swap (edge, edges[next[pileOf (edge)]++]);
        }
    }

    parallelFor ((int) numPiles,
                 [&] (int pile)
                 {
                     std::sort (edges.data() + starts[(size_t) pile], edges.data() + starts[(size_t) pile + 1],
                                [] (const RegionEdge& a, const RegionEdge& b) { return a.weight < b.weight; });
                 });
}
}

void RegionForest::init (int nodeCount)
{
    nodes.assign ((size_t) nodeCount, {});
    regionCount = nodeCount;

    for (int i = 0; i < nodeCount; ++i)
        nodes[i].parent = i;
}

int RegionForest::findRoot (int index)
{
    int root = index;

    while (nodes[root].parent != root)
        root = nodes[root].parent;

    return nodes[index].parent = root;
}

int RegionForest::unite (int a, int b)
{
    if (nodes[a].rank > nodes[b].rank)
        std::swap (a, b);

    nodes[a].parent = b;
    nodes[b].size += nodes[a].size;
    nodes[b].rank += nodes[a].rank == nodes[b].rank ? 1 : 0;
    --regionCount;
    return b;
}

RegionForest buildRegionForest (int nodeCount, std::vector<RegionEdge>& edges, float k)
{
    sortByWeight (edges);

    RegionForest forest;
    forest.init (nodeCount);
    std::vector<float> thresholds ((size_t) nodeCount, k);

    for (auto& edge : edges)
    {
        const int a = forest.findRoot (edge.from), b = forest.findRoot (edge.to);

        if (a != b && edge.weight <= thresholds[a] && edge.weight <= thresholds[b])
        {
            const int root = forest.unite (a, b);
            thresholds[root] = edge.weight + k / (float) forest.nodes[root].size;
        }
    }

    return forest;
}
