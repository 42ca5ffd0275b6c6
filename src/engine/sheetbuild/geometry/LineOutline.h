#pragma once

#include "framework/core/toolkit.h"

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

/** How closely straight lines follow the curves. */
struct LineAccuracy
{
    double tolerance;            // in the path's units; what is shorter counts as a point
    size_t mostPoints = 2000000; // from there on curves are coarse and dashed lines solid: a few characters can ask for
                                 // billions
};

/** The area that a line covers; to be filled with the non-zero rule. */
struct LineOutline
{
    LineOutline (const Path&, const LineStyle&, const LineAccuracy&);

    Path path;

    /** Whether each sub-path is a part of the line without holes. So come dashes, and lines that cross themselves so
        often that only their parts can be united. */
    bool isInParts = false;

    size_t numPoints = 0;
};
