#pragma once

#include "framework/core/toolkit.h"

// What the renderer of photo-like pictures is given: flat pieces with their heights, and the scenes they stand in.
// Lengths are millimetres, x to the right and y down as on the page, z up out of the page from the back of the box.

enum PieceKind
{
    flatPiece, // a sheet, a spacer or a back: its material on the faces, burnt edges
    boxWall,   // a sheet that stands on its edge: its material on the long sides only
    frameBar   // a wall that no laser has cut: its material all round
};

/** A piece of an assembled stack. */
struct KelvaneAssemblyPiece
{
    PieceKind kind = flatPiece;
    Path outline;
    Path engraving; // drawn darker
    FillType fill { Colour (0xffad824e) };
    double zBottom = 0, zTop = 0;
};

/** A slice of the space inside a box. */
struct KelvaneBoxLayerRange
{
    double zBottom = 0, zTop = 0, inset = 0;
};

/** A scrap that cutting left over. */
struct KelvaneLeftoverPiece
{
    Path outline;
    Colour colour { 0xfff4f1ea };
    FillType fill { Colour (0xffad824e) };
    double thicknessMM = 0; // 0 for paper
};

enum BoxLightStyle
{
    smoothLights, // a diffused strip
    puckLights
};

enum BoxLightPlace
{
    lightsAbove,
    lightsBelow,
    lightsAllRound
};

enum BoxStudio
{
    darkStudio,
    brightStudio
};

enum BoxView
{
    frontView,
    angledView
};

/** What lies about the pictured piece. */
enum BoxBackdrop
{
    studioBackdrop,
    workbenchBackdrop,
    leftoversBackdrop
};

/** How a lit box or a papercut in its frame is pictured. */
struct KelvaneBoxScene
{
    int studio = darkStudio;
    int view = angledView;
    int inFrontScene = studioBackdrop;
    int leftoverSeed = 0;
    std::vector<KelvaneLeftoverPiece> leftovers;
    int lightStyle = smoothLights;
    int lightFrom = lightsAbove;
    std::vector<KelvaneBoxLayerRange> litLayers;
    double layerLightStrength = 1.0;
    double lightBrightness = 1.0;
    std::vector<KelvaneBoxLayerRange> spacerLayers;
    double lightSpread = 0.5;
    double tableGlow = 1.0;
    double frontShadowSoftness = 0.3;
    double tableShadowStrength = 0.5;
    double innerShadowSoftness = 0.7;
    double shadowStrength = 1.0;
    double seenShadowDistance = 0.3;
    double tableReflection = 0.6;
    Image tableTexture;
};

/** A piece that lies on a table. */
struct KelvaneScenePiece
{
    Path outline;
    Path engraving;
    FillType fill;
};

/** What pieces lie on. */
enum SurfaceKind
{
    tableSurface,
    slabSurface, // like the lid of a laptop, on the table
    paleSurface,
    glassSurface // a window
};

/** What the pieces are, which decides their finish. */
enum SceneMode
{
    cutPiecesScene,    // the grain stands out
    printedPieceScene, // glossy
    transferBlankScene // woven
};

/** Pieces on a table. */
struct KelvaneProductScene
{
    std::vector<KelvaneScenePiece> pieces;
    double thicknessMM = 3.0;
    Image surfaceTexture;
    SurfaceKind surfaceKind = tableSurface;
    SceneMode sceneMode = cutPiecesScene;
    Colour surfaceColour;
    double margin = 0; // 0 leaves it to the renderer
    int seed = 0;
};

/** Clear panels that stand in a lit base, one for each sheet. */
struct KelvaneEdgeLitSign
{
    Path artwork;                    // the outline of every panel
    std::vector<Path> sheetOutlines; // what is engraved on each panel, the rearmost first
    Colour ledColour { 0xffffc98a };
    double baseWidthMM = 0, baseHeightMM = 0; // 0 for a plain dark base
    Image baseTexture;
};
