#pragma once

#include "framework/core/toolkit.h"

/** The spinner that says "busy": rays that turn by a sixteenth every 50 ms. */
class ActivityIndicator : public Component, private Timer
{
public:
    ActivityIndicator();

    void start();
    void stop();
    /** 0 turns; anything else stands still with a picture of its own. */
    void setStyle (int);

    void paint (Graphics&) override;

private:
    void timerCallback() override;

    Image rotatingPicture, stillPicture;
    int step = 0;
    uint8 style = 0;
};
