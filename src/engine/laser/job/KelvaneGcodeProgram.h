#pragma once

#include "framework/core/toolkit.h"

/** A job as a device gets it. A new one stands for nothing built. */
struct KelvaneGcodeProgram
{
    double x = 0, y = 0, width = 0, height = 0; // the box around the sheet's outline, in millimetres on the bed
    String text;                                // ASCII; every line ends with a line feed
    bool isSheet = false;                       // false: a frame, traced with the laser off
    double estimatedSeconds = 0;                // 0: unknown

    bool isRunnable() const { return text.isNotEmpty() && width > 0 && height > 0; }
};
