#pragma once

#include "dormant/effects/support/Plane.h"
#include "framework/image/SxImageAlphaByte.h"

// The edge detector of Smith and Brady: where few pixels around one are like it, there is an edge. All planes have the
// image's size.

/** How alike two levels are, from 0 to 100, by their difference. */
struct SusanBrightnessTable
{
    int operator[] (int difference) const { return values[(size_t) (difference + 256)]; }

    std::array<uint8, 513> values;
};

/** Form 6 falls off steeply at the threshold, any other gently. */
SusanBrightnessTable susanBrightnessTable (float threshold, int form);

/** What a byte of a plane of states says. Those below 8 are edge points; extensions count up from 4 to 6. */
enum SusanState : uint8
{
    susanByGradient = 1,
    susanBySymmetry = 2,
    susanMovedIntoLine = 3,
    susanFirstExtension = 4,
    susanLastExtension = 6,
    susanNoEdge = 100
};

// Both write all responses, and the states of the points they find: with 3 x 3 pixels, and with a disc of 37.
void susanEdgesSmall (const SxImageAlphaByte& image, Plane<int>& responses, Plane<uint8>& states,
                      const SusanBrightnessTable& table);
void susanEdges (const SxImageAlphaByte& image, Plane<int>& responses, Plane<uint8>& states,
                 const SusanBrightnessTable& table, int maximumResponse);

/** Removes lone and doubled points, straightens lines and extends their ends. */
void susanThin (const Plane<int>& responses, Plane<uint8>& states);

/** Draws the points black; in mode 0 on a white rim. */
void susanDrawEdges (SxImageAlphaByte& image, const Plane<uint8>& states, int mode);
