#pragma once

#include "framework/core/toolkit.h"

/** A brush stroke that says what belongs to the subject. Points are fractions of the picture's size. */
struct KelvaneSmartStroke
{
    std::vector<Point<float>> points;
    float width = 0;    // the brush's diameter, a fraction of the picture's width
    bool keep = false;  // else it removes
    bool smart = false; // takes the colour region around it along
};

/** The subject of a picture, as far as it was found. */
struct KelvaneSmartSelection
{
    Image mask;     // single channel, 255 is the subject; null when nothing was selected
    String message; // why
    String hint;    // what the user can do next
    bool aborted = false;
};
