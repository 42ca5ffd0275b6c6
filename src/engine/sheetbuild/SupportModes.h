#pragma once

#include "engine/sheetbuild/SupportPattern.h"
#include "framework/core/toolkit.h"

#include <optional>

/** The name under which a support pattern is known to the user. */
String getSupportPatternLabel (int pattern);

/** The ways of supporting as the controls know them: one of these, or the mode of another pattern. */
constexpr int shortestBridgesMode = 1, drawnBridgesMode = 2, noBridgesMode = 100;

int getModeOfPattern (int pattern);

/** Nothing for a mode without automatic supports, and for a number that is no mode. */
std::optional<int> getPatternOfMode (int mode);

/** An entry of the boxes in which the way of supporting is chosen. Its id is the mode, or 0 for a separator. */
struct SupportModeChoice
{
    int id;
    String label;
};

const std::vector<SupportModeChoice>& supportModeChoices();
