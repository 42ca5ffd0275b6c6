#include "framework/appframe/threads/RenderHiResActivityThread.h"

#include "framework/appframe/GenericAppComponent.h"

RenderHiResActivityThread::RenderHiResActivityThread (GenericAppComponent& app)
    : ThreadedActivityWindow ("Rendering...")
    , owner (app)
{
}

RenderHiResActivityThread::~RenderHiResActivityThread() { endThread(); }

void RenderHiResActivityThread::run() { owner.flattenFullResolution(); }
