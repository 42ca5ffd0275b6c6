#pragma once

#include "engine/sheetbuild/KelvaneSheetResult.h"

/** What the canvas composes the picture of a sheet from. Two are the same when they give the same picture of the same
    sheet; pictures are compared by identity. */
struct SheetPictureParams
{
    /** The finished picture, on any thread; null without a base. */
    Image render (const KelvaneSheetResult&, Colour) const;

    bool operator== (const SheetPictureParams&) const;

    // All of the size of the area
    Image base;     // what lies below the sheet
    Image material; // null for a plain colour
    Image above;    // null for none

    Image materialSource; // the design's picture that the material was drawn from
    float aboveOpacity = 1;
    AffineTransform sheetToPicture; // from sheet millimetres

    // In physical pixels, from the whole pixel that the sheet's corner lies in
    Rectangle<int> area;
    Point<float> fraction; // of the corner within that pixel
    float scale = 0;       // pixels for a millimetre
    float displayScale = 0;
};
