#pragma once

#include "engine/design/KelvaneDocument.h"
#include "framework/core/Numbers.h"

/** A length as the user reads it: "12.5 mm", or "0.49 in" in a project in inches. */
inline String formatDocumentLength (const KelvaneDocument& document, double lengthMM)
{
    return document.showsInches() ? fixedNumber (lengthMM * KelvaneDocument::inchesPerMM, 2) + " in"
                                  : fixedNumber (lengthMM, 1) + " mm";
}
