#include "engine/render/product/ProductSceneState.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr PlankStyle planks { 168, 900, 700, 4000.0 / 819, 0.93, 0.14, 0.35, 0.0484, 0.4, 0.0784 };

double weaveAt (double x, double y)
{
    constexpr double threadMM = 0.42;
    return 0.93 + 0.05 * unitCircle (frac (x / threadMM)).y * unitCircle (frac (y / threadMM)).y
           + 0.07 * (valueNoise (1.9 * x, 1.9 * y) - 0.5) + 0.04 * (valueNoise (0.35 * x + 11, 0.35 * y) - 0.5);
}
}

SceneHit ProductSceneState::nearestHit (const Ray& ray) const
{
    SceneHit hit;
    solids.findNearest (ray, hit);

    if (ray.direction.z < -1e-9)
        if (const auto t = -ray.origin.z / ray.direction.z; t > 0 && t < hit.t && ray.at (t).y > wallY)
            hit.setPlane (SceneHit::onFloor, t, { 0, 0, 1 });

    if (wallOn && ray.direction.y < -1e-9)
        if (const auto t = (wallY - ray.origin.y) / ray.direction.y; t > 0 && t < hit.t && ray.at (t).z >= 0)
            hit.setPlane (SceneHit::onBackPlane, t, { 0, 1, 0 });

    if (hit.kind != SceneHit::nothing)
        hit.position = ray.at (hit.t);

    return hit;
}

Rgb ProductSceneState::surfaceColour (const SceneHit& hit) const
{
    const auto& p = hit.position;

    if (hit.kind == SceneHit::onBackPlane)
        return wallColour * (0.97 + 0.06 * valueNoise (0.02 * p.x, 0.02 * p.z));

    if (hit.kind == SceneHit::onFloor)
    {
        if (surfaceKind == paleSurface)
            return Rgb { 0.8, 0.8, 0.78 } * (0.985 + 0.02 * valueNoise (0.01 * p.x, 0.01 * p.y));

        return surfaceKind == glassSurface ? windowViewColour (p.x, p.y) : tableColour (p.x, p.y);
    }

    const auto& piece = *hit.piece;

    if (hit.normal.z > 0.5)
        return piece.texture->colourAt (piece.texture->toPixels (p))
               * (sceneMode == transferBlankScene ? weaveAt (p.x, p.y) : 1);

    return piece.colour * (useEdgeColour ? 1 : 0.8 + 0.4 * valueNoise (5 * (p.x + p.y), 5 * (p.x - p.y)));
}

Rgb ProductSceneState::tableColour (double x, double y) const { return tableTexels.samplePlanks (planks, x, y); }

Rgb ProductSceneState::windowViewColour (double x, double y) const
{
    const auto viewHeight = 1.7 * extent;
    return windowView.colourAt (x / viewHeight, (y - centreY) / viewHeight + 0.5);
}
}
