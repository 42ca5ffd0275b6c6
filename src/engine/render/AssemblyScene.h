#pragma once

#include "framework/core/toolkit.h"

// What the renderer of photo-like pictures is given: flat pieces with their heights, and the scenes they stand in.
// Lengths are millimetres, x to the right and y down as on the page, z up out of the page from the back of the box.

/** A flat piece of an assembled stack. */
struct KelvaneAssemblyPiece
{
    int kind = 0; // 1 for a wall of a box or a bar of a frame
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

/** How a lit box or a papercut in its frame is pictured. */
struct KelvaneBoxScene
{
    int studio = 0;       // 0 dark, 1 bright
    int view = 1;         // 0 front, 1 angled
    int inFrontScene = 0; // 0 studio, 1 workbench, 2 leftovers
    int leftoverSeed = 0;
    std::vector<KelvaneLeftoverPiece> leftovers;
    int lightStyle = 0; // 0 smooth, 1 pucks
    int lightFrom = 0;  // 0 above, 1 below, 2 all round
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

/** Pieces on a table. */
struct KelvaneProductScene
{
    std::vector<KelvaneScenePiece> pieces;
    double thicknessMM = 3.0;
    Image surfaceTexture;
    int surfaceKind = 0;
    int sceneMode = 0; // 0 pieces laid out, 1 a printed piece, 2 something that a print is transferred to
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
