#pragma once

#include "framework/core/toolkit.h"

/** Adds a line of text in the caption style (12 high, light) that lets clicks through. The parent owns it. */
Label* addCaption (Component& parent, const String& name, const String& text, const String& bounds,
                   Justification = Justification::centred);

/** The caption of a button, over its whole area; none for an empty text. */
Label* addButtonCaption (Component& button, const String& text);
