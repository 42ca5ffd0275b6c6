#include "core/Parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <vector>

void throwIfCancelled (const CancelCallback& cancelled)
{
    if (cancelled && cancelled())
        throw std::runtime_error ("Cancelled");
}

void parallelFor (int count, const std::function<void (int)>& body)
{
    static thread_local bool insideBody = false;
    const auto threads = insideBody ? 1 : std::min (count, (int) std::thread::hardware_concurrency());

    if (threads <= 1)
    {
        for (int i = 0; i < count; ++i)
            body (i);

        return;
    }

    std::atomic<int> next { 0 };
    std::exception_ptr failure;
    std::mutex failureLock;

    const auto work = [&]
    {
        insideBody = true;

        for (int i = next++; i < count; i = next++)
        {
            try
            {
                body (i);
            }
            catch (...)
            {
                const std::lock_guard<std::mutex> lock (failureLock);

                if (! failure)
                    failure = std::current_exception();

                next = count;
            }
        }

        insideBody = false;
    };

    std::vector<std::thread> helpers;

    for (int i = 1; i < threads; ++i)
        helpers.emplace_back (work);

    work();

    for (auto& helper : helpers)
        helper.join();

    if (failure)
        std::rethrow_exception (failure);
}
