#include "dormant/effects/tone/ToneCurves.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/tone/BrightnessContrast.h"

namespace
{
auto randomCurve (int seed, int channel, float strength)
{
    const float offset = (hashedRandomFloat (channel, seed) * 0.7f - 0.35f) * (strength * 128);

    return [offset] (int level)
    {
        const auto rise = [] (int steps)
        { return (1 - std::cos ((double) ((float) steps / 128 * MathConstants<float>::pi))) * 0.5; };
        const double weight = level <= 127 ? rise (level) : 1 - rise (level - 127);

        // At white the weight is a rounding error, which must not cost a level.
        return level == 255 ? (uint8) 255 : toByte (weight * offset + level);
    };
}

constexpr size_t numGradientColours = 5;

std::vector<SxRgbaPixel> gradientTable (const std::vector<SxRgbaPixel>& colours, int stepsPerSegment)
{
    std::vector<SxRgbaPixel> table;

    for (size_t i = 1; i < numGradientColours; ++i)
        for (int step = 0; step < stepsPerSegment; ++step)
            table.push_back (mixPixels (colours[i - 1], colours[i], (float) step / (float) stepsPerSegment));

    return table;
}

SxRgbaPixel entryAt (const std::vector<SxRgbaPixel>& table, float index)
{
    return table[jmin ((size_t) index, table.size() - 1)];
}
}

void buildRandomToneCurves (int seed, float redStrength, float greenStrength, float blueStrength, ByteTable& red,
                            ByteTable& green, ByteTable& blue)
{
    red = makeByteTable (randomCurve (seed, 0, redStrength));
    green = makeByteTable (randomCurve (seed, 1, greenStrength));
    blue = makeByteTable (randomCurve (seed, 2, blueStrength));
}

void SxRgbaPixel::applyRandomToneCurves (int seed, float redStrength, float greenStrength, float blueStrength)
{
    red = randomCurve (seed, 0, redStrength) (red);
    green = randomCurve (seed, 1, greenStrength) (green);
    blue = randomCurve (seed, 2, blueStrength) (blue);
}

void SxImageRgbaBytes::applyRandomToneCurves (const SxImageRgbaBytes& source, int seed, float redStrength,
                                              float greenStrength, float blueStrength)
{
    ByteTable red, green, blue;
    buildRandomToneCurves (seed, redStrength, greenStrength, blueStrength, red, green, blue);
    pixelsOf (*this, source)
        .forEach (
            [&] (SxRgbaPixel& out, SxRgbaPixel in) {
                out = { in.alpha, red[in.red], green[in.green], blue[in.blue] };
            });
}

void SxImageRgbaBytes::applyToneCurves (const SxImageRgbaBytes& source, float brightness, float contrast,
                                        SxRgbaPixel tint, float tintAmount, float hueShift)
{
    const auto table = makeBrightnessContrastTable (brightness, contrast);
    tint.alpha = lowByte (tint.alpha * tintAmount);

    pixelsOf (*this, source)
        .forEach (
            [&] (SxRgbaPixel& out, SxRgbaPixel in)
            {
                out = lookUp (table, in);

                if (hueShift != 0)
                    out.rotateHue (hueShift);

                if (tint.alpha != 0)
                    out.tintByLightness (tint);
            });
}

void SxImageRgbaBytes::applyGradientMap (const std::vector<SxRgbaPixel>& fiveColours)
{
    if (fiveColours.size() < numGradientColours)
        return;

    auto table = gradientTable (fiveColours, 255 / (int) fiveColours.size());
    table.push_back (fiveColours[numGradientColours - 1]);
    const float entriesPerLevel = (float) table.size() / 255;

    pixelsOf (*this).forEach (
        [&] (SxRgbaPixel& p)
        { p = entryAt (table, ((p.red * 0.32f + p.green * 0.39f) + p.blue * 0.29f) * entriesPerLevel); });
}

void SxImageRgbaBytes::applySharpenedGradientMap (const std::vector<SxRgbaPixel>& fiveColours)
{
    if (fiveColours.size() < numGradientColours)
        return;

    const auto table = gradientTable (fiveColours, jmax (1, 255 / ((int) fiveColours.size() - 1)));
    const float entriesPerLevel = (float) table.size() / 255;

    SxImageAlphaByte grey (*this);
    SxImageAlphaByte::unsharpMask (grey, grey, sizeScale (*this) * 80, 1);
    pixelsOf (*this, grey)
        .forEach ([&] (SxRgbaPixel& p, uint8 level) { p = entryAt (table, level / entriesPerLevel); });
}
