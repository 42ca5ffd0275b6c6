#pragma once

#include "framework/core/SxPoint.h"

/** The second derivatives of the natural cubic spline through points whose x rises strictly; none for fewer than two.
 */
std::vector<float> computeCurveSplineDerivatives (const std::vector<SxPoint>& points);

/** An index beyond an end means that end. */
void insertCurvePoint (std::vector<SxPoint>& points, int index, const SxPoint& point);
