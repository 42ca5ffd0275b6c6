#pragma once

#include "engine/sheetbuild/geometry/FlatLine.h"

/** How a line is drawn along a path, in the path's own units. */
struct LineStyle
{
    double width = 1;
    PathStrokeType::JointStyle joints = PathStrokeType::mitered;
    PathStrokeType::EndCapStyle ends = PathStrokeType::butt;
    double longestMitre = 4;    // in line widths
    std::vector<double> dashes; // lengths that are drawn and left out in turn; empty for a solid line
    double dashOffset = 0;      // how far into them the line begins
};

/** The area that a line covers; to be filled with the non-zero rule. */
struct LineOutline
{
    LineOutline (const Path&, const LineStyle&, LineAccuracy&);

    Path path;

    /** Whether the line crosses itself so often that only its parts can be united: each sub-path is one, without
        holes. Else there is nothing but the outline of the area. */
    bool isInParts = false;
};
