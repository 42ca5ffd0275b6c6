#pragma once

#include "framework/core/toolkit.h"

/** The picture to print for a piece, at 300 dots to the inch or what 8000 pixels give: the design inside the piece,
   white out to the cut line, nothing beyond it. A null image without a picture or a cut line. Any thread. */
Image renderPrintPicture (const Image& documentPicture, Rectangle<float> pageMM, const Path& piece, const Path& cutLine,
                          bool mirrored);
