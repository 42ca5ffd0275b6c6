#pragma once

/** How pictures and masks find their values between pixels. The numbers are stored. */
struct ResampleMode
{
    enum : int
    {
        nearest = 0,
        bilinear = 1,
        bicubic = 2,
        areaAverage = 3,
        automatic = 4,    // bilinear or area average, by whether the picture grows
        alsoBilinear = 5, // for colour pictures only
    };
};
