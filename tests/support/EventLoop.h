#pragma once

#include "framework/core/toolkit.h"

// How tests on the message thread wait. Neither depends on how fast the machine is.

/** Lets events, timers and animations run for a while. What is due by then has happened, since the time is that of a
    timer that waits its turn like every other. */
inline void runFor (int milliseconds)
{
    struct Clock : Timer
    {
        void timerCallback() override { passed += getTimerInterval(); }
        int passed = 0;
    } clock;

    clock.startTimer (5);

    while (clock.passed <= milliseconds && ! MessageManager::getInstance()->hasStopMessageBeenSent())
        MessageManager::getInstance()->runDispatchLoopUntil (1);
}

/** Runs events until the condition holds; false when it does not within the time. */
inline bool waitUntil (const std::function<bool()>& condition, int milliseconds = 30000)
{
    for (const auto start = Time::getMillisecondCounter(); ! condition();)
    {
        if (Time::getMillisecondCounter() - start > (uint32) milliseconds)
            return false;

        MessageManager::getInstance()->runDispatchLoopUntil (1);
    }

    return true;
}
