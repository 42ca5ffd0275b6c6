#pragma once

#include "framework/appframe/threads/ThreadedActivityWindow.h"

class SelectiveMaskWizard;

/** Has the document view drawn anew; any thread may post one. */
class RepaintMaskCallback : public CallbackMessage
{
public:
    void messageCallback() override;
};

/** One render of a wizard's mask, behind the busy overlay. */
class SelectiveMaskRenderThread : public ThreadedActivityWindow
{
public:
    explicit SelectiveMaskRenderThread (SelectiveMaskWizard&);
    ~SelectiveMaskRenderThread() override { endThread(); }

    void run() override;

private:
    SelectiveMaskWizard& wizard;
};
