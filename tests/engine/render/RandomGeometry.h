#pragma once

#include "engine/render/geometry/TriangleMesh.h"

/** In a cube around the origin. */
inline KelvaneAssemblyRender::Vec3 randomPoint (Random& random, double halfSide)
{
    const auto draw = [&] { return (2 * random.nextDouble() - 1) * halfSide; };
    return { draw(), draw(), draw() };
}

inline KelvaneAssemblyRender::Ray randomRay (Random& random, double halfSide)
{
    return { randomPoint (random, halfSide), safeNormalize (randomPoint (random, 1)) };
}

/** Loose triangles in a cube of 200 mm. */
inline KelvaneAssemblyRender::TriangleMesh randomMesh (Random& random, int count, double triangleSize)
{
    using namespace KelvaneAssemblyRender;
    TriangleMesh mesh;

    for (int i = 0; i < count; ++i)
    {
        const auto middle = randomPoint (random, 100);
        const auto corner = [&] { return MeshVertex { middle + randomPoint (random, triangleSize / 2) }; };
        mesh.triangles.push_back ({ corner(), corner(), corner(), {} });
    }

    mesh.build();
    return mesh;
}
