#pragma once

#include "framework/core/toolkit.h"

/** When material is taken out of a sheet, what remains may fall apart. This finds the ribs that have to stay: strokes
   of a given width that join every remaining piece to the largest one it can reach, along the middle of the material
   that is to go. Empty when the remaining material holds together.

    @param remaining  lies inside the outline of the sheet
    @param progress   called now and then */
Path findConnectors (const Path& remaining, const Path& outline, double width, const std::function<void()>& progress);
