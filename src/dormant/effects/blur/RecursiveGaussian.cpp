#include "dormant/effects/blur/RecursiveGaussian.h"

#include "dormant/effects/support/LineFilters.h"

#include <numeric>

namespace
{
using Taps = DericheCoefficients::Taps;

double sumOf (const Taps& taps) { return std::accumulate (taps.begin(), taps.end(), 0.0); }

/** One pass from in[0] and out[0] on, in steps of 1 or -1. Before its start the first value stands for ever. */
void recurse (const uint8* in, double* out, int length, int step, const Taps& n, const Taps& d, const Taps& border)
{
    double x1 = in[0], x2 = x1, x3 = x1, x4 = x1;
    double y1 = x1 * sumOf (border) / sumOf (d), y2 = y1, y3 = y1, y4 = y1;

    for (int i = 0; i < length; ++i)
    {
        const double x = in[i * step];
        const double y =
            n[0] * x + n[1] * x1 + n[2] * x2 + n[3] * x3 + n[4] * x4 - d[4] * y4 - d[3] * y3 - d[2] * y2 - d[1] * y1;
        out[i * step] = y;
        x4 = std::exchange (x3, std::exchange (x2, std::exchange (x1, x)));
        y4 = std::exchange (y3, std::exchange (y2, std::exchange (y1, y)));
    }
}
}

DericheCoefficients computeDericheCoefficients (double sigma)
{
    const double scale = std::sqrt (MathConstants<double>::twoPi) * sigma;
    const double a0 = 1.6803 / scale, a1 = 3.735 / scale, c0 = -0.6803 / scale, c1 = -0.2598 / scale;
    const double e0 = std::exp (-1.783 / sigma), e1 = std::exp (-1.723 / sigma);
    const double sin0 = std::sin (0.6318 / sigma), cos0 = std::cos (0.6318 / sigma);
    const double sin1 = std::sin (1.997 / sigma), cos1 = std::cos (1.997 / sigma);

    const Taps n { a0 + c0, e0 * (a1 * sin0 - (2 * c0 + a0) * cos0) + e1 * (c1 * sin1 - (2 * a0 + c0) * cos1),
                   2 * e0 * e1 * ((a0 + c0) * cos1 * cos0 - a1 * cos1 * sin0 - c1 * cos0 * sin1) + c0 * e0 * e0
                       + a0 * e1 * e1,
                   e0 * e1 * e1 * (a1 * sin0 - a0 * cos0) + e0 * e0 * e1 * (c1 * sin1 - c0 * cos1), 0 };

    const Taps d { 0, -2 * e1 * cos1 - 2 * e0 * cos0, 4 * cos1 * cos0 * e0 * e1 + e1 * e1 + e0 * e0,
                   -2 * cos0 * e0 * e1 * e1 - 2 * cos1 * e0 * e0 * e1, squared (e0 * e1) };

    DericheCoefficients result { n, {}, d, d, {}, {} };

    for (size_t i = 1; i < n.size(); ++i)
        result.anticausalNumerator[i] = n[i] - d[i] * n[0];

    for (size_t i = 0; i < d.size(); ++i)
    {
        result.causalBorder[i] = d[i] * sumOf (n) / (sumOf (d) + 1);
        result.anticausalBorder[i] = d[i] * sumOf (result.anticausalNumerator) / (sumOf (d) + 1);
    }

    return result;
}

void writeSummedRow (const double* causal, const double* anticausal, uint8* dest, int step, int count)
{
    for (int i = 0; i < count; ++i)
        dest[(ptrdiff_t) i * step] = toByte (causal[i] + anticausal[i]);
}

void recursiveGaussianBlur (SxImageAlphaByte& mask, double sigma)
{
    const auto blurLine = [c = computeDericheCoefficients (sigma)] (const uint8* in, uint8* out, int length)
    {
        std::vector<double> causal ((size_t) length), anticausal ((size_t) length);
        recurse (in, causal.data(), length, 1, c.causalNumerator, c.causalDenominator, c.causalBorder);
        recurse (in + length - 1, &anticausal.back(), length, -1, c.anticausalNumerator, c.anticausalDenominator,
                 c.anticausalBorder);
        writeSummedRow (causal.data(), anticausal.data(), out, 1, length);
    };

    filterColumns (mask, blurLine);
    filterRows (mask, blurLine);
}
