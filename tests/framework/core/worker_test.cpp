#include "framework/core/NewestRequestWorker.h"
#include "support/TestLog.h"

#include <gtest/gtest.h>
#include <thread>

namespace
{
/** Its job doubles a number, throws for a negative one, and for 0 runs until it is cancelled or released. */
struct Doubler
{
    int serve (int number, const CancelCallback& cancelled)
    {
        served.push_back (number);
        began.signal();

        if (number < 0)
            throw std::bad_alloc();

        while (number == 0 && ! cancelled() && ! released)
            Thread::sleep (1);

        return 2 * number;
    }

    std::unique_ptr<int> awaitResult()
    {
        while (worker.isBusy())
        {
            if (auto result = worker.takeResult())
                return result;

            ended.wait (10);
        }

        return nullptr;
    }

    std::vector<int> served;
    std::atomic<bool> released { false };
    WaitableEvent began, ended;
    NewestRequestWorker<int, int> worker { "Doubler", [this] (int n, auto& cancelled) { return serve (n, cancelled); },
                                           [this] { ended.signal(); } };
};
} // namespace

TEST (NewestRequestWorker, cancelsTheJobUnderWayAndDropsItsResult)
{
    Doubler doubler;
    doubler.worker.post (0);
    doubler.began.wait();
    doubler.worker.post (4);
    EXPECT_EQ (*doubler.awaitResult(), 8);

    doubler.began.reset();
    doubler.worker.post (0);
    doubler.began.wait();
    doubler.worker.cancel();
    EXPECT_EQ (doubler.awaitResult(), nullptr);
}

TEST (NewestRequestWorker, canLetTheJobUnderWayEnd)
{
    Doubler doubler;
    doubler.worker.post (0);
    doubler.began.wait();
    doubler.worker.postAfterCurrent (1);
    doubler.worker.postAfterCurrent (2);
    EXPECT_FALSE (doubler.ended.wait (20));
    doubler.released = true;

    while (*doubler.awaitResult() != 4)
    {
    }

    EXPECT_EQ (doubler.served, (std::vector<int> { 0, 2 }));
}

TEST (NewestRequestWorker, outlivesAnException)
{
    const TestLog log;
    Doubler doubler;
    doubler.worker.post (-1);
    EXPECT_EQ (doubler.awaitResult(), nullptr);
    EXPECT_EQ (log.getText(), "Doubler: std::bad_alloc");
    doubler.worker.post (3);
    EXPECT_EQ (*doubler.awaitResult(), 6);
}

TEST (NewestRequestWorker, neverHandsOutAnOlderResultAndEndsAtAnyMoment)
{
    Random random (1);

    for (int round = 0; round < 50; ++round)
    {
        Doubler doubler;

        for (int number = 1; number < 40; ++number)
        {
            doubler.worker.post (number);
            std::this_thread::sleep_for (std::chrono::microseconds (random.nextInt (100)));

            if (random.nextInt (4) == 0)
                doubler.worker.cancel();

            const auto result = doubler.worker.takeResult();
            ASSERT_TRUE (result == nullptr || *result == 2 * number);
        }

        doubler.worker.post (0);
    }
}
