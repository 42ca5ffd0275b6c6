#pragma once

#include "engine/design/KelvaneTraceResult.h"

/** The file of a user shape: black pieces are cut, all others become the grey that is engraved. Sizes are pixels, or
    millimetres for shapes that have a size of their own. */
String makeUserShapeSvg (const std::vector<KelvaneTracePiece>&, double width, double height, bool inMillimetres);
