#pragma once

#include "framework/appframe/threads/ThreadedActivityWindow.h"

class GenericAppComponent;

/** Renders the document at full size behind the busy overlay. Whoever makes it has switched the layers to the original
    before and switches them back afterwards. */
class RenderHiResActivityThread : public ThreadedActivityWindow
{
public:
    explicit RenderHiResActivityThread (GenericAppComponent&);
    ~RenderHiResActivityThread() override;

private:
    void run() override;

    GenericAppComponent& owner;
};
