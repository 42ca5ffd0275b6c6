#pragma once

#include "framework/core/Parallel.h"

#include <cstdint>

/** How much work the building of one job has been, and how long its text has become. */
struct JobLimits
{
    CancelCallback cancel;
    std::int64_t preparedSegments = 0;
    std::int64_t lines = 0, bytes = 0;

    /** Throws std::runtime_error with a sentence for the user when the job is cancelled or has grown too large. */
    void checkLimits() const;
};
