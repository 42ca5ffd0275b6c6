#pragma once

#include "framework/core/toolkit.h"

/** A sheet that is nothing but its border: a frame of that width along the shape's edge, or with a border of 0 the
   whole shape. An empty shape stands for the whole rectangle. Empty when it cannot be built. */
Path buildFrameOutline (double widthMM, double heightMM, double borderMM, const Path& shape);
