#pragma once

#include "framework/core/toolkit.h"

/** What a laser can be told to do. */
enum class LaserAction
{
    frame, // around the sheet, with the laser off
    sheet,
    autoFocus
};

/** A job as a device gets it. A new one stands for nothing built. */
struct KelvaneGcodeProgram
{
    double x = 0, y = 0, width = 0, height = 0; // the box around the sheet's outline, in millimetres on the bed
    String text;                                // ASCII; every line ends with a line feed
    LaserAction action = LaserAction::frame;
    double estimatedSeconds = 0; // 0: unknown

    bool isRunnable() const { return text.isNotEmpty() && width > 0 && height > 0; }
};
