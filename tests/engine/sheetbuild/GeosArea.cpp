#include "engine/sheetbuild/GeosArea.h"

#include "engine/sheetbuild/geometry/SheetPolygons.h"

namespace
{
struct Context
{
    GEOSContextHandle_t handle = GEOS_init_r();
    std::string error;

    Context()
    {
        GEOSContext_setErrorMessageHandler_r (
            handle, [] (const char* text, void* target) { *(std::string*) target = text; }, &error);
    }

    ~Context() { GEOS_finish_r (handle); }
};

Context& threadContext()
{
    static thread_local Context context;
    return context;
}

GEOSContextHandle_t context() { return threadContext().handle; }

GEOSGeometry* ringOf (const Polygon& polygon)
{
    const auto closed = polygon.front() == polygon.back();
    const auto count = (unsigned) polygon.size() + (closed ? 0 : 1);
    auto* points = GEOSCoordSeq_create_r (context(), count, 2);

    for (unsigned i = 0; i < count; ++i)
    {
        const auto& p = polygon[i % polygon.size()];
        GEOSCoordSeq_setXY_r (context(), points, i, p.x, p.y);
    }

    return GEOSGeom_createLinearRing_r (context(), points);
}
}

GeosArea::GeosArea (GEOSGeometry* g)
    : geometry (g, [] (GEOSGeometry* old) { GEOSGeom_destroy_r (context(), old); })
{
    if (g == nullptr)
        throw std::runtime_error (threadContext().error);
}

GeosArea::GeosArea()
    : GeosArea (GEOSGeom_createEmptyPolygon_r (context()))
{
}

GeosArea::GeosArea (const Path& path)
    : GeosArea()
{
    struct Shell
    {
        GeosArea whole;
        double area;
        std::vector<GEOSGeometry*> holes;
        GEOSGeometry* ring;
    };

    std::vector<Shell> shells;
    Polygons holes;

    const auto polygons = pathToPolygons (path);

    for (auto& polygon : polygons)
        if (signedArea (polygon) > 0 || polygons.size() == 1)
        {
            GeosArea whole (GEOSGeom_createPolygon_r (context(), ringOf (polygon), nullptr, 0));
            shells.push_back ({ whole, whole.area(), {}, ringOf (polygon) });
        }
        else
        {
            holes.push_back (polygon);
        }

    for (auto& hole : holes)
    {
        const GeosArea area (GEOSGeom_createPolygon_r (context(), ringOf (hole), nullptr, 0));
        const GeosArea inside (GEOSPointOnSurface_r (context(), area.geometry.get()));
        Shell* owner = nullptr;

        for (auto& shell : shells)
            if ((owner == nullptr || shell.area < owner->area) && shell.area > area.area()
                && GEOSContains_r (context(), shell.whole.geometry.get(), inside.geometry.get()) == 1)
                owner = &shell;

        if (owner == nullptr)
            throw std::runtime_error ("hole outside all contours");

        owner->holes.push_back (ringOf (hole));
    }

    std::vector<GEOSGeometry*> areas;

    for (auto& shell : shells)
        areas.push_back (
            GEOSGeom_createPolygon_r (context(), shell.ring, shell.holes.data(), (unsigned) shell.holes.size()));

    *this =
        GeosArea (GEOSGeom_createCollection_r (context(), GEOS_MULTIPOLYGON, areas.data(), (unsigned) areas.size()));
}

GeosArea GeosArea::rectangle (double x, double y, double width, double height)
{
    return GeosArea (GEOSGeom_createRectangle_r (context(), x, y, x + width, y + height));
}

GeosArea GeosArea::line (Point<double> a, Point<double> b)
{
    auto* points = GEOSCoordSeq_create_r (context(), 2, 2);
    GEOSCoordSeq_setXY_r (context(), points, 0, a.x, a.y);
    GEOSCoordSeq_setXY_r (context(), points, 1, b.x, b.y);
    return GeosArea (GEOSGeom_createLineString_r (context(), points));
}

GeosArea GeosArea::united (const GeosArea& o) const
{
    return GeosArea (GEOSUnion_r (context(), geometry.get(), o.geometry.get()));
}

GeosArea GeosArea::intersected (const GeosArea& o) const
{
    return GeosArea (GEOSIntersection_r (context(), geometry.get(), o.geometry.get()));
}

GeosArea GeosArea::without (const GeosArea& o) const
{
    return GeosArea (GEOSDifference_r (context(), geometry.get(), o.geometry.get()));
}

GeosArea GeosArea::grown (double distance) const
{
    return GeosArea (GEOSBuffer_r (context(), geometry.get(), distance, 8));
}

GeosArea GeosArea::repaired() const { return GeosArea (GEOSMakeValid_r (context(), geometry.get())); }

double GeosArea::area() const
{
    double value = 0;
    GEOSArea_r (context(), geometry.get(), &value);
    return value;
}

double GeosArea::length() const
{
    double value = 0;
    GEOSLength_r (context(), geometry.get(), &value);
    return value;
}

bool GeosArea::isEmpty() const { return GEOSisEmpty_r (context(), geometry.get()) == 1; }

std::string GeosArea::whyUnsound() const
{
    if (GEOSisValid_r (context(), geometry.get()) == 1)
        return {};

    const std::unique_ptr<char, void (*) (char*)> reason (GEOSisValidReason_r (context(), geometry.get()),
                                                          [] (char* text) { GEOSFree_r (context(), text); });
    return reason.get();
}

std::vector<GeosArea> GeosArea::parts() const
{
    std::vector<GeosArea> list;

    for (int i = 0; i < GEOSGetNumGeometries_r (context(), geometry.get()); ++i)
    {
        GeosArea part (GEOSGeom_clone_r (context(), GEOSGetGeometryN_r (context(), geometry.get(), i)));

        if (! part.isEmpty())
            list.push_back (part);
    }

    return list;
}

std::vector<GeosArea> GeosArea::holes() const
{
    std::vector<GeosArea> list;

    for (auto& part : parts())
        for (int i = 0; i < GEOSGetNumInteriorRings_r (context(), part.geometry.get()); ++i)
            list.push_back (GeosArea (GEOSGeom_createPolygon_r (
                context(), GEOSGeom_clone_r (context(), GEOSGetInteriorRingN_r (context(), part.geometry.get(), i)),
                nullptr, 0)));

    return list;
}

std::vector<Point<double>> GeosArea::points() const
{
    std::vector<Point<double>> list;
    const auto* sequence = GEOSGeom_getCoordSeq_r (context(), geometry.get());
    unsigned size = 0;
    GEOSCoordSeq_getSize_r (context(), sequence, &size);

    for (unsigned i = 0; i < size; ++i)
    {
        Point<double> p;
        GEOSCoordSeq_getXY_r (context(), sequence, i, &p.x, &p.y);
        list.push_back (p);
    }

    return list;
}
