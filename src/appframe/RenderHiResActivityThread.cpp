#include "appframe/RenderHiResActivityThread.h"

#include "appframe/GenericAppComponent.h"

RenderHiResActivityThread::RenderHiResActivityThread (GenericAppComponent& app)
    : ThreadedActivityWindow ("Rendering...")
    , owner (app)
{
}

RenderHiResActivityThread::~RenderHiResActivityThread() { endThread(); }

void RenderHiResActivityThread::run() { owner.flattenFullResolution(); }
