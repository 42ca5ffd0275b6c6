#pragma once

#include "framework/image/SxImageAlphaByte.h"

/** Deriche's fourth-order recursion that stands in for a Gaussian: one pass forwards and one backwards, summed. The
    index is the delay in samples. */
struct DericheCoefficients
{
    using Taps = std::array<double, 5>;

    Taps causalNumerator, anticausalNumerator;
    Taps causalDenominator, anticausalDenominator; // without the leading 1
    Taps causalBorder, anticausalBorder;           // what the denominator gives for a line of ones
};

DericheCoefficients computeDericheCoefficients (double sigma);

/** Writes the sums of the two passes as bytes that lie a step apart. */
void writeSummedRow (const double* causal, const double* anticausal, uint8* dest, int step, int count);

/** Columns, then rows, in a time that does not depend on sigma. The border goes on outside. */
void recursiveGaussianBlur (SxImageAlphaByte& mask, double sigma);
