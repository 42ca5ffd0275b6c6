#include "framework/platform/ProgramEndDelay.h"

#include <atomic>
#include <csignal>
#include <mutex>
#include <thread>
#include <unistd.h>

// Its names clash with the toolkit's.
namespace x11
{
#include <X11/Xlib.h>
}

namespace
{
struct EndingSignal
{
    int number;
    struct sigaction usual;
};

std::mutex installing; // guards the usual handlers
EndingSignal endingSignals[] = { { SIGHUP, {} }, { SIGINT, {} }, { SIGQUIT, {} }, { SIGTERM, {} } };
std::atomic<x11::XIOErrorHandler> usualOnDisplayLost { nullptr };

std::atomic<int> delays { 0 }, waitingSignal { 0 };
std::atomic<bool> isDisplayLost { false };

void passSignalOnIfFree()
{
    if (delays == 0)
        if (const auto number = waitingSignal.exchange (0))
            kill (getpid(), number);
}

void noteSignal (int number)
{
    waitingSignal = number;
    passSignalOnIfFree(); // the last delay may have gone since the signal came
}

/** The display's library ends the process as soon as this returns. */
int onDisplayLost (x11::Display* display)
{
    isDisplayLost = true;

    while (delays > 0)
        std::this_thread::sleep_for (std::chrono::milliseconds (10));

    return usualOnDisplayLost.load() (display);
}
}

ProgramEndDelay::ProgramEndDelay()
{
    const std::lock_guard lock (installing);

    if (delays++ > 0)
        return;

    struct sigaction noting = {};
    noting.sa_handler = noteSignal;
    noting.sa_flags = SA_RESTART;

    // A signal that is ignored, as under nohup, ends nothing.
    for (auto& [number, usual] : endingSignals)
        if (sigaction (number, nullptr, &usual) == 0 && usual.sa_handler != SIG_IGN)
            sigaction (number, &noting, nullptr);

    usualOnDisplayLost = x11::XSetIOErrorHandler (onDisplayLost);
}

ProgramEndDelay::~ProgramEndDelay()
{
    const std::lock_guard lock (installing);

    if (delays == 1)
    {
        for (auto& [number, usual] : endingSignals)
            sigaction (number, &usual, nullptr);

        x11::XSetIOErrorHandler (usualOnDisplayLost);
    }

    --delays;
    passSignalOnIfFree();
}

bool ProgramEndDelay::isEndWaiting() { return waitingSignal != 0 || isDisplayLost; }
