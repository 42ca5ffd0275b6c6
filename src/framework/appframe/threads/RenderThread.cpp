#include "framework/appframe/threads/RenderThread.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/core/ExpandBounds.h"
#include "framework/core/SharedHelpers.h"
#include "framework/platform/SxGpuOpenGLESContext.h"
#include "framework/layers/LayerManager.h"
#include "framework/widgets/host/WaitForPreview.h"

std::unique_ptr<RenderThread> RenderThread::running;

RenderThread::RenderThread (GenericAppComponent& app, const SxRect& areaToRender)
    : Thread ("Rendering...")
    , owner (app)
    , area (areaToRender)
{
}

RenderThread::~RenderThread()
{
    waitForThreadToExit (-1);
    setPreviewThread (nullptr);
}

bool RenderThread::start (GenericAppComponent& app, const SxRect& area)
{
    if (running == nullptr)
    {
        running.reset (new RenderThread (app, area));
        running->triggerAsyncUpdate();
        return true;
    }

    if (running->started)
        return false;

    if (area.isUnset() || running->area.isUnset())
        running->area = kUnsetRect;
    else
        expandBounds (running->area, area);

    return true;
}

void RenderThread::handleAsyncUpdate()
{
    SxGpuOpenGLESContext::getInstance().resetContext();
    started = true;
    setPreviewThread (this);
    markTimingStart2();
    startThread();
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
            if (running.get() != thread || ! thread->started)
                return;

            auto& app = thread->owner;
            app.renderWorkingImageNow();
            logTimingTotal2 ("Render ");
            app.removeActivityContainer();
            app.previewPending = false;
            running = nullptr;
            app.onRenderComplete();
        });
}
