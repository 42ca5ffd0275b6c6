#pragma once

#include "framework/core/toolkit.h"

#include <geos_c.h>

/** An area computed by a geometry library that the program itself does not use, to check built sheets with. All areas
    that are combined must come from the same thread. */
class GeosArea
{
public:
    GeosArea();
    explicit GeosArea (const Path&); // outer contours and holes as the builder writes them, or one plain polygon
    static GeosArea rectangle (double x, double y, double width, double height);
    static GeosArea line (Point<double> a, Point<double> b);

    GeosArea united (const GeosArea&) const;
    GeosArea intersected (const GeosArea&) const;
    GeosArea without (const GeosArea&) const;
    GeosArea grown (double distance) const; // shrunk by a negative one

    GeosArea repaired() const; // outlines that cross within the rounding of coordinates, taken apart

    double area() const;
    double length() const; // of the outline, or of the lines
    bool isEmpty() const;
    std::string whyUnsound() const; // empty when no ring crosses or touches itself

    std::vector<GeosArea> parts() const; // connected polygons, or single lines
    std::vector<GeosArea> holes() const;
    std::vector<Point<double>> points() const; // of a line

private:
    using Geometry = std::shared_ptr<GEOSGeometry>;
    explicit GeosArea (GEOSGeometry*);
    Geometry geometry;
};
