#pragma once

#include "framework/core/toolkit.h"

/** Writes into the shapes of a drawing how they are painted, where the toolkit would not find it out: "currentColor",
    "transparent" and "inherit", what is hidden, and the fill rule of polygons. Shapes are black unless
    they say otherwise; the toolkit would leave out those that are not closed. */
void resolveSvgPaint (XmlElement& root);
