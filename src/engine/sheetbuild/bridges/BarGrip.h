#pragma once

#include "engine/sheetbuild/geometry/EdgeTree.h"

/** Of a bar's width that meets material at its end. */
constexpr double goodGripShare = 0.35;

/** Lengthens a bar at one end when it would meet only the tip of a shape there, which is a connection on paper and gone
    in the cut: by at most two bar widths and a millimetre, until a good share of its width lies on material or as far
   as that gets better. Returns whether the end sits well now.
*/
bool extendToFirmMaterial (Point<float>& end, Point<float> otherEnd, const EdgeTree& material, double barWidthMM,
                           double goodShare = goodGripShare);
