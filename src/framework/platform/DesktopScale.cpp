#include "framework/platform/DesktopScale.h"

#include "framework/core/Numbers.h"

// Its names clash with the toolkit's.
namespace x11
{
#include <X11/Xlib.h>
}

double getDesktopScale()
{
    constexpr double plainDpi = 96, largestScale = 8, step = 0.25;
    auto scale = finiteNumber (std::getenv ("GDK_SCALE"), 1);

    // Desktops that scale by fractions leave the variable at the whole number below.
    if (auto* display = x11::XOpenDisplay (nullptr))
    {
        scale = std::max (scale, finiteNumber (x11::XGetDefault (display, "Xft", "dpi"), plainDpi) / plainDpi);
        x11::XCloseDisplay (display);
    }

    return std::clamp (std::round (scale / step) * step, 1.0, largestScale);
}
