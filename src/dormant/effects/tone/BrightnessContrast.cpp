#include "dormant/effects/tone/BrightnessContrast.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
float limitedContrast (float contrast) { return contrast >= 1 ? 0.99f : (contrast <= -1 ? -0.99f : contrast); }

float exponentOf (float contrast) { return contrast < 0 ? contrast + 1 : 1 / (1 - contrast); }

uint8 brightened (int level, float brightness)
{
    const auto v = (float) level;
    return lowByte (brightness < 0 ? v * (1 + brightness) : (1 - v / 255) * brightness * 255 + v);
}

uint8 contrasted (int level, float contrast)
{
    const double exponent = exponentOf (contrast);

    return level >= 128 ? toByte ((1 - std::pow (2 * (1 - level / 255.0), exponent) * 0.5) * 255)
                        : toByte (std::pow (2.0 * ((float) level / 255), exponent) * 0.5 * 255);
}

uint8 contrastedUnlessZero (int level, float contrast)
{
    return contrast == 0 ? (uint8) level : contrasted (level, limitedContrast (contrast));
}

class KeptTable
{
public:
    const ByteTable& get (float brightness, float contrast)
    {
        if (const std::pair wanted (brightness, contrast); std::exchange (settings, wanted) != wanted)
            table = makeByteTable ([=] (int level) { return contrasted (brightened (level, brightness), contrast); });

        return table;
    }

private:
    std::optional<std::pair<float, float>> settings;
    ByteTable table {};
};

ByteTable gammaTable (float gamma)
{
    return makeByteTable ([gamma] (int level) { return std::pow ((float) level / 255, gamma) * 255; });
}
}

ByteTable makeBrightnessContrastTable (float brightness, float contrast)
{
    return makeByteTable ([=] (int level) { return contrastedUnlessZero (brightened (level, brightness), contrast); });
}

void adjustBrightnessContrast (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float brightness, float contrast,
                               const SxRect* rect)
{
    applyTable (makeBrightnessContrastTable (brightness, contrast), source, dest, rect);
}

void SxImageAlphaByte::adjustBrightnessContrast (const SxImageAlphaByte& source, float brightness, float contrast)
{
    applyTable (makeBrightnessContrastTable (brightness, contrast), source, *this);
}

void adjustBrightnessShiftContrast (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float brightness,
                                    float contrast, const SxRect* rect)
{
    const float shift = brightness / 2.55f * 255;
    applyTable (
        makeByteTable ([=] (int level) { return contrastedUnlessZero (toByte ((float) level + shift), contrast); }),
        source, dest, rect);
}

void SxImageRgbaBytes::adjustBrightnessContrastPerPixel (float brightness, float contrast)
{
    const auto adjusted = [=] (int level)
    {
        const float value = brightened (level, brightness);
        return contrast == 0 ? value : adjustBrightnessContrastValue (value / 255, 0, limitedContrast (contrast)) * 255;
    };

    applyTable (makeByteTable (adjusted), *this, *this);
}

void adjustPixelBrightnessContrast (SxRgbaPixel& pixel, float brightness, float contrast)
{
    thread_local KeptTable kept;
    pixel = lookUp (kept.get (brightness, contrast), pixel);
}

void adjustByteBrightnessContrast (uint8& value, float brightness, float contrast)
{
    thread_local KeptTable kept;
    value = lookUp (kept.get (brightness, contrast), value);
}

float adjustBrightnessContrastValue (float value, float brightness, float contrast)
{
    value = brightness < 0 ? value * (brightness + 1) : value + (1 - value) * brightness;

    if (contrast == 0)
        return value;

    const bool isDark = value <= 0.5f;
    const float curved =
        std::pow (2 * jmax (0.0f, isDark ? value : 1 - value), contrast == 1 ? 127 : exponentOf (contrast)) * 0.5f;
    return isDark ? curved : 1 - curved;
}

void SxImageRgbaBytes::applyGamma (float gamma) { applyTable (gammaTable (gamma), *this, *this); }

void SxImageAlphaByte::applyGamma (float gamma) { applyTable (gammaTable (gamma), *this, *this); }

void solarize (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source)
{
    applyTable (makeByteTable ([] (int level) { return level >= 128 ? 255 - level : level; }), source, dest);
}
