#pragma once

#include "framework/core/toolkit.h"

/** The name under which a support pattern is known to the user. */
String getSupportPatternLabel (int pattern);

/** An entry of the boxes in which the way of supporting is chosen: the pattern plus 2, or 2 for manual supports. An id
   of 0 is a separator. */
struct SupportModeChoice
{
    int id;
    String label;
};

const std::vector<SupportModeChoice>& supportModeChoices();
