#pragma once

#include "framework/core/toolkit.h"

constexpr int shapeThumbnailSize = 200;

/** A shape in white on black with its engraving in grey. The outline must have an extent. Any thread. */
Image makeShapeThumbnail (const Path& outline, const Path& engrave);
