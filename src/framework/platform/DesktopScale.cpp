#include "framework/platform/DesktopScale.h"

#include <algorithm>
#include <cstdlib>

// Its names clash with the toolkit's.
namespace x11
{
#include <X11/Xlib.h>
}

int getDesktopScale()
{
    constexpr long plainDpi = 96, largestScale = 8;
    const auto number = [] (const char* text) { return text != nullptr ? std::strtol (text, nullptr, 10) : 0; };
    auto scale = number (std::getenv ("GDK_SCALE"));

    if (scale < 1)
        if (auto* display = x11::XOpenDisplay (nullptr))
        {
            scale = number (x11::XGetDefault (display, "Xft", "dpi")) / plainDpi;
            x11::XCloseDisplay (display);
        }

    return (int) std::clamp (scale, 1L, largestScale);
}
