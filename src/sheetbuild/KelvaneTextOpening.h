#pragma once

/** An opening cut into a sheet: a box, or the ellipse inscribed in it, in fractions of the sheet's width and height. */
struct KelvaneTextOpening
{
    bool ellipse = false;
    float x = 0, y = 0, w = 0, h = 0;
};
