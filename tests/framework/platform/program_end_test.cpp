#include "framework/platform/ProgramEndDelay.h"
#include "support/EventLoop.h"

#include <csignal>
#include <future>
#include <gtest/gtest.h>
#include <sys/socket.h>

namespace x11
{
#include <X11/Xlib.h>
}

namespace
{
struct ProgramEnd : public testing::Test
{
    ProgramEnd() { GTEST_FLAG_SET (death_test_style, "threadsafe"); }
};

/** Lets that end come while another thread has work that takes a while to wind up. */
void endDuringWork (const std::function<void()>& end)
{
    std::promise<void> begun;

    std::thread work (
        [&]
        {
            const ProgramEndDelay delay;
            begun.set_value();

            do
                std::this_thread::sleep_for (std::chrono::milliseconds (100));
            while (! ProgramEndDelay::isEndWaiting());

            std::fputs ("wound up", stderr);
        });

    work.detach();
    begun.get_future().wait();
    end();
    std::this_thread::sleep_for (std::chrono::minutes (1));
}

void loseDisplay()
{
    auto* display = x11::XOpenDisplay (nullptr);
    shutdown (x11::XConnectionNumber (display), SHUT_RDWR);
    x11::XSync (display, 0);
}
}

TEST_F (ProgramEnd, aSignalWaitsForTheWorkAndThenEndsTheProgram)
{
    for (int number : { SIGHUP, SIGINT, SIGTERM })
        EXPECT_EXIT ((std::signal (number, SIG_DFL), endDuringWork ([=] { std::raise (number); })),
                     testing::KilledBySignal (number), "wound up");
}

TEST_F (ProgramEnd, soDoesTheLossOfTheDisplay)
{
    EXPECT_EXIT (endDuringWork (loseDisplay), testing::ExitedWithCode (1), "wound up");
}

TEST_F (ProgramEnd, aSuspensionWaitsTooAndDoesNotTakeThePlaceOfAnEnd)
{
    static std::atomic<int> suspensions, ends;
    const auto usualSuspension = std::signal (SIGTSTP, [] (int) { ++suspensions; });
    const auto usualEnd = std::signal (SIGTERM, [] (int) { ++ends; });

    {
        const ProgramEndDelay delay;
        std::raise (SIGTSTP);
        EXPECT_TRUE (ProgramEndDelay::isEndWaiting());
        std::raise (SIGTERM);
        std::raise (SIGTSTP);
        EXPECT_EQ (suspensions + ends, 0);
    }

    // Any thread may get them.
    EXPECT_TRUE (waitUntil ([] { return suspensions == 1 && ends == 1; }));
    EXPECT_FALSE (ProgramEndDelay::isEndWaiting()); // or nothing could start once the program goes on
    std::signal (SIGTSTP, usualSuspension);
    std::signal (SIGTERM, usualEnd);
}

TEST_F (ProgramEnd, aProgramThatIsToldToGoOnIsNotSuspendedAfterwards)
{
    static std::atomic<int> suspensions;
    const auto usual = std::signal (SIGTSTP, [] (int) { ++suspensions; });

    const auto delaySignals = [] (std::initializer_list<int> numbers)
    {
        const ProgramEndDelay delay;

        for (int number : numbers)
            std::raise (number);

        EXPECT_TRUE (ProgramEndDelay::isEndWaiting());
    };

    delaySignals ({ SIGTSTP, SIGCONT });
    runFor (50);
    EXPECT_EQ (suspensions, 0);

    delaySignals ({ SIGTSTP, SIGCONT, SIGTSTP });
    EXPECT_TRUE (waitUntil ([] { return suspensions == 1; }));
    std::signal (SIGTSTP, usual);
}

TEST_F (ProgramEnd, anIgnoredSignalIsNoEnd)
{
    const auto usual = std::signal (SIGHUP, SIG_IGN);

    {
        const ProgramEndDelay delay;
        std::raise (SIGHUP);
        EXPECT_FALSE (ProgramEndDelay::isEndWaiting());
    }

    std::signal (SIGHUP, usual);
}
