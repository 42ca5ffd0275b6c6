#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
/** Sky, hills and specks of light, far out of focus behind a pane of glass. Each seed gives another view. */
class WindowView
{
public:
    explicit WindowView (uint32 seed = 0);

    /** The picture is about 1 high, and y runs down from its top. */
    Rgb colourAt (double x, double y) const;

private:
    double blobsAt (double x, double y) const;

    uint32 seed;
    double viewShift, hillPhase, horizon;
    double blobCell, blobDensity; // the side of the squares that may hold a speck, and the share that do
    Rgb landColour;
};
}
