#pragma once

#include "framework/core/toolkit.h"

/** In which a project shows its lengths. */
struct LengthUnit
{
    explicit LengthUnit (bool isInch)
        : name (isInch ? "in" : "mm")
        , perMM (isInch ? 1 / 25.4 : 1.0)
    {
    }

    /** As in "297.00 x 210.00 mm". */
    String describeSize (double widthMM, double heightMM) const;

    const char* name;
    double perMM;
};
