#pragma once

#include "engine/design/KelvaneDesign.h"
#include "studio/sheets/KelvaneEffect.h"

/** A sheet whose artwork has moved and that has to be built again. Builds see only the design. */
struct TransformedSheetJob
{
    WeakReference<KelvaneEffect> sheet;
    KelvaneDesign design;
    KelvaneSheetResult result; // until it is built, that of the sheet as it was
};

/** Builds the job with that index, on any thread. */
void buildTransformedSheetJob (std::vector<TransformedSheetJob>&, int index);
