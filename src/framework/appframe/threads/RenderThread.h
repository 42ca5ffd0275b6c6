#pragma once

#include "framework/core/SxRect.h"
#include "framework/core/toolkit.h"

class GenericAppComponent;

/** Flattens the layer stack for the preview of a plain frame. At most one runs; its end reaches the main component by a
    posted message, which deletes it. WaitForPreview.h tells how edits keep out of its way. */
class RenderThread : public Thread, private AsyncUpdater
{
public:
    /** Starts when the present message has ended, and takes in the areas that are asked for until then. The area may be
        unset, which means all. False when the request is dropped because one has started. */
    static bool start (GenericAppComponent&, const SxRect& area);

    /** Waits for the running thread and drops its result; false when none runs. Before the stack or its pictures
        change. */
    static bool cancel();

    ~RenderThread() override;

private:
    RenderThread (GenericAppComponent&, const SxRect&);
    void handleAsyncUpdate() override;
    void run() override;

    GenericAppComponent& owner;
    SxRect area;
    bool started = false;
    static std::unique_ptr<RenderThread> running;
};
