#include "engine/render/litbox/LitBoxState.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr double nearestLedMM = 4;      // closer points get no more light
constexpr double ledClearanceMM = 0.02; // what is this near to an LED does not hide it

/** The way from a point of a surface to a point of a light. */
struct LightPath
{
    LightPath (const Vec3& point, const Vec3& normal, const Vec3& onLight, const Vec3& lightFacing)
    {
        const auto way = onLight - point;

        // Half of all points face away, and need no root and no division.
        if (dot (way, normal) <= 0)
            return;

        distance = length (way);
        ray = { point, way / distance };
        surfaceCosine = dot (ray.direction, normal);
        lightCosine = -dot (ray.direction, lightFacing);
    }

    bool canCarryLight() const { return surfaceCosine > 0 && lightCosine > 0 && distance >= 1e-6; }

    Rgb getLightFrom (const AreaLight& light) const
    {
        return light.colour * (surfaceCosine * light.power * lightCosine / (distance * distance * pi));
    }

    double getLedDistanceSquared() const { return jmax (square (distance), square (nearestLedMM)); }

    Ray ray;
    double distance = 0, surfaceCosine = 0, lightCosine = 0;
};

/** The share of a grid of points on the table in front of the box that can see a light. */
double getVisibility (const LitBoxState& state, const LedLight& light)
{
    const auto& box = state.boxRect;
    int numPoints = 0, numVisible = 0;

    for (int row = 0; row < 8; ++row)
        for (int column = -2; column <= 8; ++column, ++numPoints)
        {
            const Vec3 point { box.xMin + box.getWidth() * column / 6, state.tableY - faceClearance,
                               box.frontZ + (10 + 26 * row) * state.sceneScale };
            const auto way = light.centre - point;

            if (! state.isBlocked ({ point, safeNormalize (way) }, length (way) - ledClearanceMM))
                ++numVisible;
        }

    return (double) numVisible / numPoints;
}
}

double specularLobe (const Vec3& normal, const Vec3& view, const Vec3& light)
{
    const auto alignment = dot (normal, safeNormalize (view + light));
    return alignment > 0 ? wholePower (alignment, 18) * (pi / 10) / jmax (dot (normal, light), 0.05) : 0;
}

LightSample LitBoxState::areaLightAt (const Vec3& point, const Vec3& normal, SamplePair sample, bool isPiece) const
{
    const bool inside = isPiece && boxRect.contains (point);
    const auto* light = inside ? innerLights.data() : &studioLight;

    if (const auto count = (int) innerLights.size(); inside && count > 1)
    {
        const auto index = jlimit (0, count - 1, (int) (sample.a * count));
        sample.a = sample.a * count - index;
        light += index;
    }

    const LightPath path (point, normal, light->pointAt (sample, inside ? innerLightSpread : 1), light->facing);

    if (! path.canCarryLight())
        return {};

    if (! isPiece || ! isBlocked (path.ray, path.distance))
        return { path.getLightFrom (*light), path.ray.direction };

    if (! inside)
        return {};

    return { path.getLightFrom (*light) * (1 - jmin (shadowStrength, 1.0)), path.ray.direction, true };
}

Rgb LitBoxState::studioLightOnTable (const Vec3& point, const Vec3& normal, SamplePair sample) const
{
    const auto onLight = studioLight.pointAt (sample);
    const LightPath path (point, normal, onLight, studioLight.facing);

    if (! path.canCarryLight() || isBlocked (path.ray, path.distance))
        return {};

    const auto mirroredWay = Vec3 { boxRect.xMin + boxRect.xMax - onLight.x, onLight.y, onLight.z } - point;
    const auto mirroredDistance = length (mirroredWay);

    if (boxGroup.blocks ({ point, mirroredWay / mirroredDistance }, mirroredDistance))
        return {};

    return path.getLightFrom (studioLight);
}

LightSample LitBoxState::ledLightAt (const Vec3& point, const Vec3& normal, const LedLight& led,
                                     SamplePair sample) const
{
    const LightPath path (point, normal, led.pointAt (sample), led.facing);

    if (! path.canCarryLight() || isBlocked (path.ray, path.distance - ledClearanceMM))
        return {};

    const auto beam = led.exponent > 1 ? std::pow (path.lightCosine, led.exponent) : path.lightCosine;
    const auto slant = cosineExponent != 1 ? std::pow (path.surfaceCosine, cosineExponent) : path.surfaceCosine;
    const auto falloff = distanceExponent != 2 ? std::pow (jmax (path.distance, nearestLedMM), distanceExponent)
                                               : path.getLedDistanceSquared();
    return { ledColour * (exposure * led.power * slant * beam / (falloff * pi)), path.ray.direction };
}

LightSample LitBoxState::glowLightAt (const Vec3& point, const Vec3& normal, SamplePair sample) const
{
    const LightPath path (point, normal, glowLight.pointAt (sample), glowLight.facing);

    if (! path.canCarryLight())
        return {};

    const auto irradiance = path.lightCosine * path.surfaceCosine / (path.getLedDistanceSquared() * pi);

    if (isBlocked (path.ray, path.distance - ledClearanceMM))
        return { {}, {}, false, jmin (irradiance / glowLight.referenceIrradiance, 1.0) };

    return { ledColour * (irradiance * glowLight.power), path.ray.direction };
}

void LitBoxState::chooseGlowLight()
{
    std::vector<double> visibilities;
    double best = 0;

    for (const auto& candidate : glowCandidates)
        best = jmax (best, visibilities.emplace_back (getVisibility (*this, candidate)));

    hasGlowLight = best > 0;

    if (hasGlowLight)
    {
        const auto chosen =
            std::find_if (visibilities.begin(), visibilities.end(), [best] (double v) { return v >= 0.5 * best; });
        glowLight = glowCandidates[(size_t) (chosen - visibilities.begin())];
    }
}
}
