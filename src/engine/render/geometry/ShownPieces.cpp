#include "engine/render/geometry/ShownPieces.h"

namespace KelvaneAssemblyRender
{
namespace
{
/** A hundred times the largest page. Also false for what is not a number. */
bool isWithinReach (double millimetres) { return std::abs (millimetres) <= 1e6; }

bool looksTheSame (const KelvaneAssemblyPiece& a, const KelvaneAssemblyPiece& b)
{
    return a.kind == b.kind && a.fill == b.fill && a.outline == b.outline && a.engraving == b.engraving;
}

void makeWall (PieceSolid& solid, const KelvaneAssemblyPiece& piece, double pixelsPerMm, const Workers& workers)
{
    const auto bounds = piece.outline.getBounds();
    solid.flat = true;
    solid.uncut = piece.kind == frameBar;
    solid.sideAlongX = bounds.getWidth() >= bounds.getHeight();
    solid.edgeStart = solid.sideAlongX ? bounds.getX() : bounds.getY();

    const auto front = solid.uncut ? jmin (bounds.getWidth(), bounds.getHeight()) : 0;
    solid.edgeTexture = makeSideRaster (piece.fill, jmax (bounds.getWidth(), bounds.getHeight()),
                                        front + piece.zTop - piece.zBottom, pixelsPerMm, workers);
}
}

bool isUsableOutline (const Path& outline)
{
    const auto bounds = outline.getBounds();
    return ! outline.isEmpty() && isWithinReach (bounds.getX()) && isWithinReach (bounds.getY())
           && isWithinReach (bounds.getRight()) && isWithinReach (bounds.getBottom());
}

ShownPieces::ShownPieces (const std::vector<KelvaneAssemblyPiece>& all)
{
    Rectangle<float> around;

    for (const auto& piece : all)
        if (isUsableOutline (piece.outline) && piece.zBottom < piece.zTop && isWithinReach (piece.zBottom)
            && isWithinReach (piece.zTop))
        {
            pieces.push_back (&piece);
            around = around.getUnion (piece.outline.getBounds());
            top = jmax (top, piece.zTop);
        }

    bounds = around.toDouble();
}

std::vector<PieceSolid> ShownPieces::makeSolids (double pixelsPerMm, const Workers& workers) const
{
    std::vector<PieceSolid> solids;

    for (const auto* piece : pieces)
    {
        size_t same = 0;

        while (same < solids.size() && ! looksTheSame (*pieces[same], *piece))
            ++same;

        auto texture = same < solids.size()
                           ? solids[same].texture
                           : makePieceRaster (piece->outline, piece->engraving, piece->fill, pixelsPerMm, workers);
        solids.emplace_back (std::move (texture), piece->zBottom, piece->zTop);

        // The raster's pixels reach a little beyond the outline, and would look out beside the walls of a box.
        const auto outline = piece->outline.getBounds().toDouble();
        solids.back().box = { { outline.getX(), outline.getY(), piece->zBottom },
                              { outline.getRight(), outline.getBottom(), piece->zTop } };

        if (piece->kind != flatPiece)
            makeWall (solids.back(), *piece, pixelsPerMm, workers);
    }

    return solids;
}
}
