#include "dormant/effects/blur/RecursiveGaussian.h"
#include "dormant/effects/colour/HueModels.h"
#include "dormant/effects/support/PixelLoops.h"

#include <numeric>

namespace
{
/** Of a pixel to its surroundings: below it is pushed towards black, from here on towards white. */
constexpr double dividingRatio = 0.75;

/** The ratios from 0 to 2, in thousandths. */
class RatioHistogram
{
public:
    RatioHistogram (const SxImageAlphaByte& centre, const SxImageAlphaByte& surround)
    {
        pixelsOf (centre, surround)
            .inOrder (
                [this] (int c, int s)
                {
                    if (c < 2 * s)
                        ++counts[(size_t) ((double) c / s * 1000)];
                });
    }

    /** How far below the dividing ratio the darkest quarter of the dark pixels starts. */
    double getDarkRange() const
    {
        const auto ratio = ratioPassing (0.25, 0, dividingBin);
        return ratio ? dividingRatio - *ratio : 1;
    }

    /** How far above it that share of the light pixels starts. */
    double getLightRange (float whiteShare) const
    {
        if (whiteShare == 1 || total (dividingBin, counts.size()) == 0)
            return 0;

        const auto ratio = ratioPassing (1 - whiteShare, dividingBin, counts.size());
        return ratio ? *ratio - dividingRatio : 1;
    }

private:
    static constexpr size_t dividingBin = 750;

    double total (size_t first, size_t end) const
    {
        return std::accumulate (counts.begin() + first, counts.begin() + end, 0.0);
    }

    std::optional<double> ratioPassing (double share, size_t first, size_t end) const
    {
        const double all = total (first, end);
        double sum = 0;

        for (size_t bin = first; bin < end && all > 0; ++bin)
            if ((sum += counts[bin]) / all > share)
                return (double) bin / 1000;

        return {};
    }

    std::array<uint32, 2000> counts {};
};

void drawLocalContrast (SxImageAlphaByte& grey, float surroundRadius, float detail, float whiteShare)
{
    // At the radius the Gaussian has fallen to one level.
    const auto sigmaOf = [] (float radius) { return (radius + 1.0) / std::sqrt (2 * std::log (255.0)); };
    const auto surround = SxImageAlphaByte::createCopy (&grey);
    recursiveGaussianBlur (*surround, sigmaOf (std::abs (surroundRadius)));
    recursiveGaussianBlur (grey, sigmaOf (jmax (1.0f, 10 * (1 - detail))));

    const RatioHistogram histogram (grey, *surround);
    const double darkRange = histogram.getDarkRange(), lightRange = histogram.getLightRange (whiteShare);
    const auto push = [] (double distance, double range) { return range != 0 ? jmin (range, distance) / range : 1; };

    pixelsOf (grey, *surround)
        .forEach (
            [=] (uint8& value, uint8 around)
            {
                if (around <= 2)
                    value = 0;
                else if (const double beyond = (double) value / around - dividingRatio; beyond < 0)
                    value = toByte (value * (1 - push (-beyond, darkRange)));
                else
                    value = toByte (255 - (255 - value) * (1 - push (beyond, lightRange)));
            });
}
}

void SxImageAlphaByte::localContrastInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float surroundRadius,
                                          float detail, float whiteShare)
{
    dest.copyFrom (source);
    drawLocalContrast (dest, surroundRadius, detail, whiteShare);
}

void SxImageAlphaByte::localContrastPresetInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest,
                                                float surroundRadius)
{
    localContrastInto (source, dest, surroundRadius, 1, 0.25f);
}

void SxImageRgbaBytes::localContrastMaskInto (const SxImageRgbaBytes& source, SxImageAlphaByte& dest,
                                              float surroundRadius, float detail, float whiteShare)
{
    pixelsOf (dest, source)
        .forEach ([] (uint8& out, SxRgbaPixel p) { out = (uint8) rgbLightness (p.red, p.green, p.blue); });
    drawLocalContrast (dest, surroundRadius, detail, whiteShare);
}

void SxImageRgbaBytes::localContrastInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float surroundRadius,
                                          float detail, float whiteShare)
{
    SxImageAlphaByte drawing (source.width, source.height);
    localContrastMaskInto (source, drawing, surroundRadius, detail, whiteShare);
    pixelsOf (dest, source, drawing)
        .forEach ([] (SxRgbaPixel& out, SxRgbaPixel in, uint8 grey) { out = greyPixel (in.alpha, grey); });
}
