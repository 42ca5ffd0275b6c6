#include "engine/render/geometry/ShownPieces.h"
#include "engine/render/litbox/Scatter.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int numAttempts = 60;
constexpr int highestLevel = 2;

/** A leftover that has its place, as the circle around it. */
struct Placed
{
    /** The distance of the middles over the sum of the radii, squared: below 1 the circles overlap. */
    double getSeparation (const Placed& other) const
    {
        return (square (point.x - other.point.x) + square (point.z - other.point.z)) / square (radius + other.radius);
    }

    Vec3 point;
    double radius;
    int level = 0; // for wood how many can lie under it, for paper how many it overlaps
};

double getRadius (Rectangle<double> bounds)
{
    return 0.5 * std::sqrt (square (bounds.getWidth()) + square (bounds.getHeight()));
}

double drawScreenX (ScatterStream& stream) { return stream.next() * 2.2 - 1.1; }
double drawScreenY (ScatterStream& stream) { return stream.next() * 0.88 + 0.16; }

bool isFree (const LitBoxState& state, const std::optional<Vec3>& point, double margin)
{
    return point && point->z > state.backdropZ + backdropClearance && state.isOutsideBoxFootprint (*point, margin);
}

std::optional<Placed> placeOffcut (const LitBoxState& state, ScatterStream& stream, double radius,
                                   const std::vector<Placed>& others)
{
    for (int attempt = 0; attempt < numAttempts; ++attempt)
    {
        const auto x = drawScreenX (stream);
        const auto point = state.tablePointAt (x, drawScreenY (stream));

        if (! isFree (state, point, radius + 5))
            continue;

        Placed offcut { *point, radius };
        auto closest = farAway;

        for (const auto& other : others)
        {
            const auto separation = offcut.getSeparation (other);
            closest = jmin (closest, separation);

            if (separation < 1)
                offcut.level = jmax (offcut.level, other.level + 1);
        }

        if (closest >= square (0.55) && offcut.level <= highestLevel)
            return offcut;
    }

    return {};
}

std::optional<Placed> placePaper (const LitBoxState& state, ScatterStream& stream, double radius,
                                  const std::vector<Placed>& others)
{
    for (int attempt = 0; attempt < numAttempts; ++attempt)
    {
        const auto y = drawScreenY (stream);
        const auto point = state.tablePointAt (drawScreenX (stream), y);

        if (! isFree (state, point, 0.55 * radius + 5))
            continue;

        Placed paper { *point, radius };
        auto closest = farAway;

        for (const auto& other : others)
        {
            const auto separation = paper.getSeparation (other);
            closest = jmin (closest, separation);
            paper.level += separation < 1;
        }

        if (closest >= square (0.38))
            return paper;
    }

    return {};
}

/** Lays a solid flat on the table, with the given point of it over the place. */
void layDown (PieceSolid& solid, Point<double> middle, const Vec3& place, double turn)
{
    solid.transformed = true;
    solid.rotation = { Vec3 { std::cos (turn), 0, std::sin (turn) }, Vec3 { -std::sin (turn), 0, std::cos (turn) },
                       LitBoxState::upwards };
    solid.origin = place - solid.turnToWorld ({ middle.x, middle.y, 0 });
}

/** Whether one lying solid is above the other anywhere. */
bool overlap (const PieceSolid& solid, const PieceSolid& other)
{
    const auto& raster = *solid.texture;
    const auto step = 1 + jmax (raster.width, raster.height) / 256;

    for (int y = 0; y < raster.height; y += step)
        for (int x = 0; x < raster.width; x += step)
            if (raster.coverage.at (x, y) >= 128)
            {
                const auto local = solid.box.min + Vec3 { x + 0.5, y + 0.5, 0 } / raster.pixelsPerMm;

                if (other.texture->covers (
                        other.texture->toPixels (other.toLocal (solid.origin + solid.turnToWorld (local)))))
                    return true;
            }

    return false;
}

/** Lifts a solid from the table onto the offcuts that are under it. Their circles overlap far more often than they do,
    and going by those would leave it in the air. */
void restOnOthers (PieceSolid& solid, const Placed& place, const LitBoxState& state, const std::vector<Placed>& others)
{
    for (size_t i = 0; i < others.size(); ++i)
    {
        const auto& other = state.pieces[(size_t) state.firstGroupCount + i];

        if (place.getSeparation (others[i]) < 1 && overlap (solid, other))
            solid.origin.y = jmin (solid.origin.y, other.origin.y - other.box.max.z);
    }
}

/** Wraps paper around a cylinder and turns it on the table. The members are drawn in the order in which they stand. */
struct Curl
{
    ScatterStream& stream;
    const double longerSide;
    const double turn = stream.nextAngle();
    const double axisAngle = pi * stream.next();
    const double radius = (2 * stream.next() + 0.8) * longerSide;
    const double sign = stream.nextSign();

    /** Of a point of the flat paper, from its middle. */
    Vec3 apply (Point<double> flat) const
    {
        const auto onCylinder = flat.rotatedAboutOrigin (-axisAngle);
        const auto wrapped = onCylinder.x / radius;
        const auto onTable = onCylinder.withX (radius * std::sin (wrapped)).rotatedAboutOrigin (axisAngle + turn);
        return { onTable.x, -(1 - std::cos (wrapped)) * sign * radius, onTable.y };
    }
};

bool hasPaper (const AlphaMask& mask, Point<double> cellPixels, int i, int j)
{
    for (int down = 0; down <= 4; ++down)
        for (int across = 0; across <= 4; ++across)
            if (mask.passes ((i + 0.25 * across) * cellPixels.x, (j + 0.25 * down) * cellPixels.y))
                return true;

    return false;
}

void addCurledPaper (TriangleMesh& mesh, ScatterStream& stream, const Path& outline, const Rgb& colour,
                     const Placed& placed)
{
    const auto bounds = outline.getBounds().toDouble();
    const Point<double> size (bounds.getWidth(), bounds.getHeight());
    const auto longerSide = jmax (size.x, size.y);
    const auto density = jmin (jlimit (2.0, 10.0, 1400 / longerSide), (maxRasterSide - 1) / longerSide);
    auto mask = rasterisePathCoverage (
        jmax ((int) std::ceil (density * size.x), 2), jmax ((int) std::ceil (density * size.y), 2), outline,
        AffineTransform::translation (-bounds.getPosition().toFloat()).scaled ((float) density));

    const Curl curl { stream, longerSide };
    const auto step = jmax (longerSide / 30, 1.2);
    VertexGrid sheet (jmax ((int) std::ceil (size.x / step), 1), jmax ((int) std::ceil (size.y / step), 1));
    const Point<double> cell (size.x / sheet.columns, size.y / sheet.rows);

    for (int j = 0; j <= sheet.rows; ++j)
        for (int i = 0; i <= sheet.columns; ++i)
        {
            const Point<double> flat (i * cell.x, j * cell.y);
            sheet.at (i, j).position = curl.apply (flat - size / 2.0);
            sheet.at (i, j).maskUV = (flat * density).toFloat();
        }

    std::vector<Point<int>> cells;
    auto lowest = -farAway;

    for (int j = 0; j < sheet.rows; ++j)
        for (int i = 0; i < sheet.columns; ++i)
            if (hasPaper (mask, cell * density, i, j))
            {
                cells.emplace_back (i, j);

                for (int corner = 0; corner < 4; ++corner)
                    lowest = jmax (lowest, sheet.at (i + corner % 2, j + corner / 2).position.y);
            }

    if (cells.empty())
        return;

    const MeshMaterial material { colour, true, (int) mesh.masks.size() };
    mesh.masks.push_back (std::move (mask));
    sheet.finish (placed.point + LitBoxState::upwards * (0.06 + 0.7 * placed.level + lowest));

    for (const auto& index : cells)
        sheet.addCell (mesh, index.x, index.y, material);
}

void addSnippet (LitBoxState& state, ScatterStream& stream, const std::vector<Rgb>& colours)
{
    const auto colour = colours[(size_t) ((double) colours.size() * stream.next())];
    const auto size = 4.2 * stream.nextProduct() + 1.4;
    const auto aspect = 0.6 * stream.next() + 0.18;
    Flake flake (stream, 0.22);
    const auto y = 0.92 * stream.next() + 0.14;
    const auto point = state.tablePointAt (2.3 * stream.next() - 1.15, y);

    if (! isFree (state, point, size + 4))
        return;

    const auto numCorners = stream.next() >= 0.45 ? 4 : 3;

    for (int corner = 0; corner < numCorners; ++corner)
    {
        const auto angle = twoPi * (corner + 0.2 + 0.6 * stream.next()) / numCorners;
        flake.addCorner (angle, (0.55 + 0.45 * stream.next()) * size, aspect, 0);
    }

    flake.addTo (state.mesh, *point + LitBoxState::upwards * 0.07, { colour, true });
}
}

void scatterOffcuts (LitBoxState& state, const std::vector<KelvaneLeftoverPiece>& leftovers, int seed,
                     double pixelsPerMm, double texel, const Workers& workers)
{
    ScatterStream stream (seed, 0xb80f14f2, 0xfa0ab8a6);
    std::vector<Placed> placed;

    for (const auto& leftover : leftovers)
    {
        const auto thickness = leftover.thicknessMM;
        const auto bounds = leftover.outline.getBounds().toDouble();

        if (! (thickness > 0) || ! isUsableOutline (leftover.outline) || getRadius (bounds) < 1)
            continue;

        const auto offcut = placeOffcut (state, stream, getRadius (bounds), placed);

        if (! offcut)
            continue;

        PieceSolid solid (makePieceRaster (leftover.outline, {}, leftover.fill, pixelsPerMm, workers), 0, thickness);
        layDown (solid, bounds.getCentre(), offcut->point + LitBoxState::upwards * faceClearance, stream.nextAngle());
        restOnOthers (solid, *offcut, state, placed);
        placed.push_back (*offcut);
        solid.patchFront = state.addFacePatch (solid, true, texel);

        if (state.firstGroupCount < 0)
            state.firstGroupCount = (int) state.pieces.size();

        const auto reach = offcut->radius + 1;
        state.innerBounds.add (Vec3 { offcut->point.x, solid.origin.y, offcut->point.z }
                               - Vec3 { reach, thickness + 0.5, reach });
        state.innerBounds.add (offcut->point + Vec3 { reach, 0.5, reach });
        state.pieces.push_back (std::move (solid));
    }
}

void scatterLeftovers (LitBoxState& state, const std::vector<KelvaneLeftoverPiece>& leftovers, int seed,
                       const Workers& workers)
{
    ScatterStream stream (seed, 0x143ae3, 0xa81e086);
    std::vector<Placed> placed;
    std::vector<Rgb> colours;

    for (const auto& leftover : leftovers)
    {
        workers.throwIfCancelled();
        const auto bounds = leftover.outline.getBounds().toDouble();

        if (leftover.thicknessMM > 0 || ! isUsableOutline (leftover.outline)
            || jmax (bounds.getWidth(), bounds.getHeight()) < 1)
            continue;

        colours.push_back (toLinear (leftover.colour));

        if (const auto paper = placePaper (state, stream, getRadius (bounds), placed))
        {
            placed.push_back (*paper);
            addCurledPaper (state.mesh, stream, leftover.outline, colours.back(), *paper);
        }
    }

    if (! colours.empty())
        for (auto i = scaleCount (140, state.sceneScale); --i >= 0;)
            addSnippet (state, stream, colours);
}
}
