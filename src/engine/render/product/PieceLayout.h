#pragma once

#include "framework/core/toolkit.h"

namespace KelvaneAssemblyRender
{
/** Rectangles side by side, in the order in which they were given. */
struct PieceLayout
{
    std::vector<Point<double>> positions; // of the top left corners
    double width = 0, height = 0;
};

/** Centred rows of at most that width; pieces of very different heights do not share a row. */
PieceLayout packPieceRows (const std::vector<Rectangle<double>>&, double gapMM, double rowWidthMM);

/** The rows that come nearest to the aspect, width over height, and leave least room unused. */
PieceLayout layoutScenePieces (const std::vector<Rectangle<double>>&, double gapMM, double targetAspect);
}
