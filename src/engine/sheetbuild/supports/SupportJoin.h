#pragma once

#include <cstddef>
#include <vector>

/** A bar that a support planner asks for, in sheet millimetres. */
struct SupportJoin
{
    float x1 = 0, y1 = 0; // the end on the joined piece
    float x2 = 0, y2 = 0; // the end on the piece it is tied to
    size_t piece = 0;     // indices into the list that the planner was given
    size_t holder = 0;
    float width = 1.0f; // factor of the sheet's bridge width
};

using SupportJoins = std::vector<SupportJoin>;
