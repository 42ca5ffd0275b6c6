#pragma once

#include "engine/render/basics/Camera.h"
#include "engine/render/geometry/SolidGroup.h"

namespace KelvaneAssemblyRender
{
/** Pieces on the ground z = 0 under a high sun and a sky, seen from straight above without perspective. */
struct PlainStack
{
    std::vector<PieceSolid> records;
    SolidGroup solids;
    DistantLight sun;
    double occlusionDistance = 100; // what is farther does not hide the sky
    Rgb occludedAmbient;            // what comes instead of the sky; set by the render
    Camera camera;
    int samplesPerAxis = 4;
};

Image renderPlainStack (PlainStack&, const Workers&);
}
