#include "dormant/extras/selectivemask/SelectiveMaskRenderThread.h"

#include "dormant/extras/selectivemask/SelectiveMaskWizard.h"
#include "framework/tools/RepaintRegisteredView.h"

void RepaintMaskCallback::messageCallback() { repaintRegisteredView(); }

SelectiveMaskRenderThread::SelectiveMaskRenderThread (SelectiveMaskWizard& wizardToRender)
    : ThreadedActivityWindow ("Rendering...")
    , wizard (wizardToRender)
{
}

void SelectiveMaskRenderThread::run()
{
    wizard.renderMask();
    (new RepaintMaskCallback())->post();
}
