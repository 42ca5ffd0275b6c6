#include "engine/render/geometry/TriangleMesh.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int maxLeafSize = 4;
constexpr double nearestHitMM = 1e-4; // so that a ray does not meet the triangle that it leaves

/** The nodes that a ray has yet to visit. */
class WaitingNodes
{
public:
    /** A node with the distance at which the ray enters it, in one number that sorts by that distance. */
    using Visit = uint64;

    WaitingNodes() { visits[0] = std::numeric_limits<Visit>::max(); }

    static Visit makeVisit (int child, float entry)
    {
        return (Visit) readUnaligned<uint32> (&entry) << 32 | (uint32) child;
    }
    static int getChild (Visit visit) { return (int) (uint32) visit; }

    /** Keeps the nearer of it and the one before on top. */
    void push (Visit visit)
    {
        const auto before = visits[size];
        visits[size] = std::max (before, visit);
        visits[++size] = std::min (before, visit);
    }

    /** The next that begins within the limit. */
    bool pop (float limit, int& child)
    {
        for (const auto last = makeVisit (-1, limit); size > 0;)
            if (const auto visit = visits[size--]; visit <= last)
            {
                child = getChild (visit);
                return true;
            }

        return false;
    }

private:
    Visit visits[80]; // one that stays at the bottom, and seven for each of at most eleven levels
    int size = 0;
};

int getLongestAxis (const Vec3& size)
{
    const auto axis = size.y > size.x ? 1 : 0;
    return size.z > size[axis] ? 2 : axis;
}
}

MeshTriangle::MeshTriangle (const MeshVertex& a, const MeshVertex& b, const MeshVertex& c, const MeshMaterial& madeOf)
    : vertex0 (a.position)
    , edge1 (b.position - a.position)
    , edge2 (c.position - a.position)
    , material (madeOf)
    , maskUVs { a.maskUV, b.maskUV, c.maskUV }
    , grains { a.grain, b.grain, c.grain }
    , normals { a.normal, b.normal, c.normal }
{
}

void MeshTriangle::addTo (Bounds& bounds) const
{
    bounds.add (vertex0);
    bounds.add (vertex0 + edge1);
    bounds.add (vertex0 + edge2);
}

void TriangleMesh::build()
{
    nodes.clear();
    wideNodes.clear();
    leaves.clear();

    if (triangles.empty())
        return;

    nodes.reserve (triangles.size());
    build (0, (int) triangles.size());
    root = widen (nodes.front());
}

int TriangleMesh::build (int first, int count)
{
    const auto index = nodes.size();
    const auto begin = triangles.begin() + first, end = begin + count;
    Bounds bounds, centroids;

    for (auto triangle = begin; triangle != end; ++triangle)
    {
        triangle->addTo (bounds);
        centroids.add (triangle->getCentroid());
    }

    nodes.push_back ({ bounds.expanded (1e-4) });

    if (count <= maxLeafSize)
    {
        nodes[index].first = first;
        nodes[index].count = count;
        return (int) index;
    }

    const auto half = count / 2;
    std::nth_element (begin, begin + half, end,
                      [axis = getLongestAxis (centroids.getSize())] (const auto& a, const auto& b)
                      { return a.getCentroid()[axis] < b.getCentroid()[axis]; });

    const auto left = build (first, half), right = build (first + half, count - half);
    nodes[index].left = left;
    nodes[index].right = right;
    return (int) index;
}

int TriangleMesh::addLeaf (const BvhNode& node)
{
    auto& leaf = leaves.emplace_back();
    leaf.first = node.first;

    for (auto i = (size_t) node.first; i < (size_t) (node.first + node.count); ++i)
        leaf.add (triangles[i].vertex0, triangles[i].edge1, triangles[i].edge2);

    return ~((int) leaves.size() - 1);
}

void TriangleMesh::listDescendants (const BvhNode& node, int levels, std::vector<const BvhNode*>& list) const
{
    if (levels == 0 || node.count > 0)
        return list.push_back (&node);

    listDescendants (nodes[(size_t) node.left], levels - 1, list);
    listDescendants (nodes[(size_t) node.right], levels - 1, list);
}

int TriangleMesh::widen (const BvhNode& node)
{
    if (node.count > 0)
        return addLeaf (node);

    int height = 0;

    for (auto* below = &node; below->count == 0; below = &nodes[(size_t) below->right])
        ++height;

    // Odd levels are left over at the top, where they waste room in one node and not in thousands.
    std::vector<const BvhNode*> children;
    listDescendants (node, (height - 1) % 3 + 1, children);

    const auto index = wideNodes.size();
    wideNodes.emplace_back();

    for (size_t lane = 0; lane < children.size(); ++lane)
    {
        const auto widened = widen (*children[lane]);
        wideNodes[index].children[lane] = widened;
        wideNodes[index].boxes[lane / 4].set ((int) lane % 4, children[lane]->bounds);
    }

    return (int) index;
}

// Waiting for memory would be half of a walk's time. The compiler drops a call of this unless it is inlined first.
__attribute__ ((always_inline)) inline void TriangleMesh::prefetch (int child) const
{
    const auto* start = child >= 0 ? reinterpret_cast<const char*> (&wideNodes[(size_t) child])
                                   : reinterpret_cast<const char*> (&leaves[(size_t) ~child]);

    for (int offset = 0; offset < (int) sizeof (FourTriangles); offset += 64)
        __builtin_prefetch (start + offset);

    __builtin_prefetch (start + (child >= 0 ? sizeof (WideNode) : sizeof (FourTriangles)) - 1);
}

inline bool TriangleMesh::hitTriangle (int index, const Ray& ray, double tMax, MeshHit& hit) const
{
    const auto& triangle = triangles[(size_t) index];
    const auto p = cross (ray.direction, triangle.edge2);
    const auto determinant = dot (triangle.edge1, p);

    if (std::abs (determinant) < 1e-12)
        return false;

    const auto s = ray.origin - triangle.vertex0, q = cross (s, triangle.edge1);
    const MeshHit found { dot (triangle.edge2, q) / determinant, dot (s, p) / determinant,
                          dot (ray.direction, q) / determinant, index };

    if (found.u < 0 || found.v < 0 || found.u + found.v > 1 || found.t <= nearestHitMM || found.t >= tMax)
        return false;

    if (triangle.material.maskIndex >= 0)
    {
        const auto& uv = triangle.maskUVs;
        const auto pixel = found.interpolate (uv[0].toDouble(), uv[1].toDouble(), uv[2].toDouble());

        if (! masks[(size_t) triangle.material.maskIndex].passes (pixel.x, pixel.y))
            return false;
    }

    hit = found;
    return true;
}

template <bool wantsNearest>
bool TriangleMesh::walk (const Ray& ray, double tMax, MeshHit& hit) const
{
    const BoxRay boxRay (ray);
    const TriangleRay triangleRay (ray);
    auto limit = toFloatLimit (tMax);
    bool found = false;
    WaitingNodes waiting;
    auto current = root;

    // Moves on to the nearest child that the ray enters, and leaves the others for later.
    const auto descend = [&] (const WideNode& node)
    {
        Float4 entries[2];
        auto lanes = mergeLanes ((node.boxes[0].test (boxRay, limit, entries[0]) & laneBits)
                                 | (node.boxes[1].test (boxRay, limit, entries[1]) & (laneBits << 4)));

        if (lanes == 0)
            return false;

        const auto takeLane = [&]
        {
            const auto lane = lowestBit (lanes);
            const auto child = node.children[(size_t) lane];
            lanes &= lanes - 1;
            prefetch (child);
            return WaitingNodes::makeVisit (child, getLane (entries, lane));
        };

        auto nearest = takeLane();

        while (lanes != 0)
        {
            const auto other = takeLane();
            waiting.push (std::max (nearest, other));
            nearest = std::min (nearest, other);
        }

        current = WaitingNodes::getChild (nearest);
        return true;
    };

    const auto searchLeaf = [&] (const FourTriangles& leaf)
    {
        for (auto lanes = leaf.test (triangleRay); lanes != 0; lanes &= lanes - 1)
            if (hitTriangle (leaf.first + lowestBit (lanes), ray, tMax, hit))
            {
                found = true;
                tMax = hit.t;
                limit = toFloatLimit (tMax);
            }
    };

    while (wantsNearest || ! found)
    {
        if (current < 0)
            searchLeaf (leaves[(size_t) ~current]);
        else if (descend (wideNodes[(size_t) current]))
            continue;

        if (! waiting.pop (limit, current))
            break;
    }

    return found;
}

bool TriangleMesh::intersect (const Ray& ray, double tMax, MeshHit* hit) const
{
    if (nodes.empty())
        return false;

    MeshHit any;
    return hit != nullptr ? walk<true> (ray, tMax, *hit) : walk<false> (ray, tMax, any);
}
}
