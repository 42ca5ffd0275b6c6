#include "engine/render/geometry/PieceSolid.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int maxMarchSteps = 200000;
constexpr int bisectionSteps = 6;

Vec3 faceNormal (int face, const Vec3& direction)
{
    if (face < 0)
        return -direction;

    const auto outwards = direction[face] > 0 ? -1.0 : 1.0;
    return { face == 0 ? outwards : 0, face == 1 ? outwards : 0, face == 2 ? outwards : 0 };
}

Vec3 outlineNormal (const Raster& raster, Point<double> pixel, const Vec3& direction)
{
    const Vec3 inwards { raster.coverageAt (pixel.x + 1, pixel.y) - raster.coverageAt (pixel.x - 1, pixel.y),
                         raster.coverageAt (pixel.x, pixel.y + 1) - raster.coverageAt (pixel.x, pixel.y - 1), 0 };
    const auto steepness = length (inwards);
    return steepness > 1e-4 ? -inwards / steepness : safeNormalize ({ -direction.x, -direction.y, 0 });
}
}

PieceSolid::PieceSolid (std::shared_ptr<Raster> raster, double zMin, double zMax)
    : texture (std::move (raster))
    , box { { texture->originX, texture->originY, zMin },
            { texture->originX + texture->width / texture->pixelsPerMm,
              texture->originY + texture->height / texture->pixelsPerMm, zMax } }
{
}

bool PieceSolid::findContact (const Ray& ray, double tMax, Contact& contact) const
{
    Passage passage;

    if (! box.clip (ray, tMax, passage))
        return false;

    contact = { passage.entry, passage.entry, passage.face, false };

    if (boxOnly)
        return true;

    const auto& raster = *texture;
    auto t = passage.entry;
    auto pixel = raster.toPixels (ray.at (t));
    auto distance = raster.distanceAt (pixel);

    // Two pixels from the piece, none of the four that would be interpolated belongs to it.
    if (distance < 2 && raster.covers (pixel))
        return true;

    const auto pixelsPerT = raster.pixelsPerMm * std::sqrt (square (ray.direction.x) + square (ray.direction.y));

    if (pixelsPerT < 1e-9)
        return false;

    for (int step = 0; step < maxMarchSteps; ++step)
    {
        const auto next = t + (distance > 0 ? std::max (0.9 * distance - 1, 0.7) : 0.5) / pixelsPerT;

        if (next > passage.exit)
            return false;

        pixel = raster.toPixels (ray.at (next));
        distance = raster.distanceAt (pixel);

        if (distance == 0 && raster.covers (pixel))
        {
            contact = { t, next, passage.face, true };
            return true;
        }

        t = next;
    }

    return false;
}

double PieceSolid::refine (const Ray& ray, const Contact& contact, Vec3* normal) const
{
    auto outside = contact.outside, inside = contact.inside;

    if (contact.onOutline)
        for (int step = 0; step < bisectionSteps; ++step)
        {
            const auto middle = (outside + inside) / 2;
            (texture->covers (texture->toPixels (ray.at (middle))) ? inside : outside) = middle;
        }

    if (normal != nullptr)
        *normal = contact.onOutline ? outlineNormal (*texture, texture->toPixels (ray.at (inside)), ray.direction)
                                    : faceNormal (contact.face, ray.direction);

    return inside;
}

bool PieceSolid::intersectLocal (const Ray& ray, double tMax, double& t, Vec3* normal) const
{
    Contact contact;

    if (! findContact (ray, tMax, contact))
        return false;

    t = refine (ray, contact, normal);
    return true;
}

bool PieceSolid::intersect (const Ray& ray, double tMax, double& t, Vec3* normal) const
{
    if (! intersectLocal (toLocal (ray), tMax, t, normal))
        return false;

    if (normal != nullptr)
        *normal = turnToWorld (*normal);

    return true;
}

Bounds PieceSolid::getWorldBounds() const
{
    if (! transformed)
        return box;

    Bounds bounds;

    for (const auto& corner : box.getCorners())
        bounds.add (origin + turnToWorld (corner));

    return bounds;
}

void prepareTextures (const std::vector<PieceSolid>& solids, const Workers& workers)
{
    std::vector<Raster*> rasters;

    for (const auto& solid : solids)
        if (std::find (rasters.begin(), rasters.end(), solid.texture.get()) == rasters.end())
            rasters.push_back (solid.texture.get());

    workers.forEach ((int) rasters.size(), [&] (int i) { prepareRaster (*rasters[(size_t) i], workers); });
}

void burnEdges (std::vector<PieceSolid>& solids)
{
    for (auto& solid : solids)
        solid.colour = solid.texture->meanColour * Rgb { 0.24, 0.17, 0.12 } + Rgb { 0.012, 0.007, 0.004 };
}

Rgb averageColour (const std::vector<PieceSolid>& solids)
{
    Rgb sum;

    for (const auto& solid : solids)
        sum += solid.texture->meanColour;

    return sum / jmax (1.0, (double) solids.size());
}
}
