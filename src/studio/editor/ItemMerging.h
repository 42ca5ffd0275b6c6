#pragma once

#include "engine/design/KelvaneDesign.h"

// Items united with, or cut by, others become plain artwork. Paths are in sheet millimetres. A combination that fails
// throws std::runtime_error with a sentence for the user.

/** The sheet inside its borders; the whole sheet when nothing else is built on. */
Path protectedArea (const KelvaneDesign&);

/** Without slivers and needless points; empty when hardly anything is left. */
Path cleanMergedPath (const Path&);

/** Makes the item artwork with these paths, where they lie on the sheet. It keeps its name and what it does. */
void setItemFromMergedPaths (KelvaneDesignItem&, const Path& outline, const Path& engrave, double widthMM,
                             double heightMM);

/** The lower item after the upper one was merged into it; its outline is empty when nothing is left. */
KelvaneDesignItem mergeIntoLower (const KelvaneDesignItem& lower, const KelvaneDesignItem& upper, double widthMM,
                                  double heightMM);

/** One item, or two when a whole sheet has engraving, that stand for all the items; none when nothing is left. */
std::vector<KelvaneDesignItem> mergeAll (const std::vector<const KelvaneDesignItem*>& items, const KelvaneDesign&);
