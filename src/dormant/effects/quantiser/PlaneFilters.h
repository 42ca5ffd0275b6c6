#pragma once

// Filters with which the importance of pixels is worked out. Planes are width * height floats and do not overlap; their
// border goes on outside.

// Of each value and its four neighbours.
void maxFilterCross (const float* source, float* dest, int width, int height);
void minFilterCross (const float* source, float* dest, int width, int height);

/** The mean over 2 * radius values in each direction, from radius - 1 before to radius after. It does nothing for a
    radius below 1 or a plane with a side below 2 * radius + 1. */
void boxBlurFloatPlane (const float* source, float* temporary, float* dest, int width, int height, int radius);
