#pragma once

#include "engine/render/geometry/AlphaMask.h"
#include "engine/render/geometry/FourTriangles.h"

namespace KelvaneAssemblyRender
{
struct MeshVertex
{
    Vec3 position;
    Vec3 normal;         // of any length
    float grain = 0;     // the place across the grain of wood
    Point<float> maskUV; // in the mask's pixels
};

struct MeshMaterial
{
    StoredRgb colour;
    bool plain = false; // paper, which has no grain
    int maskIndex = -1; // the mask that cuts the triangle
};

struct MeshTriangle
{
    MeshTriangle (const MeshVertex&, const MeshVertex&, const MeshVertex&, const MeshMaterial&);

    Vec3 getCentroid() const { return vertex0 + (edge1 + edge2) * (1.0 / 3); }
    void addTo (Bounds&) const;

    Vec3 vertex0, edge1, edge2;
    MeshMaterial material;
    std::array<Point<float>, 3> maskUVs;
    std::array<float, 3> grains;
    std::array<Vec3, 3> normals;
};

struct MeshHit
{
    template <typename Value>
    auto interpolate (const Value& first, const Value& second, const Value& third) const
    {
        return first * (1 - u - v) + second * u + third * v;
    }

    double t = 0;
    double u = 0, v = 0; // the weights of the second and the third vertex
    int triangle = -1;
};

/** A leaf with up to four triangles, or a box around two other nodes. */
struct BvhNode
{
    Bounds bounds;
    int left = -1, right = -1;
    int first = 0, count = 0;
};

/** Triangles with two sides, in a hierarchy of boxes. Fill it, build it, then ask it from any thread. */
class TriangleMesh
{
public:
    /** Reorders the triangles. */
    void build();

    /** The nearest triangle beyond 0.0001 mm and short of tMax; without a hit to fill in, whether there is any. */
    bool intersect (const Ray&, double tMax, MeshHit* = nullptr) const;

    std::vector<AlphaMask> masks;
    std::vector<MeshTriangle> triangles;
    std::vector<BvhNode> nodes; // each before its children; none without triangles

private:
    /** Rays walk the hierarchy three levels at a time. */
    struct alignas (64) WideNode
    {
        std::array<FourBoxes, 2> boxes;
        std::array<int, 8> children {}; // another node, or the complement of a leaf's index
    };

    int build (int first, int count);
    int widen (const BvhNode&);
    int addLeaf (const BvhNode&);
    void listDescendants (const BvhNode&, int levels, std::vector<const BvhNode*>&) const;
    void prefetch (int child) const;
    bool hitTriangle (int index, const Ray&, double tMax, MeshHit&) const;

    template <bool wantsNearest>
    bool walk (const Ray&, double tMax, MeshHit&) const;

    std::vector<WideNode> wideNodes;
    std::vector<FourTriangles> leaves;
    int root = 0; // like a child
};
}
