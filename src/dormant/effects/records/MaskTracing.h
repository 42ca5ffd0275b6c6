#pragma once

#include "dormant/effects/records/SxBezierCurve.h"
#include "framework/image/SxImageAlphaByte.h"

// Outlines of a mask as curves, in coordinates whose whole numbers are the pixels' corners. What is traced are the
// bytes from low to high, or with low = traceByThreshold those from 76 up; specks up to turdSize pixels are dropped. A
// hole comes after its outline. When tracing fails, a line goes to the error stream and nothing is added.

constexpr int traceByThreshold = -1;

/** Appends open curves that end where they began, with exact corners; a larger alphaMax finds fewer corners. */
void traceMaskToBezierCurves (std::vector<SxBezierCurve>& curves, const SxImageAlphaByte& mask, int turdSize, int low,
                              int high, float alphaMax);

/** Appends closed curves, with exact corners too. */
void traceMaskToClosedBezierCurves (std::vector<SxBezierCurve>& curves, const SxImageAlphaByte& mask, int turdSize,
                                    int low, int high);

/** Fills the outlines, smoothed by 0 to 1, into a mask of the same size: shapes with 255, holes with 0. A band leaves
   the source's outermost pixels out. */
void smoothMaskByTracing (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int turdSize, int low, int high,
                          float smoothing);
