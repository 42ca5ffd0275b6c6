#include "engine/render/PlainStack.h"

#include "engine/render/Prepared.h"
#include "engine/render/basics/Develop.h"
#include "engine/render/geometry/ShownPieces.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr Vec3 towardsSun { -0.2790973970527323, -0.19204881569041166, 0.9408623147678409 };
constexpr double sunRadius = 0.06;
constexpr Rgb sunOnFlatTop { 0.75, 0.72, 0.675 };
constexpr Rgb skyColour { 0.328, 0.36, 0.4 };
constexpr Rgb groundAlbedo { 0.6, 0.59, 0.57 };
constexpr Rgb groundBounce { 0.252, 0.2478, 0.2394 };
constexpr double filledShare = 0.86; // of the picture, along its tighter axis

/** The corners of the stack, and where the shadows of its top would fall with the sun on either side. */
std::vector<Vec3> listFitPoints (const ShownPieces& shown)
{
    const auto& b = shown.bounds;
    const auto shadow = Vec3 { towardsSun.x, towardsSun.y, 0 } * (shown.top / towardsSun.z);
    std::vector<Vec3> points;

    for (const auto corner : { b.getTopLeft(), b.getTopRight(), b.getBottomLeft(), b.getBottomRight() })
    {
        const Vec3 foot { corner.x, corner.y, 0 };
        points.insert (points.end(), { foot, { corner.x, corner.y, shown.top }, foot - shadow, foot + shadow });
    }

    return points;
}

WindowExtents projectExtents (const Camera& camera, const std::vector<Vec3>& points)
{
    WindowExtents extents;

    for (const auto& point : points)
        extents.add (dot (camera.right, point - camera.eye), -dot (camera.up, point - camera.eye));

    return extents;
}

Camera placeCamera (const ShownPieces& shown, int size)
{
    const auto& b = shown.bounds;
    const auto reach =
        0.5 * std::sqrt (b.getWidth() * b.getHeight() + square (shown.getLongerSide()) + square (shown.top))
        + shown.top;

    Camera camera;
    camera.forward = { 0, 0, -1 };
    camera.right = { 1, 0, 0 };
    camera.up = cross (camera.forward, camera.right);
    camera.eye = Vec3 { b.getCentreX(), b.getCentreY(), shown.top / 2 } - camera.forward * (4 * reach);

    const auto extents = projectExtents (camera, listFitPoints (shown));
    const auto across = extents.maxX - extents.minX, down = extents.maxY - extents.minY;
    const auto aspect = jlimit (0.8, 1.6, across / jmax (down, 1e-9));
    camera.halfHeight = jmax (across / aspect, down) * 0.5 / filledShare;
    camera.halfWidth = camera.halfHeight * aspect;
    camera.offsetX = (extents.minX + extents.maxX) / 2;
    camera.offsetY = (extents.minY + extents.maxY) / 2;
    camera.setPictureSize (size, aspect);
    return camera;
}

Rgb getAlbedo (const SceneHit& hit)
{
    if (const auto* piece = hit.piece)
        return piece->flat ? piece->colour : piece->texture->colourAt (piece->texture->toPixels (hit.position));

    const auto x = hit.position.x, y = hit.position.y;
    const auto clouds = 0.4 * valueNoise (0.09 * x + 31, 0.09 * y + 7) + 0.6 * valueNoise (0.021 * x, 0.021 * y);
    return groundAlbedo * (0.965 + 0.05 * clouds + 0.02 * (valueNoise (2.3 * x, 2.3 * y) - 0.5));
}

bool stackOccluded (const PlainStack& stack, const Ray& ray, double tMax) { return stack.solids.blocks (ray, tMax); }

Rgb shadeStackSample (const PlainStack& stack, const Ray& ray, SamplePair sunSample, SamplePair skySample)
{
    SceneHit hit;
    stack.solids.findNearest (ray, hit);

    if (const auto toGround = -ray.origin.z / ray.direction.z; toGround < hit.t)
        hit.setPlane (SceneHit::onFloor, toGround, { 0, 0, 1 });

    hit.position = ray.at (hit.t);
    const auto start = hit.position + hit.normal * faceClearance;

    const auto toSky = cosineDirection (hit.normal, skySample);
    auto light = stackOccluded (stack, { start, toSky }, stack.occlusionDistance) ? stack.occludedAmbient
                 : toSky.z < 0                                                    ? groundBounce
                                                                                  : skyColour * (0.8 + 0.2 * toSky.z);

    const auto toSun = stack.sun.sampleDirection (sunSample);

    if (const auto cosine = dot (toSun, hit.normal); cosine > 0 && ! stackOccluded (stack, { start, toSun }, farAway))
        light += stack.sun.colour * cosine;

    return light * getAlbedo (hit);
}

void traceStackRow (const PlainStack& stack, const PixelRun& run)
{
    const auto& camera = stack.camera;
    PixelSampler sampler (stack.samplesPerAxis);

    for (int x = run.begin; x < run.end; ++x)
    {
        const auto hash = cellHash ((uint32) x, (uint32) run.row);
        const auto draw = [hash] (uint32 index) { return saltedUnit (hash, seriesSalt (index)); };
        const PixelSampler::Shifts shifts { { { toUnit (hash), draw (0) }, { draw (1), draw (2) } } };
        const auto shade = [&]
        { return shadeStackSample (stack, camera.parallelRay (x, run.row, sampler), sampler[0], sampler[1]); };
        const auto vignette =
            1 - 0.07 * (square (offCentre (x, camera.width)) + square (offCentre (run.row, camera.height)));
        run.pixels[x] = sampler.average (shifts, shade) * vignette;
    }
}
}

std::shared_ptr<Prepared> prepareStack (const std::vector<KelvaneAssemblyPiece>& pieces, int size, int samplesPerAxis,
                                        const CancelCallback& cancelled)
{
    const ShownPieces shown (pieces);

    if (! shown.hasArea())
        return {};

    size = Camera::limitedSize (size);
    auto prepared = std::make_shared<Prepared>();
    prepared->stack = std::make_unique<PlainStack>();

    auto& stack = *prepared->stack;
    stack.records = shown.makeSolids (shown.getDensity (size), { cancelled });
    stack.solids = { stack.records.data(), stack.records.size() };
    stack.sun = { towardsSun, sunRadius, sunOnFlatTop / towardsSun.z };
    stack.occlusionDistance = jmax (0.5 * shown.getLongerSide(), 30.0);
    stack.camera = placeCamera (shown, size);
    stack.samplesPerAxis = jlimit (1, 8, samplesPerAxis);
    return prepared;
}

Image renderPlainStack (PlainStack& stack, const Workers& workers)
{
    prepareTextures (stack.records, workers);
    burnEdges (stack.records);
    stack.occludedAmbient = averageColour (stack.records) * 0.3;

    RenderBuffer buffer (stack.camera.width, stack.camera.height);
    buffer.fill (workers, [&] (const PixelRun& run) { traceStackRow (stack, run); });
    return encodePlainly (buffer, workers);
}
}
