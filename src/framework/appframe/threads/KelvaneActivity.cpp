#include "framework/appframe/threads/KelvaneActivity.h"

#include "framework/appframe/threads/ThreadedActivityWindow.h"
#include "framework/platform/FreedMemory.h"

#include <atomic>
#include <exception>

namespace
{
constexpr int pollMs = 20;

class JobThread : public Thread
{
public:
    explicit JobThread (std::function<void()> jobToRun)
        : Thread ("Kelvane activity")
        , job (std::move (jobToRun))
    {
    }

    ~JobThread() override { waitForThreadToExit (-1); }

    void run() override
    {
        try
        {
            job();
        }
        catch (...)
        {
            failure = std::current_exception();
        }

        if (isLong)
            returnFreedMemory();
    }

    std::atomic<bool> isLong { false };
    std::exception_ptr failure;

private:
    std::function<void()> job;
};

class Spinner : public ThreadedActivityWindow
{
public:
    Spinner (const String& title, std::function<bool()> condition)
        : ThreadedActivityWindow (title)
        , isFinished (std::move (condition))
    {
    }

    ~Spinner() override { endThread(); }

    void run() override
    {
        while (! threadShouldExit() && ! isFinished())
            sleep (pollMs);
    }

private:
    std::function<bool()> isFinished;
};
}

void KelvaneActivity::run (const String& title, std::function<void()> job, Component& parent, int waitMs)
{
    JobThread thread (std::move (job));

    if (! thread.startThread (Thread::Priority::normal))
        thread.run(); // the system has none left

    if (! thread.waitForThreadToExit (waitMs))
    {
        thread.isLong = true;
        waitWithSpinner (
            title, [&] { return ! thread.isThreadRunning(); }, parent);
    }

    thread.waitForThreadToExit (-1);

    if (thread.failure != nullptr)
        std::rethrow_exception (thread.failure);
}

void KelvaneActivity::waitWithSpinner (const String& title, std::function<bool()> isFinished, Component& parent)
{
    if (isFinished())
        return;

    Spinner spinner (title, std::move (isFinished));
    spinner.showOver (parent);
    spinner.runThread();
}
