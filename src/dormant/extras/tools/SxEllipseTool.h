#pragma once

#include "dormant/extras/tools/SingleInputTool.h"
#include "framework/core/SxEllipseShape.h"

/** The owner of an ellipse tool and of its ellipses, which are in pixels of the picture. */
class SxEllipseToolCallback
{
public:
    virtual ~SxEllipseToolCallback() = default;

    /** An edit has ended. */
    virtual void ellipsesChanged() {}

    virtual std::vector<SxEllipseShape>& getEllipses() = 0;
};

/** Selects an ellipse, moves it, and turns and stretches it by the ends of its axes. A click on empty canvas hides or
    shows them all. It needs its callback before anything else. */
class SxEllipseTool : public SingleInputTool
{
public:
    using SingleInputTool::SingleInputTool;

    static constexpr int usualMaxEllipses = 4;

    /** As the only selected one; nothing when the list is full. */
    void addEllipse (const SxEllipseShape&);

    void removeSelectedEllipses (bool allowEmpty);

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;

    SxEllipseToolCallback* ellipseCallback = nullptr;
    bool overlayHidden = false;
    int maxEllipses = usualMaxEllipses;

private:
    /** The first five are the handles. */
    enum DragMode
    {
        topHandle,
        rightHandle,
        bottomHandle,
        leftHandle,
        moving,
        nothingHit,
        selectionChanged
    };

    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;
    void inputInterrupted() override { reportEdit(); }

    std::array<SxPoint, 5> handlesInView (SxEllipseShape) const;
    DragMode findHit (const SxEllipseShape&) const;
    SxEllipseShape* getDraggedEllipse();
    void dragHandle (SxEllipseShape&, const SxPoint& pointer, bool keepProportions) const;
    void reportEdit();

    DragMode dragMode = nothingHit;
    SxPoint lastPressPosition; // in the view
    SxPoint grabOffset;        // from the press to the centre
    SxEllipseShape pressSnapshot;
};
