#pragma once

#include "engine/render/basics/Sampling.h"

namespace KelvaneAssemblyRender
{
/** A large rectangle of light, far from the box. */
struct AreaLight
{
    Vec3 pointAt (SamplePair sample, double sizeFactor = 1) const
    {
        return centre + uHalf * ((2 * sample.a - 1) * sizeFactor) + vHalf * ((2 * sample.b - 1) * sizeFactor);
    }

    Vec3 centre, uHalf, vHalf, facing;
    Rgb colour;
    double power = 1;
};

/** A small rectangle of light inside the box. */
struct LedLight
{
    Vec3 pointAt (SamplePair sample) const
    {
        return centre + uAxis * ((sample.a - 0.5) * width) + vAxis * ((sample.b - 0.5) * height);
    }

    Vec3 centre, facing, uAxis, vAxis;
    double width = 0, height = 0;
    double exponent = 1; // above 1 it narrows the beam
    double power = 1;
    bool primary = true;            // its light sets the exposure
    double referenceIrradiance = 1; // of the glow light: where this much is blocked, its shadow is full
};

/** A row of LEDs, of which each camera sample takes one. */
struct LedGroup
{
    int first = 0, count = 0;
};

/** What one point of a light gives one point of a surface. */
struct LightSample
{
    Rgb light;
    Vec3 direction;             // towards the light, when any arrives
    bool innerShadowed = false; // an inner light is blocked
    double shadowShare = 0;     // how much of the glow light is blocked, 0 to 1
};

/** How bright a highlight is; both directions lead away from the surface. */
double specularLobe (const Vec3& normal, const Vec3& view, const Vec3& light);
}
