#include "engine/sheetbuild/SharedCancel.h"

#include "framework/core/toolkit.h"

#include <condition_variable>
#include <future>
#include <mutex>

namespace
{
constexpr std::chrono::milliseconds listeningInterval (10);

thread_local SharedCancel* current = nullptr;
}

SharedCancel::SharedCancel (const CancelCallback& callbackToAsk)
    : callback (callbackToAsk)
    , outer (std::exchange (current, this))
{
}

SharedCancel::~SharedCancel() { current = outer; }

bool SharedCancel::isCancelled()
{
    if (! cancelled && callback && std::this_thread::get_id() == owner && callback())
        cancelled = true;

    return cancelled || (outer != nullptr && outer->isCancelled());
}

void SharedCancel::check()
{
    if (isCancelled())
        throw Cancelled();
}

void SharedCancel::checkCurrent()
{
    if (current != nullptr)
        current->check();
}

void SharedCancel::forEach (size_t count, const std::function<void (size_t)>& body)
{
    auto* const cancel = current;
    const auto caller = std::this_thread::get_id();
    std::mutex lock;
    std::condition_variable lastEnded;
    size_t begun = 0, running = 0;

    const auto end = [&]
    {
        const std::lock_guard<std::mutex> guard (lock);

        if (--running == 0)
            lastEnded.notify_all();
    };

    const auto listenWhileOthersWork = [&]
    {
        const auto isWaitOver = [&]
        {
            std::unique_lock<std::mutex> guard (lock);
            return begun < count || lastEnded.wait_for (guard, listeningInterval, [&] { return running == 0; });
        };

        while (! isWaitOver())
            checkCurrent();
    };

    parallelFor ((int) count,
                 [&] (int i)
                 {
                     const ScopedValueSetter<SharedCancel*> lent (current, cancel);

                     {
                         const std::lock_guard<std::mutex> guard (lock);
                         ++begun;
                         ++running;
                     }

                     {
                         const ScopeGuard atEnd { end };
                         checkCurrent();
                         body ((size_t) i);
                     }

                     if (std::this_thread::get_id() == caller)
                         listenWhileOthersWork();
                 });
}

void SharedCancel::sideBySide (size_t count, const std::function<void (size_t)>& job)
{
    std::atomic<size_t> next { 0 };

    const auto work = [&, cancel = current]
    {
        const ScopedValueSetter<SharedCancel*> lent (current, cancel);
        const ScopeGuard leaveOutTheRest { [&] { next = count; } };

        for (auto i = next++; i < count; i = next++)
            job (i);
    };

    std::vector<std::future<void>> threads;

    try
    {
        while (threads.size() < jmin (count, (size_t) SystemStats::getNumCpus()))
            threads.push_back (std::async (std::launch::async, work));
    }
    catch (const std::system_error&)
    {
        // The system gives no more of them; those there are do all the jobs.
    }

    if (threads.empty())
        work();

    for (auto& thread : threads)
        while (thread.wait_for (listeningInterval) == std::future_status::timeout)
            checkCurrent();

    for (auto& thread : threads)
        thread.get();
}
