#pragma once

#include "framework/core/SxRgbaPixel.h"

/** Joins two pixels, given as y * width + x. */
struct RegionEdge
{
    float weight; // 0 or more
    int from, to;
};

/** One pixel. Size and colour are those of its region while it is the root. */
struct RegionNode
{
    int rank = 0, parent = 0, size = 1;
    SxRgbaPixel colour;
};

/** The pixels of a picture as disjoint sets. */
class RegionForest
{
public:
    /** Every node a region of its own. */
    void init (int nodeCount);
    void release() { *this = {}; }

    int findRoot (int index);

    /** Joins two roots and returns the one that stays. */
    int unite (int a, int b);

    std::vector<RegionNode> nodes;
    int regionCount = 0;
};

/** Sorts the edges by weight and joins regions over those that weigh no more than the heaviest within either region
   plus k / its size (after Felzenszwalb and Huttenlocher). */
RegionForest buildRegionForest (int nodeCount, std::vector<RegionEdge>& edges, float k);
