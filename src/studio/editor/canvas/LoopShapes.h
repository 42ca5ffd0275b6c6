#pragma once

#include "engine/design/KelvaneDesign.h"

// What a loop that the user draws around a part of the sheet does with it. Paths are in sheet millimetres. Geometry
// that fails throws std::runtime_error.

/** The smooth closed curve along the drawn points, which are in fractions of the sheet. Empty when it surrounds hardly
    anything.
    @param pixelMM  the width of a view pixel, which decides how closely the curve follows */
Path makeLoop (const std::vector<Point<float>>& drawn, double widthMM, double heightMM, double pixelMM);

/** The items of a design after a loop was cut out of them. */
struct LoopCut
{
    bool hasChanges() const { return changed > 0 || ! removedIds.isEmpty(); }

    std::vector<KelvaneDesignItem> items;
    StringArray removedIds; // of items with nothing left
    int changed = 0;
};

/** Whether the item has artwork that a loop can cut or capture. */
bool isLoopTarget (const KelvaneDesignItem&);

/** Visible items that the loop cuts become plain artwork. Artwork drawn freehand or merged loses what sticks out of the
    sheet's borders when the loop touches no more than its box. */
LoopCut cutLoopFromItems (const KelvaneDesign&, const Path& loop);

struct CapturedShape
{
    Path outline, engrave;
};

/** What the items, back to front, make of the material inside the loop. Cuts that have nothing to cut count as shapes
    themselves. The outline is empty when there is nothing. */
CapturedShape captureInsideLoop (const std::vector<const KelvaneDesignItem*>&, const Path& loop, double widthMM,
                                 double heightMM);
