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
    /** Adds the entered ones, the nearest on top. Which those are cannot be foreseen, so this does not branch. */
    void push (const std::array<int, 4>& children, Float4 entries, Int4 entered)
    {
        // Distances are not negative, so their bits sort as they do; the lane's number settles ties.
        const Int4 keys =
            ((((Int4) entries & ~3) | Int4 { 0, 1, 2, 3 }) & entered) | (Int4 { -1, -2, -3, -4 } & ~entered);
        const Int4 places = -((keys < __builtin_shufflevector (keys, keys, 1, 2, 3, 0))
                              + (keys < __builtin_shufflevector (keys, keys, 2, 3, 0, 1))
                              + (keys < __builtin_shufflevector (keys, keys, 3, 0, 1, 2)));

        for (int lane = 0; lane < 4; ++lane)
            stack[size + places[lane]] = { children[(size_t) lane], entries[lane] };

        size -= entered[0] + entered[1] + entered[2] + entered[3];
    }

    /** The next that begins within the limit. */
    bool pop (float limit, int& child)
    {
        while (size > 0)
            if (const auto& top = stack[--size]; top.entry <= limit)
            {
                child = top.child;
                return true;
            }

        return false;
    }

private:
    struct Waiting
    {
        int child;
        float entry;
    };

    Waiting stack[64]; // three for each level, of which halving leaves at most 16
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

int TriangleMesh::widen (const BvhNode& node)
{
    if (node.count > 0)
        return addLeaf (node);

    // An odd level is left over at the top, where it wastes one node and not thousands.
    bool hasOddLevel = false;

    for (auto* below = &node; below->count == 0; below = &nodes[(size_t) below->right])
        hasOddLevel = ! hasOddLevel;

    std::vector<int> children;

    for (const auto half : { node.left, node.right })
    {
        if (const auto& child = nodes[(size_t) half]; hasOddLevel || child.count > 0)
            children.push_back (half);
        else
            children.insert (children.end(), { child.left, child.right });
    }

    const auto index = wideNodes.size();
    wideNodes.emplace_back();

    for (size_t lane = 0; lane < children.size(); ++lane)
    {
        const auto& child = nodes[(size_t) children[lane]];
        const auto widened = widen (child);
        wideNodes[index].children[lane] = widened;
        wideNodes[index].boxes.set ((int) lane, child.bounds);
    }

    return (int) index;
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

    do
    {
        if (current >= 0)
        {
            const auto& node = wideNodes[(size_t) current];
            Float4 entries;
            const auto entered = node.boxes.test (boxRay, limit, entries);
            waiting.push (node.children, entries, entered);
            continue;
        }

        const auto& leaf = leaves[(size_t) ~current];

        for (auto lanes = leaf.test (triangleRay); lanes != 0; lanes &= lanes - 1)
            if (hitTriangle (leaf.first + lowestBit (lanes), ray, tMax, hit))
            {
                if (! wantsNearest)
                    return true;

                found = true;
                tMax = hit.t;
                limit = toFloatLimit (tMax);
            }
    } while (waiting.pop (limit, current));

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
