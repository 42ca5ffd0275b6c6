#pragma once

#include "engine/render/AssemblyScene.h"
#include "engine/render/geometry/PieceSolid.h"

namespace KelvaneAssemblyRender
{
/** Those pieces of a stack that have an outline and a thickness. It borrows them. */
struct ShownPieces
{
    explicit ShownPieces (const std::vector<KelvaneAssemblyPiece>&);

    bool hasArea() const { return ! bounds.isEmpty(); }
    double getLongerSide() const { return jmax (bounds.getWidth(), bounds.getHeight()); }

    /** Roughly, in a picture of that size. */
    double getPixelSizeMM (int pictureSize) const { return getLongerSide() / (pictureSize * shareOfPicture); }

    /** Pixels per millimetre of their rasters in a picture of that size. */
    double getDensity (int pictureSize) const
    {
        return jlimit (2.0, 14.0, pictureSize * shareOfPicture / getLongerSide());
    }

    /** One for each piece. */
    std::vector<PieceSolid> makeSolids (double pixelsPerMm, const Workers&) const;

    static constexpr double shareOfPicture = 0.62;

    std::vector<const KelvaneAssemblyPiece*> pieces;
    Rectangle<double> bounds;
    double top = 0;
};

/** False for an outline that is empty or that no raster could hold. */
bool isUsableOutline (const Path&);
}
