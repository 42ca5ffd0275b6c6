#pragma once

#include "framework/core/Parallel.h"
#include "studio/editor/usershapes/UserShapeEntry.h"

/** Finds the one shape that a picture shows, dark on light or light on dark, and traces it. Large, flat grey areas of
    plain artwork become engraving. Throws std::runtime_error with a sentence for the user when there is no such shape.
 */
void traceShapeOfPicture (const Image&, UserShapeEntry&, const CancelCallback&);
