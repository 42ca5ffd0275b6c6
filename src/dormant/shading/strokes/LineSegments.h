#pragma once

#include "framework/core/SxSegment.h"
#include "framework/image/SxImageAlphaByte.h"

/** Whether all pixels of the line, both ends included, lie in the mask and reach the threshold. */
bool isLineInsideMask (const SxPoint& from, const SxPoint& to, int threshold, const SxImageAlphaByte& mask);
