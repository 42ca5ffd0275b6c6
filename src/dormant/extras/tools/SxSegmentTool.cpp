#include "dormant/extras/tools/SxSegmentTool.h"

#include "dormant/extras/tools/HandleButtons.h"

SxSegmentTool::SxSegmentTool (const String& name, const Image& normal, const Image& over, const Image& down,
                              SxSegmentToolCallback* callback)
    : SegmentEditingTool (name, normal, over, down)
    , segmentCallback (callback)
{
}

std::vector<SxSegment>& SxSegmentTool::getLines()
{
    return segmentCallback != nullptr ? segmentCallback->getSegments() : unownedLines;
}

std::vector<SxSegmentTool::LineButton> SxSegmentTool::getButtons() const
{
    return { { Hit::deleteButton, HandleButtons::above, "butn_close" } };
}

void SxSegmentTool::setActive (bool on)
{
    SegmentEditingTool::setActive (on);

    if (! on)
        return;

    segmentsHidden = false;

    if (getSelectedLine() == nullptr)
        selectedSegment = getLastIndex();
}

void SxSegmentTool::paintOverlay (Graphics& g, const SxRect&)
{
    if ((drawDuringHighResolution || ! isRenderingHighResolution()) && ! (segmentsHidden && hideToggleEnabled))
        paintLines (g);
}

void SxSegmentTool::selectSegment (int index)
{
    selectedSegment = index;

    if (segmentCallback != nullptr)
        segmentCallback->segmentSelected (index);
}

void SxSegmentTool::notifySegmentChanged()
{
    if (segmentCallback != nullptr)
        segmentCallback->segmentChanged (selectedSegment);
}

void SxSegmentTool::addSegment (const SxPoint& from, const SxPoint& to)
{
    if (segmentCallback == nullptr)
        return;

    appendLine (lineBetween (from, to));
    selectedSegment = getLastIndex();
    notifySegmentChanged();
    repaintCanvas();
}

void SxSegmentTool::eraseSelected()
{
    if (getSelectedLine() != nullptr)
        getLines().erase (getLines().begin() + selectedSegment);

    selectedSegment = getLastIndex();
    repaintCanvas();
}

void SxSegmentTool::deleteSelectedSegment()
{
    eraseSelected();
    notifySegmentChanged();
}

void SxSegmentTool::buttonReleased (Hit)
{
    eraseSelected();
    selectSegment (getLastIndex());
    notifySegmentChanged();
}

bool SxSegmentTool::canvasKeyPressed (const KeyPress& key)
{
    const bool deletes = key.isKeyCode (KeyPress::deleteKey) || key.isKeyCode (KeyPress::backspaceKey);

    if (deletes && ! segmentsHidden && getSelectedLine() != nullptr)
    {
        pressActive = false; // a drag must not go on with the line that is selected next
        inputInterrupted();
        buttonReleased (Hit::deleteButton);
    }

    return false;
}
