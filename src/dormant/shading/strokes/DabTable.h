#pragma once

#include "dormant/effects/records/SxBrush.h"

/** A brush's dab for each whole degree. */
using DabTable = std::vector<SxRef<SxImageAlphaByte>>;

/** Squares as wide as the brush. A brush without a texture is round, so that all entries are one mask. */
DabTable makeDabTable (SxBrush&);

/** From 0 to 359, for any angle. */
int degreeIndexOf (float angleRadians);

/** The table's entry; without a whole table the brush's own dab. */
const SxImageAlphaByte& dabForAngle (SxBrush&, const DabTable*, float angleRadians);
