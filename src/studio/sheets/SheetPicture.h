#pragma once

#include "framework/core/SxRect.h"
#include "framework/image/SxImageRgbaBytes.h"

/** The drawing of one sheet, kept for as long as what it was made from stays the same. */
struct SheetPicture
{
    struct Source
    {
        Rectangle<int> area; // of the target
        AffineTransform placement;
        Path outline, engraving;
        SxRgbaPixel colour;
        Image material; // compared by identity

        bool operator== (const Source&) const;
    };

    /** Draws the picture anew when the kept one cannot be used; (0, 0) is the area's top left corner. */
    const SxRef<SxImageRgbaBytes>& update (const Source&, const std::function<void (Graphics&)>& draw);

    Source source;
    SxRef<SxImageRgbaBytes> picture;
    bool valid = false;
};

/** Lays a picture over the target with its top left corner at the given place, within the clip. */
void compositeImageOver (SxImageRgbaBytes& target, const SxRect& clip, const SxImageRgbaBytes& source,
                         Point<int> position, float opacity);
