#pragma once

#include "engine/design/KelvaneDesign.h"

// Items united with, or cut by, others become plain artwork. Paths are in sheet millimetres. A combination that fails
// throws std::runtime_error with a sentence for the user.

/** The sheet with its borders. Artwork is cut off here, and not where it disappears under the frame: else a slit would
    part them when the user makes the frame narrower, and on a page of other proportions, where it keeps one width. */
Path wholeArea (const KelvaneDesign&);

/** Without slivers and needless points; empty when hardly anything is left. */
Path cleanMergedPath (const Path&);

/** The lower item after the upper one was merged into it; its outline is empty when nothing is left. */
KelvaneDesignItem mergeIntoLower (const KelvaneDesignItem& lower, const KelvaneDesignItem& upper, double widthMM,
                                  double heightMM);

/** Whether the sheet stays as it is when an item is merged into the one below it. */
bool canMergeIntoLower (const KelvaneDesign&, size_t upperIndex);

/** One item, or two when a whole sheet has engraving, that stand for all the items; none when nothing is left. */
std::vector<KelvaneDesignItem> mergeAll (const std::vector<const KelvaneDesignItem*>& items, const KelvaneDesign&);
