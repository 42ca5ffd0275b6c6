#include "engine/render/geometry/TriangleMesh.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int maxLeafSize = 4;
constexpr double nearestHitMM = 1e-4; // so that a ray does not meet the triangle that it leaves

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

    if (triangles.empty())
        return;

    nodes.reserve (triangles.size());
    build (0, (int) triangles.size());
    widen (nodes.front());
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

int TriangleMesh::widen (const BvhNode& node)
{
    const auto index = wideNodes.size();
    wideNodes.emplace_back();
    int lane = 0;

    const auto add = [&] (const Bounds& bounds, int child)
    {
        wideNodes[index].boxes.set (lane, bounds);
        wideNodes[index].children[(size_t) lane++] = child;
    };

    const auto addNode = [&] (int child) { add (nodes[(size_t) child].bounds, widen (nodes[(size_t) child])); };

    for (int i = node.first; i < node.first + node.count; ++i)
    {
        Bounds bounds;
        triangles[(size_t) i].addTo (bounds);
        add (bounds, ~i);
    }

    if (node.count > 0)
        return (int) index;

    for (const auto half : { node.left, node.right })
    {
        const auto& child = nodes[(size_t) half];

        if (child.count > 0)
        {
            addNode (half);
        }
        else
        {
            addNode (child.left);
            addNode (child.right);
        }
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

    // One branch instead of five that cannot be foreseen.
    if (! ((found.u >= 0) & (found.v >= 0) & (found.u + found.v <= 1) & (found.t > nearestHitMM) & (found.t < tMax)))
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
    struct Waiting
    {
        int child;
        float entry;
    };

    Waiting stack[64]; // three for each level, of which halving leaves at most 16
    int numWaiting = 0;
    const BoxRay boxRay (ray);
    auto limit = toFloatLimit (tMax);
    bool found = false;

    for (int current = 0;;)
    {
        if (current >= 0)
        {
            const auto& node = wideNodes[(size_t) current];
            Float4 entries;

            if (auto lanes = mergeLanes (node.boxes.test (boxRay, limit, entries) & Int4 { 1, 2, 4, 8 }))
            {
                const auto take = [&] {
                    return Waiting { node.children[(size_t) lowestBit (lanes)], entries[lowestBit (lanes)] };
                };
                auto nearest = take();

                while ((lanes &= lanes - 1) != 0)
                {
                    const auto other = take();
                    const bool isNearer = other.entry < nearest.entry;
                    stack[numWaiting++] = isNearer ? nearest : other;
                    nearest = isNearer ? other : nearest;
                }

                current = nearest.child;
                continue;
            }
        }
        else if (hitTriangle (~current, ray, tMax, hit))
        {
            if (! wantsNearest)
                return true;

            found = true;
            tMax = hit.t;
            limit = toFloatLimit (tMax);
        }

        do
        {
            if (numWaiting == 0)
                return found;
        } while (stack[--numWaiting].entry > limit);

        current = stack[numWaiting].child;
    }
}

bool TriangleMesh::intersect (const Ray& ray, double tMax, MeshHit* hit) const
{
    if (wideNodes.empty())
        return false;

    MeshHit any;
    return hit != nullptr ? walk<true> (ray, tMax, *hit) : walk<false> (ray, tMax, any);
}
}
