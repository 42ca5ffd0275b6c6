#include "dormant/extras/tools/SxClickTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/widgets/host/DocumentHost.h"

SxClickTool::SxClickTool (const String& name, const Image& normal, const Image& over, const Image& down,
                          SxClickToolCallback* callback)
    : SxTool (name, normal, over, down)
    , clickCallback (callback)
{
}

void SxClickTool::canvasMouseDown (const MouseEvent& event)
{
    gestureEnded = false;
    SxTool::canvasMouseDown (event);
}

void SxClickTool::canvasMouseUp (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    if (! documentView->getActiveMouseEvents().empty())
    {
        SxTool::canvasMouseUp (event);
        gestureEnded = true;
    }
    else if (! gestureEnded && clickCallback != nullptr)
    {
        clickCallback->clicked (this, documentView->viewToImage (viewPointOf (event)), event.mods.isShiftDown());
    }
}
