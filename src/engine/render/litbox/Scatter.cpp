#include "engine/render/litbox/Scatter.h"

namespace KelvaneAssemblyRender
{
std::optional<Vec3> LitBoxState::tablePointAt (double screenX, double screenY) const
{
    const auto direction = camera.towards ({ screenX * camera.halfWidth, screenY * camera.halfHeight });

    if (direction.y < 1e-6)
        return {};

    const auto point = camera.eye + direction * ((tableY - camera.eye.y) / direction.y);
    return Vec3 { point.x, tableY, point.z };
}

// What is behind the box counts as inside: it would not be seen.
bool LitBoxState::isOutsideBoxFootprint (const Vec3& point, double margin) const
{
    return point.x <= boxRect.xMin - margin || point.x >= boxRect.xMax + margin || point.z >= boxRect.frontZ + margin;
}

int scaleCount (int count, double sceneScale) { return roundToInt (count * jlimit (0.6, 4.0, square (sceneScale))); }

VertexGrid::VertexGrid (int cellsAcross, int cellsDown)
    : columns (cellsAcross)
    , rows (cellsDown)
    , vertices ((size_t) (columns + 1) * (size_t) (rows + 1))
{
}

void VertexGrid::finish (const Vec3& offset)
{
    for (int j = 0; j <= rows; ++j)
        for (int i = 0; i <= columns; ++i)
        {
            const auto across = at (jmin (i + 1, columns), j).position - at (jmax (i - 1, 0), j).position;
            const auto down = at (i, jmin (j + 1, rows)).position - at (i, jmax (j - 1, 0)).position;
            at (i, j).normal = safeNormalize (cross (across, down));
        }

    for (auto& vertex : vertices)
        vertex.position = vertex.position + offset;
}

void VertexGrid::addCell (TriangleMesh& mesh, int i, int j, const MeshMaterial& material)
{
    mesh.triangles.emplace_back (at (i, j), at (i + 1, j), at (i, j + 1), material);
    mesh.triangles.emplace_back (at (i + 1, j), at (i + 1, j + 1), at (i, j + 1), material);
}

Flake::Flake (ScatterStream& scatterStream, double maxTilt)
{
    const auto turn = scatterStream.nextAngle();
    const auto tilt = maxTilt * scatterStream.next();
    const auto tiltTowards = scatterStream.nextAngle();

    normal = safeNormalize (
        { std::cos (tiltTowards) * std::sin (tilt), -std::cos (tilt), std::sin (tiltTowards) * std::sin (tilt) });
    axes.u = safeNormalize (cross (normal, cross ({ std::cos (turn), 0, std::sin (turn) }, normal)));
    axes.v = cross (normal, axes.u);
}

void Flake::addCorner (double angle, double radius, double aspect, double grain)
{
    const auto across = std::sin (angle) * radius * aspect;
    corners.push_back ({ axes.u * (std::cos (angle) * radius) + axes.v * across, normal, (float) (across + grain) });
}

void Flake::addTo (TriangleMesh& mesh, const Vec3& place, const MeshMaterial& material)
{
    auto lowest = -farAway;

    for (const auto& corner : corners)
        lowest = jmax (lowest, corner.position.y);

    for (auto& corner : corners)
        corner.position = corner.position + Vec3 { place.x, place.y - lowest, place.z };

    for (size_t i = 1; i + 1 < corners.size(); ++i)
        mesh.triangles.emplace_back (corners[0], corners[i], corners[i + 1], material);
}
}
