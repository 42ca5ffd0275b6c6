#pragma once

#include "framework/core/SxRect.h"
#include "framework/core/toolkit.h"

class GenericAppComponent;

/** Flattens the layer stack for the preview of a plain frame. At most one runs; its end reaches the main component by a
    posted message, which deletes it. */
class RenderThread : public Thread
{
public:
    /** Starts at once. The area may be unset, which means all. */
    static void start (GenericAppComponent&, const SxRect& area);

    static bool isOneRunning() { return running != nullptr; }

    /** Waits for the running thread and drops its result; false when none runs. Before the stack or its pictures
        change. */
    static bool cancel();

    ~RenderThread() override;

private:
    RenderThread (GenericAppComponent&, const SxRect&);
    void run() override;

    GenericAppComponent& owner;
    const SxRect area;
    static std::unique_ptr<RenderThread> running;
};
