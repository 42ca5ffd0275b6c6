#include "engine/render/litbox/LitBoxState.h"

namespace KelvaneAssemblyRender
{
namespace
{
void describeMeshHit (const MeshTriangle& triangle, const MeshHit& found, SceneHit& hit)
{
    const auto& normals = triangle.normals;
    hit.setPlane (SceneHit::onMesh, found.t, safeNormalize (found.interpolate (normals[0], normals[1], normals[2])));
    hit.plain = triangle.material.plain;
    hit.colour = triangle.material.colour.get();

    if (! hit.plain)
    {
        const auto grain = found.interpolate (triangle.grains[0], triangle.grains[1], triangle.grains[2]);
        hit.colour = hit.colour
                     * (0.8 + 0.26 * valueNoise (grain * 2.6, hit.colour.r * 91)
                        + 0.14 * valueNoise (grain * 0.45, hit.colour.g * 57));
    }
}
}

SceneHit LitBoxState::nearestHit (const Ray& ray) const
{
    SceneHit hit;
    hitPieces (ray, hit);
    hitSurroundings (ray, hit);
    return hit;
}

void LitBoxState::hitPieces (const Ray& ray, SceneHit& hit) const
{
    boxGroup.findNearest (ray, hit);

    if (firstGroupCount >= 0 && rayMeetsInnerBounds (ray, hit.t))
        leftoverGroup.findNearest (ray, hit);
}

void LitBoxState::hitSurroundings (const Ray& ray, SceneHit& hit) const
{
    if (ray.direction.y > 1e-9)
        if (const auto t = (tableY - ray.origin.y) / ray.direction.y; t > 0 && t < hit.t)
            hit.setPlane (SceneHit::onFloor, t, upwards);

    if (ray.direction.z < -1e-9)
        if (const auto t = (backdropZ - ray.origin.z) / ray.direction.z; t > 0 && t < hit.t)
            hit.setPlane (SceneHit::onBackPlane, t, { 0, 0, 1 });

    if (MeshHit found; hasMesh && mesh.intersect (ray, hit.t, &found))
        describeMeshHit (mesh.triangles[(size_t) found.triangle], found, hit);

    if (hit.kind != SceneHit::nothing)
        hit.position = ray.at (hit.t);
}

bool LitBoxState::anyPieceBlocks (const Ray& ray, double tMax) const
{
    return boxGroup.blocks (ray, tMax)
           || (firstGroupCount >= 0 && rayMeetsInnerBounds (ray, tMax) && leftoverGroup.blocks (ray, tMax));
}

bool LitBoxState::rayMeetsInnerBounds (const Ray& ray, double tMax) const
{
    Passage passage;
    return innerBounds.clip (ray, tMax, passage);
}
}
