#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
/** A rectangle of texels on a face, which hold the light that arrives there. */
struct LightMapPatch
{
    using Buffer = std::vector<StoredRgb>;

    /** At least two texels each way, all on the face and dark. */
    void allocate (double lengthU, double lengthV);

    size_t indexOf (int column, int row) const { return (size_t) row * (size_t) columns + (size_t) column; }

    Vec3 getTexelCentre (int column, int row) const
    {
        return origin + uAxis * ((column + 0.5) * texel) + vAxis * ((row + 0.5) * texel);
    }

    /** Of a point of its plane, in millimetres; negative outside. */
    double getDistanceToEdge (const Vec3& point) const;

    /** Interpolated; the edge goes on outside. */
    Rgb sample (const Buffer&, const Vec3& point) const;
    Rgb sampleAllLight (const Vec3& point) const;

    /** Carries the light some texels beyond the face, so that no darkness is interpolated in along its outline. */
    void padEdges (Buffer&) const;

    /** Averages each texel of the face with its neighbours on the face. */
    void tentSmooth (Buffer&) const;

    Vec3 origin, uAxis, vAxis;
    Vec3 normal;      // towards the light
    double texel = 1; // its side in millimetres
    int columns = 0, rows = 0;
    bool table = false;
    std::vector<uint8> coverage; // 1 where the texel's middle is on the face
    Buffer direct, indirect, scratch;
};
}
