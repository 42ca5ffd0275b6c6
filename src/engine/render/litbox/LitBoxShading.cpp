#include "engine/render/basics/Develop.h"
#include "engine/render/litbox/LitBoxState.h"

namespace KelvaneAssemblyRender
{
namespace
{
/** What the pairs of a camera sample choose; the first is the lens's. */
enum Pair
{
    areaLightPair = 1,
    ledPair,
    bouncePair,
    reflectionPair
};

/** A point of a piece, ready to be lit. */
struct PiecePoint
{
    Vec3 start, normal, view;
    bool glossy = false;
};

/** Light that a surface scatters, and light that it mirrors. */
struct Lighting
{
    Rgb diffuse, specular;
};

PiecePoint describePiecePoint (const SceneHit& hit, const Vec3& direction, bool hasPatch)
{
    const auto& piece = *hit.piece;
    const auto facing = piece.turnToLocal (hit.normal).z;

    if (std::abs (facing) < 0.5)
        return { hit.position + hit.normal * piece.getEdgeClearance(), hit.normal, -direction, hasPatch };

    PiecePoint point { hit.position + hit.normal * faceClearance, hit.normal, -direction,
                       facing > 0.5 && ! piece.flat };

    if (point.glossy)
        point.normal = piece.turnToWorld (
            piece.texture->reliefNormalAt (piece.texture->toPixels (piece.toLocal (hit.position)), 2.2));

    return point;
}

/** One LED of each row stands for the row; a pixel's samples take them in turn. */
void addLeds (const LitBoxState& state, const PiecePoint& point, const PixelSampler& sampler, Lighting& lighting)
{
    const auto sample = sampler[ledPair];
    uint32 salt = 0x3e63f2ef;

    for (const auto& group : state.ledGroups)
    {
        const auto count = (uint32) group.count;
        const auto firstTaken = hashMix (salt ^ (sampler.getPixelHash() * goldenStep)) % count;
        const auto& led = state.leds[(size_t) group.first + ((uint32) sampler.getSampleIndex() + firstTaken) % count];
        const auto arriving = state.ledLightAt (point.start, point.normal, led, sample);
        const auto light = arriving.light * count;
        lighting.diffuse += light;

        if (point.glossy && light.isLit())
            lighting.specular += light * jmin (specularLobe (point.normal, point.view, arriving.direction), 2.0);

        salt += saltStep;
    }
}

/** For faces without a light map. */
Rgb traceOneBounce (const LitBoxState& state, const Ray& ray)
{
    const auto hit = state.nearestHit (ray);

    if (hit.kind == SceneHit::nothing)
        return state.skyLight (ray.direction);

    return hit.t > 1e-4 ? state.radianceAt (hit) : Rgb();
}

Rgb shadePiece (const LitBoxState& state, const SceneHit& hit, const Vec3& direction, const PixelSampler& sampler)
{
    const auto* patch = state.patchFor (hit);
    const auto point = describePiecePoint (hit, direction, patch != nullptr);
    const auto area = state.areaLightAt (point.start, point.normal, sampler[areaLightPair], true);

    Lighting direct { area.light, {} };

    if (point.glossy && area.light.isLit())
        direct.specular = area.light * specularLobe (point.normal, point.view, area.direction);

    auto all = direct;

    if (state.boxRect.contains (point.start))
        addLeds (state, point, sampler, all);

    if (patch == nullptr)
    {
        all.diffuse += traceOneBounce (state, { point.start, cosineDirection (hit.normal, sampler[bouncePair]) });
    }
    else
    {
        all.diffuse += patch->sample (patch->indirect, hit.position);

        if (hit.piece->transformed && state.hasGlowLight)
            all.diffuse += state.glowLightAt (point.start, point.normal, sampler[ledPair]).light;
    }

    // Shadows that are stronger than nature take the other light away too.
    if (area.innerShadowed && state.shadowStrength > 1)
    {
        const auto left = jmax (2 - state.shadowStrength, 0.0);
        all = { lerp (direct.diffuse, all.diffuse, left), lerp (direct.specular, all.specular, left) };
    }

    return state.surfaceColour (hit) * all.diffuse + all.specular;
}

/** The table's light map, fading into the room's light towards its border. */
Rgb getIndirectLightOnTable (const LitBoxState& state, const LightMapPatch& patch, const Vec3& point)
{
    const auto share = clamp01 (patch.getDistanceToEdge (point) / (state.sceneScale * 40));
    return share > 0 ? lerp (state.ambientColour, patch.sample (patch.indirect, point), share) : state.ambientColour;
}

/** The light maps know nothing of shavings and paper: this is what those leave of indirect light nearby. */
double getMeshOcclusion (const LitBoxState& state, const Vec3& start, const Vec3& normal, const PixelSampler& sampler)
{
    return state.hasMesh && state.meshBlocks ({ start, cosineDirection (normal, sampler[bouncePair]) }, 22) ? 0.32 : 1;
}

/** The table mirrors pieces and nothing else. */
Rgb addReflection (const LitBoxState& state, const Rgb& colour, const Ray& arriving, SamplePair sample)
{
    const auto& direction = arriving.direction;
    const auto strength =
        jmin ((wholePower (1 - jmax (direction.y, 0.0), 3) * 0.6 + 0.18) * state.tableReflection, 0.92);

    if (strength <= 0)
        return colour;

    const auto tilt =
        unitCircle (sample.b) * (std::sqrt (-std::log (jmax (1 - sample.a, 1e-6))) * state.glossRoughness);
    const auto facet = safeNormalize ({ tilt.x, -1, tilt.y });
    auto reflected = direction - facet * (2 * dot (direction, facet));
    reflected.y = jmin (reflected.y, -0.001);

    const Ray ray { arriving.origin, safeNormalize (reflected) };
    SceneHit hit;
    state.hitPieces (ray, hit);

    if (hit.kind == SceneHit::onPiece)
        state.hitSurroundings (ray, hit);

    return hit.kind == SceneHit::onPiece && hit.t > 1e-4 ? lerp (colour, state.radianceAt (hit), strength) : colour;
}

Rgb shadeTable (const LitBoxState& state, const SceneHit& hit, const Vec3& direction, const PixelSampler& sampler)
{
    const auto start = hit.position + hit.normal * faceClearance;
    auto light = state.studioLightOnTable (start, hit.normal, sampler[areaLightPair]);

    if (const auto* patch = state.patchFor (hit))
        light += getIndirectLightOnTable (state, *patch, hit.position)
                 * getMeshOcclusion (state, start, hit.normal, sampler);
    else
        light += state.ambientColour;

    if (state.hasGlowLight)
    {
        const auto glow = state.glowLightAt (start, hit.normal, sampler[ledPair]);
        light = glow.light + light * (1 - glow.shadowShare * state.glowShadowWeight);
    }

    return addReflection (state, state.surfaceColour (hit) * light, { start, direction }, sampler[reflectionPair]);
}

Rgb shadeBackdrop (const LitBoxState& state, const SceneHit& hit, const PixelSampler& sampler)
{
    const auto start = hit.position + hit.normal * faceClearance;
    return state.surfaceColour (hit)
           * (state.areaLightAt (start, hit.normal, sampler[areaLightPair], false).light + state.ambientColour);
}
}

Rgb LitBoxState::shadeRay (const Ray& ray, const PixelSampler& sampler) const
{
    const auto hit = nearestHit (ray);

    switch (hit.kind)
    {
        case SceneHit::onPiece: return shadePiece (*this, hit, ray.direction, sampler);
        case SceneHit::onFloor: return shadeTable (*this, hit, ray.direction, sampler);
        case SceneHit::onBackPlane: return shadeBackdrop (*this, hit, sampler);
        case SceneHit::onMesh: return shadeMesh (hit, ray.direction, sampler);
        case SceneHit::nothing: break;
    }

    return skyLight (ray.direction);
}

Rgb LitBoxState::shadeMesh (const SceneHit& hit, const Vec3& direction, const PixelSampler& sampler) const
{
    constexpr double clearance = 0.06;
    const auto normal = dot (hit.normal, direction) > 0 ? -hit.normal : hit.normal;

    const auto lightOnSide = [&] (const Vec3& side)
    {
        const auto start = hit.position + side * clearance;
        const auto studio = studioLightOnTable (start, side, sampler[areaLightPair]);
        return hasGlowLight ? studio + glowLightAt (start, side, sampler[ledPair]).light : studio;
    };

    const auto translucency = hit.plain ? Rgb { 0.16, 0.16, 0.16 } : Rgb { 0.42, 0.33, 0.2 };
    const auto direct = lightOnSide (normal) + translucency * lightOnSide (-normal);

    const Vec3 below { hit.position.x, tableY, hit.position.z };
    const auto fromAbove =
        tablePatch >= 0 ? getIndirectLightOnTable (*this, patches[(size_t) tablePatch], below) : ambientColour;
    const auto fromTable =
        (areaLightAt (below, upwards, {}, false).light * 0.5 + fromAbove) * tableColour (below.x, below.z);
    const auto ambient = lerp (fromTable, fromAbove, 0.5 - 0.5 * normal.y)
                         * getMeshOcclusion (*this, hit.position + normal * clearance, normal, sampler);

    return (ambient + direct) * hit.colour;
}

void LitBoxState::renderRow (const PixelRun& run) const
{
    PixelSampler sampler (samplesPerAxis);

    for (int x = run.begin; x < run.end; ++x)
        run.pixels[x] = sampler.average (cellHash ((uint32) x, (uint32) run.row),
                                         [&] { return shadeRay (camera.lensRay (x, run.row, sampler), sampler); });
}

Image renderLitBox (LitBoxState& state, const Workers& workers)
{
    prepareTextures (state.pieces, workers);
    burnEdges (state.pieces);

    state.hasMesh = false;
    state.chooseGlowLight();
    state.bakeLightMaps (workers);
    state.hasMesh = ! state.mesh.nodes.empty();

    RenderBuffer buffer (state.camera.width, state.camera.height);
    buffer.fill (workers, [&] (const PixelRun& run) { state.renderRow (run); });
    return develop (buffer, state.outputExposure, workers);
}
}
