#include "framework/platform/ProgramEndDelay.h"

#include <algorithm>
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
    struct sigaction usual = {};
    std::atomic<bool> isWaiting { false };
};

std::mutex installing; // guards the usual handlers
EndingSignal endingSignals[] = { { SIGHUP }, { SIGINT }, { SIGQUIT }, { SIGTERM }, { SIGTSTP } };
struct sigaction usualOnContinue = {};
std::atomic<x11::XIOErrorHandler> usualOnDisplayLost { nullptr };

std::atomic<int> delays { 0 };
std::atomic<bool> isDisplayLost { false };
std::atomic<bool> isSuspensionDropped { false }; // it stays waiting, so that work which has begun to hurry goes on so

// Signal handlers run these three: nothing but lock-free atomics and kill.

void passSignalsOnIfFree()
{
    for (auto& ending : endingSignals)
        if (delays == 0 && ending.isWaiting.exchange (false))
            if (ending.number != SIGTSTP || ! isSuspensionDropped)
                kill (getpid(), ending.number);
}

/** Told to go on before it was suspended: nobody would tell it a second time. */
void noteContinue (int) { isSuspensionDropped = true; }

void noteSignal (int number)
{
    if (number == SIGTSTP)
        isSuspensionDropped = false;

    for (auto& ending : endingSignals)
        if (ending.number == number)
            ending.isWaiting = true;

    passSignalsOnIfFree(); // the last delay may have gone since the signal came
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
    noting.sa_flags = SA_RESTART;
    noting.sa_handler = noteContinue;
    sigaction (SIGCONT, &noting, &usualOnContinue);
    noting.sa_handler = noteSignal;

    // A signal that is ignored, as under nohup, ends nothing.
    for (auto& ending : endingSignals)
        if (sigaction (ending.number, nullptr, &ending.usual) == 0 && ending.usual.sa_handler != SIG_IGN)
            sigaction (ending.number, &noting, nullptr);

    usualOnDisplayLost = x11::XSetIOErrorHandler (onDisplayLost);
}

ProgramEndDelay::~ProgramEndDelay()
{
    const std::lock_guard lock (installing);

    if (delays == 1)
    {
        for (auto& ending : endingSignals)
            sigaction (ending.number, &ending.usual, nullptr);

        sigaction (SIGCONT, &usualOnContinue, nullptr);
        x11::XSetIOErrorHandler (usualOnDisplayLost);
    }

    --delays;
    passSignalsOnIfFree();
}

void ProgramEndDelay::dropSuspension() { isSuspensionDropped = true; }

bool ProgramEndDelay::isEndWaiting()
{
    return isDisplayLost
           || std::any_of (std::begin (endingSignals), std::end (endingSignals),
                           [] (auto& ending) { return ending.isWaiting.load(); });
}
