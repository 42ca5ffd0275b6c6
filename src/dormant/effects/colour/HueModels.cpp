#include "dormant/effects/colour/HueModels.h"

#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/colour/HslBytes.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
/** The hue in sixths of a turn, from -1 to 5; 0 for a grey. */
template <class Real>
Real hueSixths (Real r, Real g, Real b)
{
    const Real high = jmax (r, g, b), chroma = high - jmin (r, g, b);

    if (! (chroma > 0))
        return 0;

    return high == r ? (g - b) / chroma : (high == g ? (b - r) / chroma + 2 : (r - g) / chroma + 4);
}

float hueOf (float r, float g, float b, float turn)
{
    const float hue = hueSixths (r, g, b) * (turn / 6);
    return hue < 0 ? hue + turn : hue;
}

float wrappedDegrees (float degrees)
{
    const float wrapped = degrees - std::floor (degrees / 360) * 360;
    return wrapped >= 0 && wrapped < 360 ? wrapped : 0;
}

/** The colour of that hue whose smallest and largest channels are given. */
void colourOfHue (float* r, float* g, float* b, float degrees, float low, float high)
{
    const float sixths = wrappedDegrees (degrees) / 60;
    const float middle = (high - low) * (1 - std::abs (sixths - 2 * std::floor (sixths / 2) - 1)) + low;
    const float sectors[6][3] { { high, middle, low }, { middle, high, low }, { low, high, middle },
                                { low, middle, high }, { middle, low, high }, { high, low, middle } };

    const auto& colour = sectors[(int) sixths % 6];
    *r = colour[0];
    *g = colour[1];
    *b = colour[2];
}

/** Bytes to hue, saturation and lightness, rounded. */
void toWholeHsl (int& first, int& second, int& third, float turn)
{
    const int high = jmax (first, second, third), low = jmin (first, second, third), sum = high + low;
    first = (int) (hueOf ((float) first, (float) second, (float) third, turn) + 0.5f);
    second = high == low ? 0 : (int) ((float) (high - low) * 255 / (float) (sum < 256 ? sum : 511 - sum) + 0.5f);
    third = (int) ((float) sum * 0.5f + 0.5f);
}

double channelAt (double low, double high, double hue, double turn)
{
    const double sixth = turn / 6;
    hue = hue > turn ? hue - turn : (hue < 0 ? hue + turn : hue);

    if (hue < sixth)
        return low + (high - low) * hue / sixth;

    if (hue < 3 * sixth)
        return high;

    return hue < 4 * sixth ? low + (high - low) * (4 * sixth - hue) / sixth : low;
}

int roundedLevel (double value) { return toInt ((float) value * 255 + 0.5f); }

void fromWholeHsl (int& first, int& second, int& third, double turn)
{
    const double hue = first, saturation = second, lightness = third;

    if (second == 0)
    {
        first = second = third;
        return;
    }

    const double high = lightness < 128 ? (saturation + 255) * lightness / 65025
                                        : (lightness + saturation - lightness * saturation / 255) / 255;
    const double low = lightness / 127.5 - high;
    first = roundedLevel (channelAt (low, high, hue + turn / 3, turn));
    second = roundedLevel (channelAt (low, high, hue, turn));
    third = roundedLevel (channelAt (low, high, hue - turn / 3, turn));
}

void changeInHsl (SxRgbaPixel& p, float hueShift, float saturationShift, float lightnessShift)
{
    p.rgbToHsl();
    p = { p.alpha, lowByte (p.red + hueShift * 100), toByte (p.green + lightnessShift * 255),
          toByte (p.blue + saturationShift * 255) };
    p.hslToRgb();
}
}

void rgbToHsv (float* h, float* s, float* v, float r, float g, float b)
{
    const float high = jmax (r, g, b), chroma = high - jmin (r, g, b);
    *h = hueOf (r, g, b, 360);
    *s = chroma > 0 ? chroma / high : 0;
    *v = high;
}

void hsvToRgb (float* r, float* g, float* b, float h, float s, float v) { colourOfHue (r, g, b, h, v - s * v, v); }

void rgbToHsl (float* h, float* s, float* l, float r, float g, float b)
{
    const float high = jmax (r, g, b), low = jmin (r, g, b);
    *h = hueOf (r, g, b, 360);
    *l = (low + high) * 0.5f;
    *s = high > low ? (high - low) / (*l <= 0.5f ? 2 * *l : 2 - 2 * *l) : 0;
}

void hslToRgb (float* r, float* g, float* b, float h, float s, float l)
{
    const float chroma = (l <= 0.5f ? 2 * l : 2 - 2 * l) * s, low = l - chroma * 0.5f;
    colourOfHue (r, g, b, h, low, chroma + low);
}

void rgbToHsi (float* h, float* s, float* i, float r, float g, float b)
{
    const float hue =
        radiansToDegrees (std::atan2 ((float) ((g - b) * 0.866025403784439), (float) ((2.0 * r - g - b) * 0.5)));
    *i = (r + g + b) / 3;
    *s = *i > 0 ? 1 - jmin (r, g, b) / *i : 0;
    *h = *i > 0 ? (hue < 0 ? hue + 360 : hue) : 0;
}

void hsiToRgb (float* r, float* g, float* b, float h, float s, float i)
{
    h = wrappedDegrees (h);
    const int third = h < 120 ? 0 : (h < 240 ? 1 : 2);
    const double angle = degreesToRadians (h - 120.0 * third);
    const auto leading = (float) (i * (1 + s * std::cos (angle) / std::cos (MathConstants<double>::pi / 3 - angle)));
    const float weakest = (1 - s) * i;

    float* const channels[] { r, g, b };
    *channels[third] = leading;
    *channels[(third + 1) % 3] = 3 * i - leading - weakest;
    *channels[(third + 2) % 3] = weakest;
}

void rgbToHsvInt (int& first, int& second, int& third)
{
    const int high = jmax (first, second, third), low = jmin (first, second, third);
    const auto degrees = (float) (hueSixths<double> (first, second, third) * 60);
    first = (int) std::lround (degrees < 0 ? degrees + 360 : degrees) % 360;
    second = high == 0 ? 0 : (int) std::lround ((float) (high - low) / (float) high * 255);
    third = high;
}

void hsvToRgbInt (int& first, int& second, int& third)
{
    if (second == 0)
    {
        first = second = third;
    }
    else if (first >= 0 && first <= 360)
    {
        float r, g, b;
        hsvToRgb (&r, &g, &b, (float) first, (float) second / 255, (float) third / 255);
        first = roundedLevel (r);
        second = roundedLevel (g);
        third = roundedLevel (b);
    }
}

void rgbToHslInt (int& first, int& second, int& third) { toWholeHsl (first, second, third, 360); }
void hslToRgbInt (int& first, int& second, int& third) { fromWholeHsl (first, second, third, 360); }
void rgbToHslRounded (int& first, int& second, int& third) { toWholeHsl (first, second, third, 255); }
void hslToRgbRounded (int& first, int& second, int& third) { fromWholeHsl (first, second, third, 255); }

void rgbToCmyk (int& first, int& second, int& third, int& black)
{
    black = (255 - jmax (first, second, third, 0)) * jlimit (0, 100, black) / 100;

    for (int* ink : { &first, &second, &third })
        *ink = (255 - *ink - black) * 256 / (256 - black);
}

void cmykToRgb (int& first, int& second, int& third, int black)
{
    for (int* ink : { &first, &second, &third })
        *ink = 255 - (((256 - black) * *ink >> 8) + black);
}

int hueToChannel (double low, double high, double hue) { return toInt (channelAt (low, high, hue, 255) * 255); }
int hueToChannelRounded (double low, double high, double hue) { return roundedLevel (channelAt (low, high, hue, 255)); }
int hueDegreesToChannel (double low, double high, double degrees)
{
    return roundedLevel (channelAt (low, high, degrees, 360));
}

int hueDistance (int degrees, int otherDegrees)
{
    const int difference = std::abs (degrees - otherDegrees);
    return jmin (difference, std::abs (360 - difference));
}

void SxRgbaPixel::rgbToHsl()
{
    const HslBytes hsl (*this);
    *this = { alpha, (uint8) hsl.hue, (uint8) hsl.lightness, (uint8) hsl.saturation };
}

void SxRgbaPixel::hslToRgb() { *this = HslBytes (red, blue, green).toPixel (alpha); }

void SxRgbaPixel::rotateHue (float shift) { changeInHsl (*this, shift, 0, 0); }

void SxRgbaPixel::rotateHueAndShiftSaturation (float shift, float saturationShift)
{
    changeInHsl (*this, shift, saturationShift, 0);
}

void SxRgbaPixel::rotateHueAndShiftLightness (float shift, float lightnessShift)
{
    changeInHsl (*this, shift, 0, lightnessShift);
}

void SxImageRgbaBytes::rotateHueInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float shift)
{
    pixelsOf (dest, source)
        .forEach (
            [shift] (SxRgbaPixel& out, SxRgbaPixel in)
            {
                in.rotateHue (shift);
                out = in;
            });
}

void SxImageRgbaBytes::shiftHue (float shift) { rotateHueInto (*this, *this, shift); }
