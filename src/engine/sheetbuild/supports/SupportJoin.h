#pragma once

#include "framework/core/toolkit.h"

/** A bar that a support planner asks for, in sheet millimetres. */
struct SupportJoin
{
    float x1 = 0, y1 = 0; // the end on the joined piece
    float x2 = 0, y2 = 0; // the end on the piece it is tied to
    size_t piece = 0;     // indices into the list that the planner was given
    size_t holder = 0;
    float width = 1.0f; // factor of the sheet's bridge width

    Point<float> start() const { return { x1, y1 }; }
    Point<float> end() const { return { x2, y2 }; }
};

using SupportJoins = std::vector<SupportJoin>;
