#pragma once

#include "engine/render/geometry/Bounds.h"
#include "engine/render/geometry/Raster.h"

namespace KelvaneAssemblyRender
{
/** A piece as rays meet it: a slab along its own z, with the outline that its raster gives. The raster has to be
    prepared before the first ray. */
struct PieceSolid
{
    /** Where a ray first meets the solid, to within one step of the search for its outline. */
    struct Contact
    {
        double outside, inside; // distances along the ray; the same on a face of the box
        int face;               // as in a Passage
        bool onOutline;
    };

    PieceSolid() = default;
    PieceSolid (std::shared_ptr<Raster>, double zMin, double zMax);

    bool intersect (const Ray&, double tMax, double& t, Vec3* normal = nullptr) const;
    bool intersectLocal (const Ray&, double tMax, double& t, Vec3* normal = nullptr) const;

    /** The two halves of intersectLocal; a shadow needs only the first. */
    bool findContact (const Ray& local, double tMax, Contact&) const;
    double refine (const Ray& local, const Contact&, Vec3* localNormal) const;

    Vec3 toLocal (const Vec3& point) const { return transformed ? turnToLocal (point - origin) : point; }
    Ray toLocal (const Ray& ray) const { return { toLocal (ray.origin), turnToLocal (ray.direction) }; }

    Vec3 turnToLocal (const Vec3& v) const
    {
        return transformed ? Vec3 { dot (rotation[0], v), dot (rotation[1], v), dot (rotation[2], v) } : v;
    }

    Vec3 turnToWorld (const Vec3& v) const
    {
        return transformed ? rotation[0] * v.x + rotation[1] * v.y + rotation[2] * v.z : v;
    }

    Bounds getWorldBounds() const;

    /** How far from a cut edge a ray has to start so as not to meet the same edge's next pixel. */
    double getEdgeClearance() const { return jmax (1.5 / texture->pixelsPerMm, 0.05); }

    std::shared_ptr<Raster> texture;
    std::shared_ptr<Raster> edgeTexture; // of a wall's long faces
    Bounds box;                          // in its own frame

    bool flat = false;       // a wall: cut edges at the front and the back, its picture on the long sides
    bool uncut = false;      // a wall whose picture goes on around its front and its ends
    bool sideAlongX = false; // the wall runs along x
    double edgeStart = 0;    // where along the wall its picture begins
    bool boxOnly = false;    // fills its box, whatever the raster says
    Rgb colour;              // of the cut edges

    // Its light maps in a lit box.
    int patchFront = -1, patchBack = -1, patchSideNeg = -1, patchSidePos = -1;

    bool transformed = false;
    std::array<Vec3, 3> rotation; // its own axes
    Vec3 origin;
};

/** Prepares each of the solids' rasters once. */
void prepareTextures (const std::vector<PieceSolid>&, const Workers&);

/** Gives each solid the edges that a laser leaves on its material. */
void burnEdges (std::vector<PieceSolid>&);

/** The mean of the solids' mean colours. */
Rgb averageColour (const std::vector<PieceSolid>&);
}
