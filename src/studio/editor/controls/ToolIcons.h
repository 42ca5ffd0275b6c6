#pragma once

#include "framework/core/toolkit.h"

/** The picture of an editor tool (a number of KelvaneDesignEditor::Tool), 64 x 64 to be shown at half the size. The
    active one has the accent colour and a ground. */
Image makeToolIcon (int tool, bool active);

/** The same from a picture of the interface, in the middle at its own size times the scale. */
Image makeOptionIcon (const String& picture, float scale, bool active);
