#pragma once

#include "engine/sheetbuild/geometry/PieceShape.h"

#include <mutex>

/** The pieces of a solve with what the search for landing places needs of each, computed when first asked for. */
class LandingCache
{
public:
    LandingCache (const std::vector<Polygons>& pieces, double widthMM);

    const PieceShape& piece (size_t index) const { return *entries[index].piece; }
    const PolygonBox& bounds (size_t index) const { return entries[index].piece->bounds(); }

    /** The piece as erodePieceForLanding leaves it. May be called from several threads. */
    const PolygonClipper& eroded (size_t index);

private:
    struct Entry
    {
        std::unique_ptr<PieceShape> piece;
        std::mutex computing;
        Polygons erodedPolygons;
        std::unique_ptr<PolygonClipper> eroded;
    };

    const double width;
    std::vector<Entry> entries;
};
