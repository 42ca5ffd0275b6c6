#pragma once

#include "dormant/extras/tools/SegmentEditingTool.h"

/** The owner of a segment tool and of its lines. */
class SxSegmentToolCallback
{
public:
    virtual ~SxSegmentToolCallback() = default;

    virtual std::vector<SxSegment>& getSegments() = 0;

    /** An edit has ended; the index is the selected one, -1 when no line is left. */
    virtual void segmentChanged (int index) = 0;
    virtual void segmentSelected (int index) = 0;
};

/** Draws, moves and deletes plain straight lines. */
class SxSegmentTool : public SegmentEditingTool
{
public:
    SxSegmentTool (const String& name, const Image& normal, const Image& over, const Image& down,
                   SxSegmentToolCallback*);

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;
    bool canvasKeyPressed (const KeyPress&) override;

    void selectSegment (int index) override;
    virtual void notifySegmentChanged();

    // Both select the last line, and report a change but no selection.
    virtual void addSegment (const SxPoint& from, const SxPoint& to);
    virtual void deleteSelectedSegment();

    SxSegmentToolCallback* segmentCallback;
    int& selectedSegment = selectedIndex;
    bool& segmentsHidden = overlayHidden;

    /** Without it hidden lines are still drawn; they only cannot be touched. */
    bool hideToggleEnabled = false;

    bool drawDuringHighResolution = false;

private:
    std::vector<SxSegment>& getLines() override;
    void reportEdit() override { notifySegmentChanged(); }
    std::vector<LineButton> getButtons() const override;
    void buttonReleased (Hit) override;
    void eraseSelected();

    std::vector<SxSegment> unownedLines; // stand in while there is no owner
};
