#pragma once

#include "framework/core/Parallel.h"

#include <atomic>
#include <stdexcept>
#include <thread>

/** Lets all threads of a parallelFor stop when the caller says so, although only the thread that made this object ever
    asks the callback. */
class SharedCancel
{
public:
    explicit SharedCancel (const CancelCallback& callbackToAsk)
        : callback (callbackToAsk)
    {
    }

    /** Throws std::runtime_error ("Cancelled"). */
    void check()
    {
        if (callback && std::this_thread::get_id() == owner && callback())
            cancelled = true;

        if (cancelled)
            throw std::runtime_error ("Cancelled");
    }

private:
    const CancelCallback& callback;
    const std::thread::id owner = std::this_thread::get_id();
    std::atomic<bool> cancelled { false };
};
