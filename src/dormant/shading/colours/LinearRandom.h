#pragma once

#include "framework/core/toolkit.h"

/** A plain generator whose numbers are the same on every platform, for dithering and for colouring labels. */
class LinearRandom
{
public:
    static constexpr int largest = 32767;

    static LinearRandom& forThisThread()
    {
        thread_local LinearRandom generator;
        return generator;
    }

    void setSeed (int seed) { state = (uint32) seed; }

    /** From 0 to the largest. */
    int next()
    {
        state = state * 214013 + 2531011;
        return (int) (state >> 16) & largest;
    }

private:
    uint32 state = 1;
};
