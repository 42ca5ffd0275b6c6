#include "engine/render/litbox/LitBoxState.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int numBounces = 4;
constexpr double texelClearance = 0.05; // millimetres above the face
constexpr double meanLedLight = 1.25;   // on what the LEDs reach, at brightness 1

uint32 texelHash (int patch, int column, int row)
{
    return hashMix (rowSalt ((uint32) row) ^ ((uint32) patch * 0x360d5a3f + (uint32) column * goldenStep));
}

/** Calls the body with the column and the start point of each texel of a row that lies on the face. */
template <typename Body>
void forCoveredTexels (const LightMapPatch& patch, int row, Body body)
{
    for (int column = 0; column < patch.columns; ++column)
        if (patch.coverage[patch.indexOf (column, row)] != 0)
            body (column, patch.getTexelCentre (column, row) + patch.normal * texelClearance);
}

/** While the direct buffers hold the primary LEDs' light alone. */
double findExposure (const std::vector<LightMapPatch>& patches, double brightness)
{
    double sum = 0, count = 0;

    for (const auto& patch : patches)
        if (! patch.table)
            for (const auto& light : patch.direct)
                if (const auto luminance = 0.2126 * light.r + 0.7152 * light.g + 0.0722 * light.b; luminance > 3e-8)
                {
                    sum += luminance;
                    ++count;
                }

    return sum > 0 ? brightness * meanLedLight * count / sum : 0;
}

void darken (LightMapPatch::Buffer& buffer) { std::fill (buffer.begin(), buffer.end(), StoredRgb()); }

/** Adds up the three kinds of direct light that bakeDirectRow has kept apart. */
void combineDirectLight (LightMapPatch& patch, double ledExposure)
{
    const auto factor = patch.table ? 1.0 : ledExposure;

    for (size_t i = 0; i < patch.direct.size(); ++i)
        patch.direct[i] = (patch.indirect[i].get() + patch.direct[i].get()) * factor + patch.scratch[i].get();

    darken (patch.indirect);
    darken (patch.scratch);
    patch.padEdges (patch.direct);
}

/** On the table every second ray is aimed at the box, where most light comes from. This evens that out. */
double weighTableRay (const LitBoxState::BoxRect& box, const Ray& ray, double cosine)
{
    double aimedDensity = 0;

    if (std::abs (ray.direction.z) > 1e-9)
    {
        const auto t = (box.frontZ - ray.origin.z) / ray.direction.z;
        const auto p = ray.at (t);

        if (t > 0 && p.x >= box.xMin && p.x <= box.xMax && p.y >= box.yMin && p.y <= box.yMax)
            aimedDensity = t * t / (std::abs (ray.direction.z) * box.getWidth() * box.getHeight());
    }

    return (cosine / pi) / (0.5 * cosine / pi + 0.5 * aimedDensity);
}
}

void LitBoxState::bakeLightMaps (const Workers& workers)
{
    std::vector<std::pair<int, int>> rows;

    for (size_t i = 0; i < patches.size(); ++i)
        for (int row = 0; row < patches[i].rows; ++row)
            rows.emplace_back ((int) i, row);

    const auto forEachRow = [&] (auto bake)
    { workers.forEach ((int) rows.size(), [&] (int i) { bake (rows[(size_t) i].first, rows[(size_t) i].second); }); };

    const auto forEachPatch = [&] (auto change)
    { workers.forEach ((int) patches.size(), [&] (int i) { change (patches[(size_t) i]); }); };

    forEachPatch (
        [] (LightMapPatch& patch)
        {
            for (auto* buffer : { &patch.direct, &patch.indirect, &patch.scratch })
                darken (*buffer);
        });

    exposure = 1;
    forEachRow ([this] (int patch, int row) { bakeDirectRow (patch, row); });
    exposure = findExposure (patches, ledBrightness);
    forEachPatch ([this] (LightMapPatch& patch) { combineDirectLight (patch, exposure); });

    for (int pass = 0; pass < numBounces; ++pass)
    {
        const bool isLast = pass == numBounces - 1;
        const auto numRays = isLast ? bounceSamples : jmax (bounceSamples / 3, 16);
        forEachRow ([&] (int patch, int row) { bakeBounceRow (patch, row, pass, numRays); });

        forEachPatch (
            [isLast] (LightMapPatch& patch)
            {
                patch.indirect.swap (patch.scratch);

                if (isLast)
                    patch.tentSmooth (patch.indirect);

                patch.padEdges (patch.indirect);
            });
    }
}

// The exposure is not known yet, so the primary LEDs go to "direct", the other LEDs and the glow to "indirect" and the
// studio's light to "scratch".
void LitBoxState::bakeDirectRow (int patchIndex, int row)
{
    auto& patch = patches[(size_t) patchIndex];

    const auto bakeTexel = [&] (int column, const Vec3& point)
    {
        const auto draw = [seed = texelHash (patchIndex, column, row)] (uint32 salt)
        { return saltedUnit (seed, salt); };
        Rgb primary, secondary, studio;

        if (! patch.table && boxRect.contains (point))
            for (uint32 i = 0; i < leds.size(); ++i)
            {
                const SamplePair sample { draw (i * 0x0bd794ee + 0xd7781ace), draw (i * 0x0bd794ee + 0x5d63e545) };
                (leds[i].primary ? primary : secondary) += ledLightAt (point, patch.normal, leds[i], sample).light;
            }

        if (patch.table && hasGlowLight && point.z > boxRect.frontZ)
            for (uint32 k = 0; k < 4; ++k)
            {
                const SamplePair sample { (draw (k * saltStep + 0xb4cfc43b) + k) / 4,
                                          draw (k * saltStep + 0x526ab88e) };
                secondary += glowLightAt (point, patch.normal, sample).light * 0.25;
            }

        for (uint32 k = 0; k < 4; ++k)
        {
            const SamplePair sample { (draw (k * saltStep + 0x2b3b9587) + k % 2) / 2,
                                      (draw (k * saltStep + 0xc8d689da) + k / 2) / 2 };
            studio += (patch.table ? studioLightOnTable (point, patch.normal, sample)
                                   : areaLightAt (point, patch.normal, sample, true).light)
                      * 0.25;
        }

        const auto texel = patch.indexOf (column, row);
        patch.direct[texel] = primary;
        patch.indirect[texel] = secondary;
        patch.scratch[texel] = studio;
    };

    forCoveredTexels (patch, row, bakeTexel);
}

void LitBoxState::bakeBounceRow (int patchIndex, int row, int pass, int numRays)
{
    auto& patch = patches[(size_t) patchIndex];

    const auto bakeTexel = [&] (int column, const Vec3& point)
    {
        const auto seed =
            hashMix ((0x032e0a49 + (uint32) pass * saltStep) ^ (texelHash (patchIndex, column, row) * goldenStep));
        patch.scratch[patch.indexOf (column, row)] =
            gatherIndirect (point, patch.normal, patch.table ? 2 * numRays : numRays, seed, patch.table);
    };

    forCoveredTexels (patch, row, bakeTexel);
}

Rgb LitBoxState::gatherIndirect (const Vec3& point, const Vec3& normal, int numRays, uint32 seed, bool onTable) const
{
    const auto tangents = orthonormalBasis (normal);
    const SamplePair skyShift { toUnit (seed), saltedUnit (seed, seriesSalt (0)) };
    const SamplePair boxShift { saltedUnit (seed, seriesSalt (1)), saltedUnit (seed, seriesSalt (2)) };

    const auto spread = [] (int k, int count, SamplePair shift) {
        return SamplePair { (k + shift.a) / jmax (count, 1), frac (radicalInverse ((uint32) k) + shift.b) };
    };

    const auto getDirection = [&] (int i)
    {
        if (! onTable)
            return cosineDirection (normal, tangents, spread (i, numRays, skyShift));

        if (i % 2 == 0)
            return cosineDirection (normal, tangents, spread (i / 2, (numRays + 1) / 2, skyShift));

        const auto aim = spread (i / 2, numRays / 2, boxShift);
        return safeNormalize (Vec3 { boxRect.xMin + aim.a * boxRect.getWidth(),
                                     boxRect.yMin + aim.b * boxRect.getHeight(), boxRect.frontZ }
                              - point);
    };

    Rgb sum;

    for (int i = 0; i < numRays; ++i)
    {
        const Ray ray { point, getDirection (i) };
        const auto cosine = dot (ray.direction, normal);

        if (cosine <= 1e-6)
            continue;

        const auto weight = onTable ? weighTableRay (boxRect, ray, cosine) : 1.0;
        const auto hit = nearestHit (ray);

        if (hit.kind == SceneHit::nothing)
            sum += skyLight (ray.direction) * weight;
        else if (hit.t > 1e-4)
            sum += radianceAt (hit) * weight;
    }

    return sum / numRays;
}

const LightMapPatch* LitBoxState::patchFor (const SceneHit& hit) const
{
    auto index = -1;

    if (hit.kind == SceneHit::onFloor)
    {
        if (tablePatch >= 0 && patches[(size_t) tablePatch].getDistanceToEdge (hit.position) >= 0)
            index = tablePatch;
    }
    else if (const auto* piece = hit.piece)
    {
        const auto normal = piece->turnToLocal (hit.normal);
        const auto facing = ! piece->flat ? normal.z : piece->sideAlongX ? normal.y : normal.x;

        if (facing > 0.5)
            index = piece->flat ? piece->patchSidePos : piece->patchFront;
        else if (facing < -0.5)
            index = piece->flat ? piece->patchSideNeg : piece->patchBack;
    }

    return index >= 0 ? &patches[(size_t) index] : nullptr;
}

Rgb LitBoxState::radianceAt (const SceneHit& hit) const
{
    const auto albedo = surfaceColour (hit);

    if (const auto* patch = patchFor (hit))
        return albedo * patch->sampleAllLight (hit.position);

    if (hit.piece == nullptr)
        return albedo * (ambientColour + areaLightAt (hit.position, hit.normal, {}, false).light);

    // A cut edge borrows the light of the faces beside it.
    Rgb sum;
    int count = 0;

    for (const auto index :
         { hit.piece->patchFront, hit.piece->patchBack, hit.piece->patchSideNeg, hit.piece->patchSidePos })
        if (index >= 0)
        {
            sum += patches[(size_t) index].sampleAllLight (hit.position);
            ++count;
        }

    return albedo * (count > 0 ? sum / count : ambientColour);
}
}
