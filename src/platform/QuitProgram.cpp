#include "platform/QuitProgram.h"

#include "core/toolkit.h"

#if JUCE_LINUX
    #include <sys/eventfd.h>
#endif

void quitProgram()
{
    JUCEApplicationBase::quit();

#if JUCE_LINUX
    // always readable, so that the event loop wakes at once and looks at the request to quit
    static const auto wakeUp = eventfd (1, EFD_CLOEXEC);
    static const auto registered = (LinuxEventLoop::registerFdCallback (wakeUp, [] (int) {}), true);
    ignoreUnused (registered);
#endif
}
