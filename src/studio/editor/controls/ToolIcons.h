#pragma once

#include "studio/editor/KelvaneDesignEditor.h"

/** The picture of a tool, 64 x 64 to be shown at half the size. The active one has the accent colour and a ground. */
Image makeToolIcon (KelvaneDesignEditor::Tool, bool active);

/** The same from a picture of the interface, in the middle at its own size times the scale. */
Image makeOptionIcon (const String& picture, float scale, bool active);
