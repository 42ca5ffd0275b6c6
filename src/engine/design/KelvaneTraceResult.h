#pragma once

#include "framework/core/toolkit.h"

/** All areas of one colour in a traced picture, holes included, in pixels of the traced raster. */
struct KelvaneTracePiece
{
    Path outline; // holes run against the contours around them
    Colour colour;
};

/** What tracing a picture gave. */
struct KelvaneTraceResult
{
    std::vector<KelvaneTracePiece> pieces;
    Path leftOut;              // the areas that belong to no piece; only between several pieces with open seams
    int width = 0, height = 0; // of the traced raster
    int pieceCount = 0;
    String message; // for the user, why there are no pieces
    bool aborted = false;

    bool hasPieces() const { return message.isEmpty() && ! aborted && ! pieces.empty(); }

    /** Makes the raster as small as the pieces allow. */
    void cropToContent();
};
