#pragma once

#include "dormant/effects/support/Bytes.h"

/** Curves that lift or lower each colour's middle tones by an amount that follows from the seed; black and white stay.
 */
void buildRandomToneCurves (int seed, float redStrength, float greenStrength, float blueStrength, ByteTable& red,
                            ByteTable& green, ByteTable& blue);
