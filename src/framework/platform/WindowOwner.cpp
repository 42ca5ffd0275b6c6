#include "framework/platform/WindowOwner.h"

// Its names clash with the toolkit's.
namespace x11
{
#include <X11/Xlib.h>
}

void setWindowOwner (void* window, void* owner)
{
    // The toolkit keeps its own connection to itself.
    if (auto* display = x11::XOpenDisplay (nullptr))
    {
        x11::XSetTransientForHint (display, (x11::Window) window, (x11::Window) owner);

        // The hint holds from the next restacking on, and a click may have raised the owner already.
        x11::XRaiseWindow (display, (x11::Window) window);
        x11::XCloseDisplay (display);
    }
}
