#pragma once

#include "engine/design/KelvaneDocument.h"
#include "framework/core/Numbers.h"

/** A length as the user reads it: "12.5 mm", or "0.49 in" in a project in inches. */
inline String formatDocumentLength (const KelvaneDocument& document, double lengthMM)
{
    return document.showsInches() ? fixedNumber (lengthMM * KelvaneDocument::inchesPerMM, 2) + " in"
                                  : fixedNumber (lengthMM, 1) + " mm";
}

/** That of a board, in inches to the thousandth: parts that are cut later have to fit. */
inline String formatThickness (const KelvaneDocument& document, double thicknessMM)
{
    return document.showsInches() ? fixedNumber (thicknessMM * KelvaneDocument::inchesPerMM, 3) + " in"
                                  : formatDocumentLength (document, thicknessMM);
}
