#include "framework/core/Parallel.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

void throwIfCancelled (const CancelCallback& cancelled)
{
    if (cancelled && cancelled())
        throw Cancelled();
}

namespace
{
/** One call of parallelFor. A helper that comes late may look at it after the call has returned, and finds nothing
    left to do. */
class Job
{
public:
    Job (int numCalls, const std::function<void (int)>& bodyToCall)
        : count (numCalls)
        , body (bodyToCall)
    {
    }

    void work()
    {
        insideBody = true;

        for (int i = next++; i < count; i = next++)
        {
            int ended = 1;

            try
            {
                body (i);
            }
            catch (...)
            {
                ended += std::max (0, count - next.exchange (count));
                const std::lock_guard<std::mutex> guard (lock);

                if (! failure)
                    failure = std::current_exception();
            }

            if (numEnded.fetch_add (ended) + ended == count)
            {
                const std::lock_guard<std::mutex> guard (lock);
                allEnded.notify_all();
            }
        }

        insideBody = false;
    }

    void waitForEnd()
    {
        std::unique_lock<std::mutex> guard (lock);
        allEnded.wait (guard, [this] { return numEnded == count; });

        // Taken along, so that no helper that still holds the job deletes it while it is handled.
        if (auto thrown = std::exchange (failure, nullptr))
            std::rethrow_exception (std::move (thrown));
    }

    static thread_local bool insideBody;

private:
    const int count;
    const std::function<void (int)>& body; // valid until all calls have ended
    std::atomic<int> next { 0 }, numEnded { 0 };
    std::mutex lock;
    std::condition_variable allEnded;
    std::exception_ptr failure;
};

thread_local bool Job::insideBody = false;

/** Threads that wait for work, since starting them anew takes longer than many a job. */
class Helpers
{
public:
    Helpers()
    {
        try
        {
            for (auto cores = std::thread::hardware_concurrency(); threads.size() + 1 < cores;)
                threads.emplace_back ([this] { run(); });
        }
        catch (const std::exception&)
        {
            // The system gives no more of them; the caller works in any case.
        }
    }

    ~Helpers()
    {
        {
            const std::lock_guard<std::mutex> guard (lock);
            stopping = true;
        }

        wake.notify_all();

        for (auto& thread : threads)
            thread.join();
    }

    void ask (const std::shared_ptr<Job>& job, int numHelpers)
    {
        {
            const std::lock_guard<std::mutex> guard (lock);
            jobs.insert (jobs.end(), (size_t) numHelpers, job);
        }

        wake.notify_all();
    }

    void withdraw (const std::shared_ptr<Job>& job)
    {
        const std::lock_guard<std::mutex> guard (lock);
        jobs.erase (std::remove (jobs.begin(), jobs.end(), job), jobs.end());
    }

    int getSize() const { return (int) threads.size(); }

private:
    void run()
    {
        std::unique_lock<std::mutex> guard (lock);

        while (true)
        {
            wake.wait (guard, [this] { return stopping || ! jobs.empty(); });

            if (stopping)
                return;

            const auto job = jobs.front();
            jobs.pop_front();
            guard.unlock();
            job->work();
            guard.lock();
        }
    }

    std::mutex lock;
    std::condition_variable wake;
    std::deque<std::shared_ptr<Job>> jobs; // once for each helper that is wanted
    bool stopping = false;
    std::vector<std::thread> threads;
};
}

void parallelFor (int count, const std::function<void (int)>& body)
{
    if (count <= 1 || Job::insideBody)
    {
        for (int i = 0; i < count; ++i)
            body (i);

        return;
    }

    static Helpers helpers;
    const auto job = std::make_shared<Job> (count, body);
    helpers.ask (job, std::min (count - 1, helpers.getSize()));
    job->work();
    helpers.withdraw (job);
    job->waitForEnd();
}
