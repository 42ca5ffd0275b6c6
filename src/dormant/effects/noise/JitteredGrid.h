#pragma once

#include "framework/core/SxPoint.h"

/** Row by row, one point near each node of a grid that reaches beyond that size; none for a spacing below 1. */
std::vector<SxPoint> jitteredGridPoints (int width, int height, int spacing, int seed);
