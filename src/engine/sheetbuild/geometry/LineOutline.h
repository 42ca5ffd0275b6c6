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
    /** Enough for a drawing of that size, however large it is cut: 0.01 mm on 400 mm. */
    static LineAccuracy forSize (double size) { return { size / 40000 }; }

    double tolerance; // in the path's units; what is shorter counts as a point

    /** What is made uses them up. Without them curves are coarse and dashed lines solid: a few characters can ask for
        billions of points. */
    int pointsLeft = 1000000;
};

/** The same path with all sub-paths closed and straight lines in the place of the curves. */
Path straightenedArea (const Path&, LineAccuracy&);

/** The area that a line covers; to be filled with the non-zero rule. */
struct LineOutline
{
    LineOutline (const Path&, const LineStyle&, LineAccuracy&);

    Path path;

    /** Whether each sub-path is a part of the line without holes. So come dashes, and lines that cross themselves so
        often that only their parts can be united. */
    bool isInParts = false;
};

/** Of a path without curves. */
std::vector<Path> splitIntoSubPaths (const Path&);
