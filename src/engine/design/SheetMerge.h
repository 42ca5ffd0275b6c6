#pragma once

#include "engine/design/KelvaneDesign.h"

/** A Design sheet that is to be merged with the one below it. */
struct MergeSheetSnapshot
{
    KelvaneDesign design;
    AffineTransform designToPage; // from the design's millimetres to those of the page
    String name;
    KelvaneBridgeList solvedBridges; // of a valid last build with automatic supports, else empty
};

enum class MergeMode
{
    material = 1, // the source's material becomes part of the target
    engraving     // its artwork is engraved on the target
};

/** Puts one sheet into another. The target's design gets the source's own items when that makes the same sheet,
   otherwise one new item, and the source's bridges.
    @returns false when there is nothing to merge; the target is then as it was
    @throws  std::runtime_error with a sentence for the user, or Cancelled */
bool mergeSheets (MergeSheetSnapshot& target, const MergeSheetSnapshot& source, MergeMode, const CancelCallback& = {});
