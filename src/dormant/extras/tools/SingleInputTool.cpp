#include "dormant/extras/tools/SingleInputTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/widgets/host/DocumentHost.h"

size_t SingleInputTool::countInputs() const
{
    return documentView != nullptr ? documentView->getActiveMouseEvents().size() : 0;
}

SxPoint SingleInputTool::imagePointOf (const MouseEvent& event) const
{
    return documentView->viewToImage (viewPointOf (event));
}

void SingleInputTool::interrupt()
{
    if (std::exchange (pressActive, false))
    {
        inputInterrupted();
        repaintCanvas();
    }
}

void SingleInputTool::setActive (bool on)
{
    if (! on)
    {
        interrupt();
        pinchActive = false;
    }

    SxTool::setActive (on);
}

void SingleInputTool::canvasMouseDown (const MouseEvent& event)
{
    if (const auto inputs = countInputs(); inputs == 2)
    {
        pinchActive = true;
        interrupt();
        SxTool::canvasMouseDown (event);
    }
    else if (inputs == 1 && ! pinchActive)
    {
        pressActive = true;
        inputPressed (event);
    }
}

void SingleInputTool::canvasMouseDrag (const MouseEvent& event)
{
    if (const auto inputs = countInputs(); inputs == 2)
        SxTool::canvasMouseDrag (event);
    else if (inputs == 1 && pressActive)
        inputDragged (event);
}

void SingleInputTool::canvasMouseUp (const MouseEvent& event)
{
    if (const auto inputs = countInputs(); inputs == 1)
    {
        SxTool::canvasMouseUp (event);
    }
    else if (inputs == 0)
    {
        pinchActive = false;

        if (std::exchange (pressActive, false))
            inputReleased (event);
    }
}
