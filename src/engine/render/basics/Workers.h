#pragma once

#include "framework/core/Parallel.h"

namespace KelvaneAssemblyRender
{
/** The threads that work on one scene, and the caller's way of stopping them. */
struct Workers
{
    CancelCallback cancelled;
    int maxThreads = 0; // 0 for one on each core

    void throwIfCancelled() const { ::throwIfCancelled (cancelled); }

    /** A parallelFor that asks before each call whether it is still wanted. */
    void forEach (int count, const std::function<void (int)>& body) const;
};
}
