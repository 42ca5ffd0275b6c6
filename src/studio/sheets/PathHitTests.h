#pragma once

#include "framework/core/toolkit.h"

/** Whether they share an area; touching edges do not count. */
bool rectanglesOverlap (const Rectangle<float>&, const Rectangle<float>&);

/** Whether the filled path and the rectangle meet, also when one lies inside the other. */
bool pathTouchesRect (const Path&, const Rectangle<float>&);
