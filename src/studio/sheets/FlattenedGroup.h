#pragma once

#include "framework/core/SxPlacement.h"
#include "framework/core/SxRect.h"
#include "framework/image/SxImageRgbaBytes.h"

class KelvaneEffect;

/** The pieces of an Image group as one picture, which stands in for them while the user drags the group. */
class FlattenedGroup
{
public:
    /** Null when a piece is more than a plain shape inside the layer.
        @param group  where the group lies with the pieces as they are */
    static std::unique_ptr<FlattenedGroup> create (const std::vector<KelvaneEffect*>& pieces, const SxPlacement& group,
                                                   const SxPoint& layerSize);

    /** Draws the pieces of the group at its new place; false, with nothing drawn, when one of them has changed in any
        other way. */
    bool draw (SxImageRgbaBytes& target, const SxRect& clip, const std::vector<KelvaneEffect*>& pieces,
               const SxPlacement& group) const;

private:
    struct Piece
    {
        explicit Piece (const KelvaneEffect&);
        bool looksAs (const KelvaneEffect&) const;

        const KelvaneEffect* layer; // compared only
        AffineTransform placement;
        Path outline;
        SxRgbaPixel colour;
        bool visible;
        float opacity;
    };

    Image picture;
    AffineTransform placement;
    std::vector<Piece> pieces;
};
