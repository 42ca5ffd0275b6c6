#pragma once

#include "framework/core/Polyline.h"

/** Points along a line, that far apart, or a pixel where that is no distance. Stored lines may be of any length, so
    beyond a million points the gaps grow; a line without a finite length stays as it is.
*/
inline std::vector<SxPoint> dabPlacesAlong (std::vector<SxPoint> line, float spacing)
{
    constexpr float mostDabs = 1 << 20;
    float length = 0;

    for (size_t i = 1; i < line.size(); ++i)
        length += pointDistance (line[i - 1], line[i]);

    return std::isfinite (length) ? resamplePolyline (line, jmax (spacing > 0 ? spacing : 1, length / mostDabs)) : line;
}
