#pragma once

#include "framework/core/toolkit.h"

struct KelvaneDocument;

/** Draws a grid over the page and rulers along the top and left edges of the view, in the document's unit. The page
   lies in view pixels. Nothing when the document hides them. */
void drawCanvasGridAndRulers (Graphics&, Rectangle<float> page, Rectangle<int> view, const KelvaneDocument&);

/** One side of a ruler. */
struct RulerAxis
{
    float pageStart, pageExtent; // view pixels
    int viewExtent;
    double unitExtent; // of the page, in millimetres or inches
};

constexpr int rulerWidth = 22;

struct RulerSteps
{
    double major, minor;
    int decimals;
};

/** Steps of 1, 2 or 5 times a power of ten; the major ones are at least 70 pixels apart. */
RulerSteps chooseRulerSteps (double pixelsPerUnit);

/** Calls for every tick on the page and in the view, but not under the other ruler. */
void forEachRulerTick (const RulerAxis&, const RulerSteps&,
                       const std::function<void (float position, double value, bool isMajor)>&);
