#include "engine/render/litbox/LitBoxStudio.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr double puckPitchMM = 46, puckSizeMM = 14, stripPitchMM = 16.6, stripWidthMM = 3;
constexpr int numLightsAllRound = 16;

struct Studio
{
    /** The light on an open table. */
    double getBrightness() const { return jmax (-direction.y, 0.0) * key / length (direction) + ambient; }

    Vec3 direction; // towards the light
    double size;    // half its side, at scene scale 1
    double key, ambient, exposure;
    Rgb keyColour, ambientColour, backdropColour;
};

/** Dark and bright, then both again with the workbench. */
constexpr Studio studios[] {
    { { -0.55, -0.62, 0.75 }, 240, 0.38, 0.03, 1.2, { 1.0, 0.96, 0.9 }, { 0.85, 0.92, 1.0 }, { 0.2, 0.2, 0.21 } },
    { { -1.0, -0.62, 0.35 }, 150, 1.3, 0.34, 0.91, { 1.0, 0.98, 0.95 }, { 1.0, 1.0, 1.0 }, { 0.74, 0.74, 0.73 } },
    { { -0.55, -0.62, 0.75 }, 240, 0.38, 0.03, 1.2, { 1.0, 0.94, 0.84 }, { 1.0, 0.9, 0.78 }, { 0.42, 0.42, 0.42 } },
    { { -0.5, -1.0, 0.62 }, 170, 1.0, 0.34, 0.86, { 1.0, 0.95, 0.86 }, { 1.0, 0.95, 0.88 }, { 0.84, 0.84, 0.84 } }
};

constexpr double darkStudioBrightness = 0.24077763890477066;

const Studio& getStudio (const LitBoxState& state, const KelvaneBoxScene& scene)
{
    return studios[jlimit (0, 1, scene.studio) + (state.workbench ? 2 : 0)];
}

/** Where the LEDs of a gap between two layers go. */
struct LedFrame
{
    LedFrame (const KelvaneBoxLayerRange& gap, Rectangle<double> inside)
        : area (inside.reduced (jmax (gap.inset, 0.0) + 1.2))
        , depth (gap.zTop - gap.zBottom)
        , z ((gap.zBottom + gap.zTop) / 2)
    {
    }

    bool takesOneRow() const { return depth >= 1.5 && area.getWidth() >= 6; }
    bool takesAllRows() const { return takesOneRow() && area.getHeight() >= 6; }
    double getLedHeight() const { return depth - 0.6; }

    Rectangle<double> area;
    double depth, z;
};

void addLedRows (LitBoxState& state, const KelvaneBoxScene& scene, const LedFrame& frame)
{
    const auto addRow = [&] (Point<double> start, const Vec3& along, const Vec3& facing, double length)
    {
        state.addLedRow (scene.lightStyle == puckLights, { start.x, start.y, frame.z }, along, facing, length,
                         frame.getLedHeight());
    };

    const auto& area = frame.area;

    if (scene.lightFrom != lightsBelow)
        addRow (area.getTopLeft(), { 1, 0, 0 }, { 0, 1, 0 }, area.getWidth());

    if (scene.lightFrom != lightsAbove)
        addRow (area.getBottomLeft(), { 1, 0, 0 }, { 0, -1, 0 }, area.getWidth());

    if (scene.lightFrom == lightsAllRound)
    {
        addRow (area.getTopLeft(), { 0, 1, 0 }, { 1, 0, 0 }, area.getHeight());
        addRow (area.getTopRight(), { 0, 1, 0 }, { -1, 0, 0 }, area.getHeight());
    }
}

/** As strong as it has to be to give a spot in front of the box a set share of the room's light. */
LedLight makeGlowCandidate (const LitBoxState& state, const KelvaneBoxScene& scene, const LedFrame& frame)
{
    LedLight light { { frame.area.getCentreX(), frame.area.getY(), frame.z }, { 0, 1, 0 }, { 1, 0, 0 }, { 0, 0, 1 } };
    light.width = 4 + clamp01 (scene.frontShadowSoftness) * jmax (frame.area.getWidth() / 2 - 4, 0.0);
    light.height = jmin (frame.getLedHeight(), stripWidthMM);
    light.primary = false;

    const auto dropSquared = square (state.tableY - light.centre.y);
    const auto distanceSquared = dropSquared + square (state.boxRect.frontZ + 60 * state.sceneScale - light.centre.z);
    const auto roomLight = std::sqrt (getStudio (state, scene).getBrightness() / darkStudioBrightness);
    light.referenceIrradiance = jmax (dropSquared / distanceSquared, 1e-6) / (pi * distanceSquared);
    light.power = roomLight * jmin (scene.tableGlow, 2.0) * 0.5 / light.referenceIrradiance;
    return light;
}

void addGlowCandidates (LitBoxState& state, const KelvaneBoxScene& scene, Rectangle<double> inside)
{
    if (scene.litLayers.empty() || scene.tableGlow <= 0)
        return;

    for (const auto& gap : scene.spacerLayers.empty() ? std::vector { scene.litLayers.front() } : scene.spacerLayers)
        if (const LedFrame frame (gap, inside); frame.takesOneRow())
            state.glowCandidates.push_back (makeGlowCandidate (state, scene, frame));
}

/** What the camera and the lights are aimed at. */
Vec3 getTarget (const LitBoxState::BoxRect& box)
{
    return box.getMiddleOfFront() + Vec3 { 0, 0.1 * box.getHeight(), -box.frontZ / 2 };
}

Camera placeCamera (const LitBoxState& state, bool angled, int size)
{
    const auto& box = state.boxRect;
    const auto aspect = jlimit (0.8, 1.6, 1.5 * box.getWidth() / box.getHeight());
    const auto elevation = degreesToRadians (angled ? 11.0 : 9.0), azimuth = degreesToRadians (angled ? -14.0 : 0.0);
    const Vec3 toEye { std::sin (azimuth) * std::cos (elevation), -std::sin (elevation),
                       std::cos (azimuth) * std::cos (elevation) };

    Camera camera;
    camera.halfHeight = std::tan (degreesToRadians (10.0));
    camera.halfWidth = camera.halfHeight * aspect;
    camera.forward = -toEye;
    camera.right = safeNormalize ({ -camera.forward.z, 0, camera.forward.x });
    camera.up = cross (camera.forward, camera.right);
    camera.eye = getTarget (box)
                 + toEye * (jmax (2 * box.getWidth() / aspect, box.getHeight() / 0.56) / (2 * camera.halfHeight));
    camera.aperture = 5 * state.sceneScale;
    camera.focusDistance = dot (camera.forward, box.getMiddleOfFront() - camera.eye);
    camera.setPictureSize (size, aspect);
    return camera;
}

/** A square that gives the target the intensity when it faces it. */
AreaLight placeAreaLight (const Vec3& target, double distance, double halfSize, const Rgb& colour,
                          const Vec3& towardsLight, double intensity)
{
    const auto axes = orthonormalBasis (-towardsLight);
    const auto area = 4 * square (halfSize);
    return { target + towardsLight * distance,
             axes.u * halfSize,
             axes.v * halfSize,
             -towardsLight,
             colour * (intensity * pi * square (distance) / area),
             area };
}

/** From the camera's axis, as directions with z = 1: to the side that the light seems to come from. */
std::vector<Point<double>> listInnerLightOffsets (const KelvaneBoxScene& scene, const Studio& studio)
{
    const auto radius = jlimit (0.0, 3.0, scene.seenShadowDistance) * 0.31 + 0.05;

    if (scene.litLayers.empty())
    {
        const Point<double> side (studio.direction.x, studio.direction.y);
        return { side / side.getDistanceFromOrigin() * radius };
    }

    if (scene.lightFrom != lightsAllRound)
        return { Point<double> (0, scene.lightFrom == lightsBelow ? radius : -radius) };

    std::vector<Point<double>> offsets;

    for (int i = 0; i < numLightsAllRound; ++i)
        offsets.push_back (unitCircle ((double) i / numLightsAllRound) * radius);

    return offsets;
}

void placeAreaLights (LitBoxState& state, const KelvaneBoxScene& scene, const Studio& studio)
{
    const auto place = [&] (const Vec3& direction, double intensity)
    {
        return placeAreaLight (getTarget (state.boxRect), 850 * state.sceneScale, studio.size * state.sceneScale,
                               studio.keyColour, direction, intensity);
    };

    const auto towardsKey = safeNormalize (studio.direction);
    const auto axis = state.camera.forward / state.camera.forward.z;
    state.studioLight = place (towardsKey, studio.key);

    // Each lights the layers as brightly as the studio light would.
    for (const auto& offset : listInnerLightOffsets (scene, studio))
    {
        const auto direction = safeNormalize (axis + Vec3 { offset.x, offset.y, 0 });
        state.innerLights.push_back (place (direction, jmax (towardsKey.z, 0.0) * studio.key / direction.z));
    }
}

void mapWorkshopWall (LitBoxState& state)
{
    const auto& camera = state.camera;
    const auto reach = [&] (const Vec3& direction)
    { return (state.backdropZ - camera.eye.z) / jmin (direction.z, -1e-6); };
    const auto toTop = camera.towards ({ 0, -camera.halfHeight });

    state.wallOriginX = camera.eye.x + reach (camera.forward) * camera.forward.x;
    state.wallScaleX = jmax (reach (camera.forward) * camera.halfWidth, 1.0);
    state.wallScaleY = jmax (state.tableY - (camera.eye.y + reach (toTop) * toTop.y), 1.0);
}
}

void LitBoxState::addLedRow (bool pucks, const Vec3& start, const Vec3& along, const Vec3& facing, double length,
                             double height)
{
    const auto count = jmax (pucks ? roundToInt (length / puckPitchMM) : (int) std::ceil (length / stripPitchMM), 1);
    const auto pitch = length / count;
    ledGroups.push_back ({ (int) leds.size(), count });

    for (int i = 0; i < count; ++i)
    {
        LedLight led { start + along * ((i + 0.5) * pitch), facing, along, { 0, 0, 1 } };
        led.width = pucks ? jmin (pitch, puckSizeMM) : pitch;
        led.height = jmin (height, pucks ? puckSizeMM : stripWidthMM);
        led.exponent = pucks ? 3 : 1;
        leds.push_back (led);
    }
}

void placeLeds (LitBoxState& state, const KelvaneBoxScene& scene, Rectangle<double> inside)
{
    const auto furtherPower = 0.4 * square (jlimit (0.0, 2.0, scene.layerLightStrength));
    int numFurtherLayers = 0;

    for (const auto& gap : scene.litLayers)
    {
        const LedFrame frame (gap, inside);

        if (! frame.takesAllRows())
            continue;

        const auto first = state.leds.size();
        addLedRows (state, scene, frame);

        if (&gap == &scene.litLayers.front())
            continue;

        ++numFurtherLayers;

        for (auto i = first; i < state.leds.size(); ++i)
        {
            state.leds[i].primary = false;
            state.leds[i].power = furtherPower;
        }
    }

    state.ledBrightness /= numFurtherLayers * furtherPower + 1;
    state.ledColour = { 1.0, 0.7, 0.4 };
    addGlowCandidates (state, scene, inside);
}

void setUpStudio (LitBoxState& state, const KelvaneBoxScene& scene, int size)
{
    const auto& studio = getStudio (state, scene);
    state.camera = placeCamera (state, scene.view >= angledView, size);
    placeAreaLights (state, scene, studio);
    state.ambientColour = studio.ambientColour * studio.ambient;
    state.backdropColour = studio.backdropColour;
    state.outputExposure = studio.exposure;

    if (state.workbench)
        mapWorkshopWall (state);
}
}
