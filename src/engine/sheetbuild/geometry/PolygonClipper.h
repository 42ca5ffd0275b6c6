#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

/** Cuts windows out of the same polygons again and again; stretches of outline far from a window cost next to nothing.
    The polygons must outlive it. */
class PolygonClipper
{
public:
    explicit PolygonClipper (const Polygons&);

    const Polygons& polygons() const { return source; }
    const PolygonBox& bounds() const { return box; }

    /** What lies inside the window, polygon by polygon, without uniting anything. */
    Polygons clip (double left, double top, double right, double bottom) const;

    /** The same for a square around a point. */
    Polygons clipAround (PolygonPoint centre, double halfSize) const;

private:
    struct Box
    {
        double left, top, right, bottom;

        bool isBeyond (const Box& window) const
        {
            return right < window.left || left > window.right || bottom < window.top || top > window.bottom;
        }

        void add (const Box& other)
        {
            left = jmin (left, other.left);
            top = jmin (top, other.top);
            right = jmax (right, other.right);
            bottom = jmax (bottom, other.bottom);
        }
    };

    const Polygons& source;
    PolygonBox box;
    std::vector<Box> boxes;             // of the polygons
    std::vector<std::vector<Box>> runs; // per polygon, a box for every run of points
};

/** What the polygons leave of some small areas; costs little however large the polygons are. */
Polygons subtractNearby (const Polygons& areas, const PolygonClipper&);
