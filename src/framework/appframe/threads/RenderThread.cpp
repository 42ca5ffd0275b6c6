#include "framework/appframe/threads/RenderThread.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/platform/SxGpuOpenGLESContext.h"
#include "framework/layers/LayerManager.h"

std::unique_ptr<RenderThread> RenderThread::running;

RenderThread::RenderThread (GenericAppComponent& app, const SxRect& areaToRender)
    : Thread ("Rendering...")
    , owner (app)
    , area (areaToRender)
{
}

RenderThread::~RenderThread() { waitForThreadToExit (-1); }

void RenderThread::start (GenericAppComponent& app, const SxRect& area)
{
    if (running != nullptr)
        return;

    SxGpuOpenGLESContext::getInstance().resetContext();
    running.reset (new RenderThread (app, area));
    running->startThread();
}

bool RenderThread::cancel()
{
    const bool wasRunning = running != nullptr;
    running = nullptr;
    return wasRunning;
}

void RenderThread::run()
{
    owner.layerManager->flatten (area.isUnset() ? nullptr : &area);

    MessageManager::callAsync (
        [thread = this]
        {
            // Another one may have taken its place meanwhile.
            if (running.get() != thread)
                return;

            auto& app = thread->owner;
            app.renderWorkingImageNow();
            app.removeActivityContainer();
            app.previewPending = false;
            running = nullptr;
            app.onRenderComplete();
        });
}
