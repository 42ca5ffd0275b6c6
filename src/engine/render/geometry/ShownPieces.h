#pragma once

#include "engine/render/AssemblyScene.h"
#include "engine/render/geometry/PieceSolid.h"

namespace KelvaneAssemblyRender
{
constexpr int wallKind = 1;

/** Those pieces of a stack that have an outline and a thickness. It borrows them. */
struct ShownPieces
{
    explicit ShownPieces (const std::vector<KelvaneAssemblyPiece>&);

    bool hasArea() const { return ! bounds.isEmpty(); }
    double getLongerSide() const { return jmax (bounds.getWidth(), bounds.getHeight()); }

    /** Pixels per millimetre of their rasters in a picture of that size. */
    double getDensity (int pictureSize) const { return jlimit (2.0, 14.0, pictureSize * 0.62 / getLongerSide()); }

    /** One for each piece. */
    std::vector<PieceSolid> makeSolids (double pixelsPerMm, const Workers&) const;

    std::vector<const KelvaneAssemblyPiece*> pieces;
    Rectangle<double> bounds;
    double top = 0;
};

/** False for an outline that is empty or that no raster could hold. */
bool isUsableOutline (const Path&);
}
