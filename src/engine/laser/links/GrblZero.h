#pragma once

#include "framework/core/toolkit.h"

#include <atomic>

/** What the user knows of the place that a controller counts from. A controller that restarts takes the head's present
    place as its zero, and whatever opens the port can restart it: a check, a stop, another program. The next job must
    then wait until the user has been told, or it would be burnt beside the frame that was shown. */
struct GrblZero
{
    /** Kept for each port as long as the program runs, since dialogs come and go. */
    static GrblZero& of (const String& portText);

    std::atomic<bool> mayHaveMoved { false }; // it has, if the head is reported to stand there
    std::atomic<bool> isMoveTold { false };   // since the last job or check
};
