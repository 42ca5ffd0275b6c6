#include "framework/appframe/threads/RenderHiResActivityThread.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/core/SharedHelpers.h"

RenderHiResActivityThread::RenderHiResActivityThread (GenericAppComponent& app)
    : ThreadedActivityWindow ("Rendering...")
    , owner (app)
{
}

RenderHiResActivityThread::~RenderHiResActivityThread() { endThread(); }

void RenderHiResActivityThread::run()
{
    markTimingStart2();
    owner.flattenFullResolution();
    logTimingTotal2 ("Render ");
}
