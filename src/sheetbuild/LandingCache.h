#pragma once

#include "sheetbuild/SheetPolygons.h"

#include <mutex>

/** The pieces of a solve with what the search for landing places needs of each, computed when first asked for. */
class LandingCache
{
public:
    LandingCache (const std::vector<Polygons>& pieces, double widthMM);

    const Polygons& piece (size_t index) const { return pieces[index]; }
    const std::vector<PolygonBox>& polygonBoxes (size_t index) const { return entries[index].boxes; }
    const PolygonBox& bounds (size_t index) const { return entries[index].bounds; }

    /** The piece as erodePieceForLanding leaves it. May be called from several threads. */
    const Polygons& eroded (size_t index);

private:
    struct Entry
    {
        std::vector<PolygonBox> boxes;
        PolygonBox bounds;
        std::once_flag computed;
        Polygons eroded;
    };

    const std::vector<Polygons>& pieces;
    const double width;
    std::vector<Entry> entries;
};
