#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/core/toolkit.h"

class ColorHistoryAddon;
class ColorHistoryOwner;

using ControlMakers = std::vector<std::pair<String, std::function<Component*()>>>;

/** How each control is made. The lists show the group "Woods" of the content pack.
    @param colours  seven, for the controls to be bound to */
ControlMakers everyControl (SxRgbaPixel* colours, ColorHistoryAddon*, ColorHistoryOwner*);
