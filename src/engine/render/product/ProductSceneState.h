#pragma once

#include "engine/render/AssemblyScene.h"
#include "engine/render/basics/Camera.h"
#include "engine/render/basics/RenderBuffer.h"
#include "engine/render/basics/TableTexture.h"
#include "engine/render/geometry/SolidGroup.h"
#include "engine/render/product/WindowView.h"

namespace KelvaneAssemblyRender
{
/** Flat pieces on a surface, seen from above at an angle.

    Millimetres; x to the right, y towards the camera, z up from the ground. A render first sets the pieces' edge
    colours and the bounce colour; after that everything is only read, by all workers at once.
*/
struct ProductSceneState
{
    SceneHit nearestHit (const Ray&) const;
    bool anyPieceBlocks (const Ray& ray) const { return solids.blocks (ray, farAway); }

    Rgb surfaceColour (const SceneHit&) const;
    Rgb tableColour (double x, double y) const;
    Rgb windowViewColour (double x, double y) const;

    void renderRow (const PixelRun&) const;
    Rgb shadeRay (const Ray&, const PixelSampler&) const;

    std::vector<PieceSolid> pieces;
    SolidGroup solids;
    int slabIndex = -1;
    SceneMode sceneMode = cutPiecesScene;
    bool useEdgeColour = false; // else the edges are burnt
    Rgb edgeColour;

    SurfaceKind surfaceKind = tableSurface;
    TableTexture tableTexels;
    WindowView windowView;
    bool wallOn = true;
    double wallY = -1e9; // the ground ends there
    Rgb wallColour;

    bool slattedKeyLight = true; // the sun through a blind; without it there is no key light
    DistantLight key, fill;
    Point<double> keyDirXY { 1, 0 };
    Rgb ambient;
    Rgb bounceColour; // the light that comes from a piece

    double centreX = 0, centreY = 0, extent = 1; // of what the picture is to show
    Camera camera;
    int samplesPerAxis = 6;
};

Image renderProductScene (ProductSceneState&, const Workers&);
}
