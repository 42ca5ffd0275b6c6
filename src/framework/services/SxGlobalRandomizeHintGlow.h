#pragma once

#include "framework/core/SxRgbaPixel.h"

class SxRoundRectangleButton;

/** Draws the eye to the randomize button: for twelve seconds its caption pulses, and its fill too when the button has
    the property "randomizeHintFillColour". It paints nothing itself. */
class SxGlobalRandomizeHintGlow : public Component, public Timer
{
public:
    SxGlobalRandomizeHintGlow();
    ~SxGlobalRandomizeHintGlow() override;

    /** Components of other kinds than SxRoundRectangleButton stay as they are. */
    void start (Component* button);

    /** Gives the button its colours back. */
    void stop();

    void timerCallback() override;

private:
    void showIntensity (float intensity);

    int tick = 0;
    SxRgbaPixel savedFill, savedFill2;
    SafePointer<SxRoundRectangleButton> target;
};
