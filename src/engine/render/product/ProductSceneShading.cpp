#include "engine/render/basics/Develop.h"
#include "engine/render/product/ProductSceneState.h"

namespace KelvaneAssemblyRender
{
namespace
{
using State = ProductSceneState;

/** What the pairs of a camera sample choose; the first is the lens's. */
enum Pair
{
    keyPair = 1,
    fillPair,
    bouncePair,
    blindPair
};

/** How a point of a surface takes light. */
struct Sheen
{
    Vec3 normal;
    double strength = 0; // of highlights
    int exponent = 14;   // the higher, the smaller they are
};

double glossyLobe (const Sheen& sheen, const Vec3& view, const Vec3& light)
{
    const auto alignment = dot (sheen.normal, safeNormalize (view + light));

    if (alignment <= 0)
        return 0;

    return sheen.strength * pi * (sheen.exponent + 2) / 8 * wholePower (alignment, sheen.exponent)
           / jmax (dot (sheen.normal, light), 0.05);
}

/** The folds that cloth is lit as if it had, in millimetres. */
double fabricDrapeHeight (double x, double y)
{
    return 15 * valueNoise (0.02 * x - 0.012 * y + 17, 0.01 * x + 0.02 * y + 5)
           + 30 * valueNoise (0.008 * x + 3, 0.014 * y) + 4 * valueNoise (0.05 * x + 9, 0.045 * y + 31);
}

Vec3 fabricNormal (double x, double y)
{
    return safeNormalize ({ -(fabricDrapeHeight (x + 1, y) - fabricDrapeHeight (x - 1, y)) / 2,
                            -(fabricDrapeHeight (x, y + 1) - fabricDrapeHeight (x, y - 1)) / 2, 1 });
}

bool isTopOfPiece (const SceneHit& hit) { return hit.piece != nullptr && hit.normal.z > 0.5; }

Sheen getSheen (const State& state, const SceneHit& hit)
{
    constexpr double groundStrengths[] { 0.05, 0.1, 0.08, 0 };

    if (hit.kind == SceneHit::onFloor)
        return { hit.normal, groundStrengths[state.surfaceKind] };

    if (! isTopOfPiece (hit))
        return { hit.normal };

    if (state.sceneMode == printedPieceScene)
        return { hit.normal, 0.03, 70 };

    if (state.sceneMode == transferBlankScene)
        return { fabricNormal (hit.position.x, hit.position.y) };

    const auto& raster = *hit.piece->texture;
    return { raster.reliefNormalAt (raster.toPixels (hit.position), 1.8), 0.022 };
}

/** The key light falls through a blind, whose stripes lie across one corner of the picture. */
bool passesBlind (const State& state, const Vec3& point, SamplePair blur)
{
    if (! state.slattedKeyLight)
        return false;

    const auto onGround = point - state.key.direction * (point.z / state.key.direction.z);
    const auto dx = onGround.x - state.centreX, dy = onGround.y - state.centreY;
    const auto along = (dx * state.keyDirXY.x + dy * state.keyDirXY.y) / state.extent;
    const auto across = (dy * state.keyDirXY.x - dx * state.keyDirXY.y) / state.extent;
    const auto borderBlur = (blur.b - 0.5) * 0.1, slatBlur = (blur.a - 0.5) * 0.012;

    return along + borderBlur >= 0.24 && std::abs (across + 0.05) + borderBlur <= 0.48
           && frac ((across + slatBlur) / 0.052) < 0.52;
}

Rgb traceOneBounce (const State& state, const Ray& ray)
{
    const auto hit = state.nearestHit (ray);

    if (hit.kind == SceneHit::nothing)
        return state.ambient * (0.8 + 0.4 * jmax (ray.direction.z, 0.0));

    if (hit.kind == SceneHit::onPiece)
        return state.bounceColour;

    if (hit.kind == SceneHit::onFloor && state.surfaceKind == glassSurface)
        return state.surfaceColour (hit) * 0.5;

    return state.surfaceColour (hit) * (state.ambient * 1.6 + state.fill.colour * 0.25);
}

void colourEdges (State& state)
{
    for (auto& piece : state.pieces)
        piece.colour = state.useEdgeColour
                           ? state.edgeColour
                           : piece.texture->meanColour * Rgb { 0.4, 0.3, 0.22 } + Rgb { 0.01, 0.006, 0.003 };

    if (state.slabIndex >= 0)
        state.pieces[(size_t) state.slabIndex].colour = { 0.3, 0.3, 0.31 };
}
}

Rgb ProductSceneState::shadeRay (const Ray& ray, const PixelSampler& sampler) const
{
    const auto hit = nearestHit (ray);

    if (hit.kind == SceneHit::nothing)
        return ambient;

    const auto albedo = surfaceColour (hit);

    if (hit.kind == SceneHit::onFloor && surfaceKind == glassSurface)
        return albedo + ambient * 0.08;

    const bool onEdge = hit.piece != nullptr && ! isTopOfPiece (hit);
    const auto start = hit.position + hit.normal * (onEdge ? hit.piece->getEdgeClearance() : faceClearance);
    auto diffuse = traceOneBounce (*this, { start, cosineDirection (hit.normal, sampler[bouncePair]) });

    if (hit.kind == SceneHit::onBackPlane)
        return albedo * (diffuse + ambient * 1.4 + fill.colour * 0.18);

    const auto sheen = getSheen (*this, hit);
    Rgb specular;

    const auto addLight = [&] (const DistantLight& light, SamplePair sample)
    {
        const auto direction = light.sampleDirection (sample);
        const auto cosine = dot (sheen.normal, direction);

        if (cosine > 0 && ! anyPieceBlocks ({ start, direction }))
        {
            diffuse += light.colour * cosine;

            if (sheen.strength > 0)
                specular += light.colour * (glossyLobe (sheen, -ray.direction, direction) * cosine);
        }
    };

    if (passesBlind (*this, hit.position, sampler[blindPair]))
        addLight (key, sampler[keyPair]);

    addLight (fill, sampler[fillPair]);

    if (surfaceKind == glassSurface && isTopOfPiece (hit))
        diffuse += windowViewColour (hit.position.x, hit.position.y) * 0.3;

    return specular + diffuse * albedo;
}

void ProductSceneState::renderRow (const PixelRun& run) const
{
    PixelSampler sampler (samplesPerAxis);
    const auto rowHash = (uint32) run.row * saltStep + 0xa819c716;

    for (int x = run.begin; x < run.end; ++x)
        run.pixels[x] = sampler.average (hashMix (rowHash ^ ((uint32) x * goldenStep + 0x538453d7)),
                                         [&] { return shadeRay (camera.lensRay (x, run.row, sampler), sampler); });
}

Image renderProductScene (ProductSceneState& state, const Workers& workers)
{
    prepareTextures (state.pieces, workers);
    colourEdges (state);
    state.bounceColour = averageColour (state.pieces) * (state.ambient * 1.6 + state.fill.colour * 0.6);

    RenderBuffer buffer (state.camera.width, state.camera.height);
    buffer.fill (workers, [&] (const PixelRun& run) { state.renderRow (run); });
    return develop (buffer, 1.05, workers);
}
}
