#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
/** The wall behind the workbench: boards, posts, a shelf and panels, as if out of focus.
    @param across  -1 to 1 over the picture's width
    @param up      0 at the table to 1 at the picture's top */
Rgb workshopWallPattern (double across, double up);

/** The colour of the table's wood after years of work: stains, grime, scratches and spots. */
Rgb applyWorkbenchWear (Rgb, double x, double z);
}
