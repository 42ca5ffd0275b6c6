#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

/** Thrown inside the vectoriser to end a call early; it never leaves the call. */
struct TraceStopped
{
    String message; // for the user; empty when the caller has cancelled
};

inline void stopIfCancelled (const CancelCallback& cancelled)
{
    if (cancelled && cancelled())
        throw TraceStopped {};
}
