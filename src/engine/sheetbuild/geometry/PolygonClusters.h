#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

/** Polygons of a boolean operation whose outlines come near one another and near no others. Each such cluster can be
    combined on its own: of all other polygons it needs to know only how often they wind around it. */
struct PolygonCluster
{
    /** By 0 for the subject and 1 for the clip. */
    std::array<std::vector<const Polygon*>, 2> members;
    std::array<int, 2> windingAround {};

    size_t numPoints = 0;
};

/** In the order of their first polygons. They point into the lists. */
std::vector<PolygonCluster> findPolygonClusters (const Polygons& subject, const Polygons& clip);
