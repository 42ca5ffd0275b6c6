#pragma once

#include "framework/core/Parallel.h"

#include <atomic>
#include <thread>

/** Lets all threads of a job stop when the caller says so, although only the thread that made this object ever asks the
    callback. While it lives it is that thread's current one, which every boolean operation looks at before it begins.
 */
class SharedCancel
{
public:
    explicit SharedCancel (const CancelCallback& callbackToAsk);
    ~SharedCancel();

    /** From any thread. */
    bool isCancelled();

    /** Throws Cancelled. */
    void check();

    /** The same for the calling thread's current one, if it has one. */
    static void checkCurrent();

    /** As parallelFor, with a check before every call. The bodies have the caller's current SharedCancel as theirs, and
        its callback is still asked while the caller waits for the last of them. */
    static void forEach (size_t count, const std::function<void (size_t)>& body);

    /** The same for a few long jobs that use forEach themselves: they run in threads of their own and share the cores.
        They begin in their order, so that one may wait for those before it. */
    static void sideBySide (size_t count, const std::function<void (size_t)>& job);

private:
    const CancelCallback& callback;
    const std::thread::id owner = std::this_thread::get_id();
    std::atomic<bool> cancelled { false };
    SharedCancel* const outer;
};
