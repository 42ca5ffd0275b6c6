#pragma once

#include "framework/core/toolkit.h"

class PairMerger;

/** One bridge of a sheet, drawn by hand or solved: a bar that ties a loose piece to what holds it.
    The ends are fractions of the sheet's width and height. */
struct KelvaneBridge
{
    float x1 = 0, y1 = 0;
    float x2 = 0, y2 = 0;
    bool automatic = false; // planned by the program, not drawn
    float width = 1.0f;     // factor of the sheet's bridge width, 0.1 to 1
    bool isTie = false;     // added to fixed ones that did not hold the sheet on one page, or at one width

    bool operator== (const KelvaneBridge&) const;
    bool operator!= (const KelvaneBridge& other) const { return ! operator== (other); }
};

using KelvaneBridgeList = std::vector<KelvaneBridge>;

// Lists are stored as key + "Count" and, for each bridge, key + index + the name of a field. Where all are automatic,
// that is not stored.

void writeBridges (PairMerger&, const String& key, const KelvaneBridgeList&, bool allAutomatic);
KelvaneBridgeList readBridges (const PairMerger&, const String& key, bool allAutomatic);
