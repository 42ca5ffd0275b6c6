#pragma once

/** Reshapes the ramp that a mask filter lays along an outline. It is called row by row on the filter's own thread. */
class SxBevelCallback
{
public:
    virtual ~SxBevelCallback() = default;

    /** What becomes of a value from 0 to 1 at the pixel (x, y); the coordinates are to be divided by the scale. */
    virtual float profile (float value, float x, float y, float scale) { return value; }
};
