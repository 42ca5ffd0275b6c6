#pragma once

#include "dormant/shading/superpixels/SeedsMeanSegmenter.h"

// Pictures in flat superpixels. The bodies lie in dormant/gpu, which converts the colours.

/** The means of about so many superpixels, at the output size. With more than one colour each snaps to a palette of
    that many and white, brightest first, which is handed back; alpha then holds the entry's position, from 1. */
void simplifyColours (const SxImageRgbaBytes& source, SxRef<SxImageRgbaBytes>& result, const SxPoint& outputSize,
                      std::vector<SxRgbaPixel>& palette, int superpixelCount, int colourCount);

// The numbers are those of SeedsMeanSegmenter.
void renderSuperpixelMeans (SxImageRgbaBytes& picture, int superpixelCount, int passes, int binsPerChannel,
                            int smoothingRadius, float moveMargin, float spatialShare);
void renderSuperpixelRandomColours (SxImageRgbaBytes& picture, int superpixelCount, int passes, int binsPerChannel,
                                    int smoothingRadius, float moveMargin, float spatialShare);
