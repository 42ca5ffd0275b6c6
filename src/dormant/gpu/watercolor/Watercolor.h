#pragma once

#include "dormant/gpu/tiles/Tiles.h"
#include "framework/image/SxImageAlphaByte.h"

/** The regions of a painting, with rough outlines. Bare paper has brightness 255 and ID 0. */
struct WatercolorRegions
{
    SxRef<SxImageAlphaByte> brightness, colourIds;
    SxRef<SxImageAlphaByte> secondBrightness; // by other outlines, so that washes seem to overlap
};

/** Finds the regions for SxImageRgbaBytes::watercolorWetRenderOnGpu; all three masks are null without GL.

    @param indexImage  its alpha bytes hold 1 for the palette's first colour and so on, 0 for none
    @param band        from 0 to 1: how many of the middle tones may leave bare paper at their rims
    @param soft        frays the outlines less widely */
WatercolorRegions watercolorRegionsOnGpu (const SxImageRgbaBytes& indexImage, const std::vector<SxRgbaPixel>& palette,
                                          float blurSigma, float band, float seed, bool soft, float scaleFactor);

/** 0 for white, 1 for black. */
float perceivedDarkness (SxRgbaPixel);

/** Tiles with a margin of 150 pixels, or of the reach where that is more. */
std::vector<SxGpuTile> watercolorTiles (int width, int height, int reach);
