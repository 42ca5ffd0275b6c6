#include "dormant/effects/mosaic/EdgeGradientPlanes.h"

#include "dormant/effects/support/LineFilters.h"

namespace
{
constexpr int kernelReach = 3, noGradient = 128;

double gaussian (int offset, float sigma)
{
    return offset == 0 ? 1 : std::exp ((double) (-(float) squared (offset) / (2 * sigma * sigma)));
}

/** Filters a line's four channels, divides by the taps' magnitudes and adds the bias. */
auto convolution (std::vector<int> taps, int bias)
{
    int total = 0;

    for (int tap : taps)
        total += std::abs (tap);

    return [taps, bias, total = jmax (1, total)] (const SxRgbaPixel* in, SxRgbaPixel* out, int length)
    {
        for (int i = 0; i < length; ++i)
        {
            int sums[4] = {};

            for (int k = -kernelReach; k <= kernelReach; ++k)
                for (int c = 0; c < 4; ++c)
                    sums[c] +=
                        taps[(size_t) (k + kernelReach)] * ((const uint8*) &in[jlimit (0, length - 1, i + k)])[c];

            const auto level = [&] (int c) { return toByte (sums[c] / total + bias); };
            out[i] = { level (0), level (1), level (2), level (3) };
        }
    };
}

template <class Bytes>
void writeStrongestChannels (const SxImageRgbaBytes& image, Bytes& dest)
{
    pixelsOf (dest, image)
        .forEach (
            [] (uint8& out, SxRgbaPixel p)
            {
                out = std::max ({ p.alpha, p.red, p.green, p.blue },
                                [] (int a, int b) { return std::abs (a - noGradient) < std::abs (b - noGradient); });
            });
}
}

std::vector<int> buildSmoothingKernel (float sigma, int halfWidth)
{
    std::vector<int> taps;

    for (int i = -halfWidth; i <= halfWidth; ++i)
        taps.push_back (toInt (gaussian (i, sigma) * 255));

    return taps;
}

std::vector<int> buildDerivativeKernel (float sigma, int halfWidth)
{
    std::vector<int> taps;

    for (int i = -halfWidth; i <= halfWidth; ++i)
        taps.push_back (toInt (gaussian (i, sigma) * i / (sigma * sigma) * 255));

    return taps;
}

void SxImageRgbaBytes::separableDerivative (SxImageRgbaBytes& dest, int axis, float sigma, const SxRect* region) const
{
    const auto area = areaOf (region, *this, dest);
    SxImageRgbaBytes part (area.getWidth(), area.getHeight());
    forEachPosition (area, [&] (int x, int y) { pixelAt (part, x - area.left, y - area.top) = pixelAt (*this, x, y); });

    const auto smoothing = convolution (buildSmoothingKernel (sigma, kernelReach), 0);
    const auto derivative = convolution (buildDerivativeKernel (sigma, kernelReach), noGradient);
    filterColumns (part, axis == 0 ? smoothing : derivative);
    filterRows (part, axis == 0 ? derivative : smoothing);

    forEachPosition (area, [&] (int x, int y) { pixelAt (dest, x, y) = pixelAt (part, x - area.left, y - area.top); });
}

void SxImageRgbaBytes::strongestChannelPlane (SxImageAlphaByte& dest) const { writeStrongestChannels (*this, dest); }

void SxImageRgbaBytes::computeEdgeGradientPlanes (float sigma, const SxRect* region, EdgeGradientPlanes& planes) const
{
    planes = { { width, height }, { width, height }, { width, height, EdgeGradientPlanes::borderStrength } };
    SxImageRgbaBytes derivative (width, height);
    derivative.fill (greyPixel (noGradient, noGradient));

    for (int axis : { 0, 1 })
    {
        separableDerivative (derivative, axis, sigma, region);
        writeStrongestChannels (derivative, axis == 0 ? planes.gradientX : planes.gradientY);
    }

    forEachPosition ({ 1, 1, width - 2, height - 2 },
                     [&] (int x, int y)
                     {
                         const int across = pixelAt (planes.gradientX, x, y) - noGradient,
                                   down = pixelAt (planes.gradientY, x, y) - noGradient;
                         pixelAt (planes.edgeStrength, x, y) = toByte (std::sqrt (squared (across) + squared (down)));
                     });
}
