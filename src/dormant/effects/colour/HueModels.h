#pragma once

#include "dormant/effects/support/Bytes.h"

// Colours as whole numbers, converted in place. Everything runs from 0 to 255 but for the hues that are called degrees.

void rgbToHsvInt (int& redToDegrees, int& greenToSaturation, int& blueToValue);

/** Leaves the three as they are when the hue is outside 0 .. 360. */
void hsvToRgbInt (int& degreesToRed, int& saturationToGreen, int& valueToBlue);

void rgbToHslInt (int& redToDegrees, int& greenToSaturation, int& blueToLightness);
void hslToRgbInt (int& degreesToRed, int& saturationToGreen, int& lightnessToBlue);
void rgbToHslRounded (int& redToHue, int& greenToSaturation, int& blueToLightness);
void hslToRgbRounded (int& hueToRed, int& saturationToGreen, int& lightnessToBlue);

/** The fourth goes in as the percentage of the common grey that is to be printed black. */
void rgbToCmyk (int& redToCyan, int& greenToMagenta, int& blueToYellow, int& percentToBlack);
void cmykToRgb (int& cyanToRed, int& magentaToGreen, int& yellowToBlue, int black);

// The middle of the largest and the smallest colour: rounded up, and rounded down.
inline int rgbLightness (int red, int green, int blue)
{
    return (jmax (red, green, blue) + jmin (red, green, blue) + 1) / 2;
}
inline int pixelLightness (SxRgbaPixel p)
{
    return (jmax (p.red, p.green, p.blue) + jmin (p.red, p.green, p.blue)) / 2;
}

// One channel of a colour whose channels lie between low and high (0 to 1), at a hue up to one turn off the circle.
int hueToChannel (double low, double high, double hue);
int hueToChannelRounded (double low, double high, double hue);
int hueDegreesToChannel (double low, double high, double degrees);

/** The shorter way round the circle. */
int hueDistance (int degrees, int otherDegrees);

/** A pixel's results of rgbToHsvInt. */
struct HsvColour
{
    explicit HsvColour (SxRgbaPixel p)
        : degrees (p.red)
        , saturation (p.green)
        , value (p.blue)
    {
        rgbToHsvInt (degrees, saturation, value);
    }

    int degrees, saturation, value;
};
