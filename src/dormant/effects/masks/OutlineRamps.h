#pragma once

#include "framework/core/toolkit.h"

/** Writes 255 where the middle row is 128 or more and one of the eight neighbours within the rows is not, else 0.
    @param rows  above, middle and below */
void markMaskBoundaryRow (uint8* out, const std::array<const uint8*, 3>& rows, int count);
