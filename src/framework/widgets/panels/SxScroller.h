#pragma once

#include "framework/core/toolkit.h"

class SxScroller;
class SxScrollerLookAndFeel;

/** Told after every scroll of a view. */
class SxScrollerCallback
{
public:
    virtual ~SxScrollerCallback() = default;
    virtual void scrollerVisibleAreaChanged (SxScroller*) {}
};

/** A viewport with slim scroll bars that also scrolls by dragging its content.

    For drags that begin on nested controls the owner makes the scroller a mouse listener of the content:
    content->addMouseListener (scroller, true).
*/
class SxScroller : public Viewport, public MultiTimer
{
public:
    explicit SxScroller (const String& name);
    ~SxScroller() override;

    /** Moves the view to a position over 400 ms. An axis with its keep flag set stays.
        False when nothing would move. */
    bool scrollToAnimated (Point<int> target, bool keepX, bool keepY);

    bool dragScrollsHorizontally = true; /**< the one axis along which drags scroll */
    bool dragScrollEnabled = true;
    bool dragged = false; /**< the present or last press became a scroll: owners then ignore a button's click */
    bool wheelScrollsHorizontally = false;
    SxScrollerCallback* callback = nullptr;

    void visibleAreaChanged (const Rectangle<int>&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseWheelMove (const MouseEvent&, const MouseWheelDetails&) override;
    void timerCallback (int timerID) override;

private:
    Point<int> furthestPosition() const;

    std::unique_ptr<SxScrollerLookAndFeel> look;
    Point<int> pressPosition, viewAtPress; // screen, content
    bool pressScrolls = false;
    Point<int> animationStart, animationEnd;
    uint32 animationStartTime = 0;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxScroller)
};
