#pragma once

#include "dormant/extras/tools/SingleInputTool.h"
#include "framework/core/SxSegment.h"

/** What the tools for straight lines share. A drag on empty canvas draws a line and a click there hides or shows them
    all; the selected line is moved by an end or as a whole, and has buttons at its middle. The lines, in pixels of the
    picture, belong to the tool's owner. */
class SegmentEditingTool : public SingleInputTool
{
public:
    using SingleInputTool::SingleInputTool;

    /** Tells the owner. */
    virtual void selectSegment (int index) = 0;

    /** Any index outside the list means none. */
    int selectedIndex = 0;

    bool overlayHidden = false;

protected:
    enum class Hit
    {
        firstEnd,
        secondEnd,
        wholeLine,
        deleteButton,
        cloneButton,
        editButton,
        nothing,
        otherLine
    };

    struct LineButton
    {
        Hit kind;
        SxPoint place; // from the line's middle
        const char* pictureName;
    };

    virtual std::vector<SxSegment>& getLines() = 0;
    virtual void appendLine (const SxSegment& line) { getLines().push_back (line); }
    virtual void reportEdit() = 0;

    /** The first that a press is on counts. */
    virtual std::vector<LineButton> getButtons() const = 0;
    virtual void buttonReleased (Hit button) = 0;

    /** Whether a point of the picture holds the selected line as a whole. */
    virtual bool holdsWholeLine (const SxPoint&) const;

    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;
    void inputInterrupted() override;

    int getLastIndex() { return (int) getLines().size() - 1; }
    SxSegment* getSelectedLine();
    float getGrabDistance() const;
    void paintLines (Graphics&);
    static SxSegment lineBetween (const SxPoint& from, const SxPoint& to);
    static bool isRenderingHighResolution();

    /** The selected line as the press found it. */
    SxSegment workSegment;

private:
    Hit findHitOnSelected (const SxPoint& viewPoint);
    Hit selectLineAtPress();
    void dragLine (SxSegment&, const SxPoint& pointer) const;
    void repaintSelected();
    void endGesture (const SxPoint& pointer);
    void paintHandles (Graphics&, const SxPoint& first, const SxPoint& second) const;

    Hit hitKind = Hit::nothing;
    SxPoint pressPoint, lastDragPoint;
    bool dragStarted = false;
};
