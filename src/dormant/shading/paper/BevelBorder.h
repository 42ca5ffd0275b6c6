#pragma once

#include "dormant/shading/relief/SxShading.h"

/** The numbers are stored. */
struct SxBevelStyle
{
    enum : int
    {
        tornLayers = 0, // a wide torn border, with heights
        straight = 1,
        tornEdges = 2,  // the border shows only where the picture tears deeper
        plainCutout = 3 // replaces the destination, without a border
    };
};

/** Cuts the source out along the mask and lays it on the destination inside a border. All rasters have one size.
    @param mask          becomes what picture and border cover; another style than those above covers nothing
    @param heightPlane   null, or gets the bevel of torn layers, which rises to the depth
    @param borderMask    null, or gets the visible border
    @param width         from 0 to 1, like the roughness
    @param scale         of all sizes
    @param shading       null, or lights the torn layers on newsprint: only the border when there is a mask for it */
void renderBevelBorder (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, SxImageAlphaByte& mask,
                        SxFloatPlane* heightPlane, SxImageAlphaByte* borderMask, float width, float roughness,
                        SxRgbaPixel borderColour, int seed, int style, float depth, float scale,
                        bool textureAtFullStrength, SxShading* shading, float textureDepth);
