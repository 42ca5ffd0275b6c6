#pragma once

#include "framework/core/toolkit.h"

/** An opening cut into a sheet: a box, or the ellipse inscribed in it, in fractions of the sheet's width and height. */
struct KelvaneTextOpening
{
    bool ellipse = false;
    float x = 0, y = 0, w = 0, h = 0;

    /** On a sheet of that size. */
    Path getOutline (double widthMM, double heightMM) const
    {
        const auto box = Rectangle<double> (x * widthMM, y * heightMM, w * widthMM, h * heightMM).toFloat();
        Path outline;

        if (ellipse)
            outline.addEllipse (box);
        else
            outline.addRectangle (box);

        return outline;
    }
};
