#pragma once

#include "dormant/effects/equalise/HeParams.h"
#include "dormant/effects/support/Plane.h"
#include "framework/image/SxImageRgbaBytes.h"

/** What stands for 1 in the accumulator, which runs from minus that for black to plus that for white. */
constexpr int heUnit = 64 * 255;

/** Both have one size and may be the same picture. */
struct HeImages
{
    const SxImageRgbaBytes* input = nullptr;
    SxImageRgbaBytes* output = nullptr;
    int currentTerm = 0; // 0 before the start and after the end
};

/** The fixed-point scales of one pass: each term has one over its cosine field and one over its sine field. */
struct HeTermState
{
    int term = 0;
    bool cosinePass = false;
    int halfWidth = 0, halfHeight = 0; // as far as the picture has room
    double omega = 0;                  // radians for each grey level
    int areaShift = 0;
    float areaScale = 0, coefficientScale = 0, addbackScale = 0;
    int accumulateShift = 0;
};

/** Planes of the picture's size. Levels have 16 bits, of which the low byte counts only with twoBytePrecision. */
struct HeBuffers
{
    Plane<uint16> greyImage;
    Plane<uint16> reference;                   // fills the windows with separateReference
    Plane<uint8> biasHorizontal, biasVertical; // 255 draws from the right and from below; when empty, from all sides
    Plane<int32> field;
    Plane<int16> accumulator;
};

struct HeContext
{
    HeImages images;
    HeParams params;
    HeBuffers buffers;
};

/** With the default settings and the input's grey levels. */
HeContext heCreateContext (SxImageRgbaBytes& output, const SxImageRgbaBytes& input);

/** Prepares the series and takes all steps. Where there is no room for a window, the output gets the input's colours.
 */
void heRun (HeContext& context);

/** Adds one term and returns true, or writes the output and returns false. */
bool heStep (HeContext& context);

/** Writes the output's colours from the accumulator; its alpha stays. Grey goes into all three, and two-byte grey as
   high, high and low byte. Colour modes: 0 to 3 keep the chromaticity, and where it does not fit 0 and 1 give up
   saturation while 2 and 3 give up lightness; 4 gives grey; 5 to 8 scale the saturation, 7 and 8 fading highlights to
   grey; 1, 3, 6 and 8 fade dark colours to grey; higher ones keep the input's colour. */
void heWriteOutput (const HeImages& images, const HeParams& params, const HeBuffers& buffers);
