#include "engine/render/litbox/LitBoxState.h"
#include "engine/render/litbox/Workshop.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr double tableTexelsPerMm = 5.698005698005698;
constexpr PlankStyle studioPlanks { 92, 620, 520, tableTexelsPerMm, 0.9, 0.2, 0.45, 0.0625, 0.55, 0.09 };
constexpr PlankStyle workbenchPlanks { 230, 1500, 900, tableTexelsPerMm, 0.95, 0.1, 0.25, 0.0625, 0.3, 0.09 };

/** Streaked by the beam, and darkest where it meets the faces. */
Rgb cutEdgeColour (const PieceSolid& piece, const Vec3& p)
{
    const auto streak = valueNoise (5 * (p.x + p.y), 5 * (p.x - p.y));
    const auto fromFace = jmin (piece.box.max.z - p.z, p.z - piece.box.min.z);
    const auto charred = fromFace > 0 ? std::exp (-fromFace / 0.18) : 1.0;
    return piece.colour * ((0.44 * streak + 0.78) * (1 - 0.45 * charred));
}

/** @param fromEdge  how far down the wall's picture, in millimetres */
Rgb wallColour (const PieceSolid& wall, const Vec3& p, double fromEdge)
{
    const auto& side = *wall.edgeTexture;
    return side.colourAt (side.toPixels ({ (wall.sideAlongX ? p.x : p.y) - wall.edgeStart, fromEdge, 0 }));
}

Rgb pieceColour (const PieceSolid& piece, const Vec3& p, const Vec3& normal)
{
    const auto depth = piece.box.max.z - p.z;

    if (piece.uncut)
        return wallColour (piece, p, depth + (piece.sideAlongX ? p.y - piece.box.min.y : p.x - piece.box.min.x));

    if (std::abs (normal.z) > 0.5)
        return piece.flat ? piece.colour : piece.texture->colourAt (piece.texture->toPixels (p));

    const bool onLongSide =
        piece.sideAlongX ? std::abs (normal.x) < std::abs (normal.y) : std::abs (normal.y) < std::abs (normal.x);

    return piece.flat && onLongSide ? wallColour (piece, p, depth) : cutEdgeColour (piece, p);
}
}

Rgb LitBoxState::surfaceColour (const SceneHit& hit) const
{
    const auto& p = hit.position;

    if (hit.kind == SceneHit::onPiece)
        return pieceColour (*hit.piece, hit.piece->toLocal (p), hit.piece->turnToLocal (hit.normal));

    if (hit.kind == SceneHit::onFloor)
        return tableColour (p.x, p.z);

    if (hit.kind == SceneHit::onMesh)
        return hit.colour;

    if (! workbench)
        return backdropColour;

    return workshopWallPattern ((p.x - wallOriginX) / wallScaleX, (tableY - p.y) / wallScaleY) * backdropColour;
}

Rgb LitBoxState::tableColour (double x, double z) const
{
    return workbench ? applyWorkbenchWear (tableTexture.samplePlanks (workbenchPlanks, x, z), x, z)
                     : tableTexture.samplePlanks (studioPlanks, x, z);
}
}
