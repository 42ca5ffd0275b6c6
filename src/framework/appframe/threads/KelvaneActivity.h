#pragma once

#include "framework/core/toolkit.h"

/** Long jobs that the message thread waits for. A spinner comes up only when a job takes longer than a short while, so
    that quick ones do not flash a box. While it turns, messages, timers and painting go on; a job therefore works on
    copies and never touches components or layers. Message thread only. */
struct KelvaneActivity
{
    /** Returns when the job has ended on its own thread; what the job throws is thrown here. */
    static void run (const String& title, std::function<void()> job, Component& parent, int waitMs = 300);

    /** Returns when the condition, which is asked on another thread, holds. */
    static void waitWithSpinner (const String& title, std::function<bool()> isFinished, Component& parent);
};
