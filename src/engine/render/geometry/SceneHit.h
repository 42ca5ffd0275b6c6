#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
struct PieceSolid;

/** How far above a face the rays start that look for its light, in millimetres. */
constexpr double faceClearance = 0.02;

/** The nearest thing along a ray. */
struct SceneHit
{
    enum Kind
    {
        nothing = -1,
        onPiece,
        onFloor, // the table or the ground
        onBackPlane,
        onMesh
    };

    void setPlane (Kind plane, double distance, const Vec3& planeNormal)
    {
        kind = plane;
        t = distance;
        normal = planeNormal;
        piece = nullptr;
    }

    double t = farAway;
    Vec3 position, normal;
    const PieceSolid* piece = nullptr;
    Kind kind = nothing;
    Rgb colour;         // of the mesh
    bool plain = false; // the mesh is paper there
};
}
