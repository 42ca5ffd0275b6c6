#include "engine/laser/simulators/GrblOnTerminal.h"

#include <fcntl.h>
#include <sys/inotify.h>
#include <termios.h>
#include <unistd.h>

GrblOnTerminal::GrblOnTerminal()
    : Thread ("Simulated GRBL")
    , link (File::getSpecialLocation (File::tempDirectory).getChildFile ("grbl-" + Uuid().toString().substring (0, 8)))
{
    plugIn();
    startThread();
}

GrblOnTerminal::~GrblOnTerminal()
{
    stopThread (-1);
    unplug();
}

void GrblOnTerminal::plugIn()
{
    const std::lock_guard lock (mutex);
    constexpr int flags = O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC;
    char name[64];
    master = posix_openpt (flags);

    if (master < 0 || unlockpt (master) != 0 || ptsname_r (master, name, sizeof (name)) != 0
        || symlink (name, getPort().toRawUTF8()) != 0)
        throw std::runtime_error ("no pseudo-terminal");

    // Held open, so that it keeps its settings; raw, so that it does not echo what the controller says.
    slave = open (name, flags);
    termios settings {};
    tcgetattr (slave, &settings);
    cfmakeraw (&settings);
    cfsetspeed (&settings, B9600);
    settings.c_cflag |= HUPCL;
    tcsetattr (slave, TCSANOW, &settings);

    isDtrUp = false;
    openings = inotify_init1 (IN_NONBLOCK | IN_CLOEXEC);
    inotify_add_watch (openings, name, IN_OPEN | IN_CLOSE);
}

void GrblOnTerminal::unplug()
{
    const std::lock_guard lock (mutex);

    // First the link: another test may get the same terminal next.
    unlink (getPort().toRawUTF8());

    for (auto* handle : { &openings, &slave, &master })
        if (*handle >= 0)
            close (std::exchange (*handle, -1));
}

void GrblOnTerminal::followDtr()
{
    termios settings {};

    for (inotify_event event; openings >= 0 && read (openings, &event, sizeof (event)) == sizeof (event);)
        if ((event.mask & IN_OPEN) == 0)
            isDtrUp = isDtrUp && tcgetattr (master, &settings) == 0 && (settings.c_cflag & HUPCL) == 0;
        else if (! std::exchange (isDtrUp, true) || restartsAtEveryOpening)
            device.raiseDtr();
}

void GrblOnTerminal::run()
{
    for (const auto startMs = Time::getMillisecondCounterHiRes(); ! threadShouldExit(); sleep (1))
    {
        const std::lock_guard lock (mutex);
        device.advance ((int) (Time::getMillisecondCounterHiRes() - startMs) - device.nowMs);

        followDtr();

        // Byte by byte: what this thread finds together may have been sent far apart.
        for (char byte; master >= 0 && read (master, &byte, 1) == 1;)
            device.receive ({ byte });

        if (const auto said = device.takeOutput(); master >= 0 && ! said.empty())
            ignoreUnused (write (master, said.data(), said.size()));
    }
}
