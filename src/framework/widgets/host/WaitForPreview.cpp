#include "framework/widgets/host/WaitForPreview.h"

static std::atomic<const Thread*> previewThread { nullptr };

void waitForPreview()
{
    if (auto* thread = previewThread.load(); thread != nullptr && MessageManager::existsAndIsCurrentThread())
        thread->waitForThreadToExit (-1);
}

void setPreviewThread (const Thread* thread) { previewThread = thread; }
