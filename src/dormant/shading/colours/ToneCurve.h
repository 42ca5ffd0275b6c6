#pragma once

#include "framework/core/SxPoint.h"

// A tone curve is the natural spline through points of rising x, level beyond them; input and output run from 0 to 1.
// A list that is handed in gains ends at 0 and 1 and loses points whose x does not rise. No points change no tone.

/** At the next 255th from the point before. */
float evaluateToneCurve (float x, std::vector<SxPoint>& points);
float evaluateFourPointToneCurve (float x, const SxPoint& p0, const SxPoint& p1, const SxPoint& p2, const SxPoint& p3);

/** For the 256 levels. It first moves the points into 0 to 1. */
std::vector<int> buildToneCurveTable (std::vector<SxPoint>& points);
