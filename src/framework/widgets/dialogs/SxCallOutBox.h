#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/GivesWay.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** A bubble with an arrow that holds a panel.

    To show one as a modal panel: construct it, set closeListener, then call beginModal. It closes on Escape, on a click
    outside and when it is no longer on screen; it tells closeListener once and never deletes itself. The listener may
    delete it there.
*/
class SxCallOutBox : public CallOutBox,
                     public SxControlChangedCallback,
                     public ComponentMovementWatcher,
                     public GivesWay
{
public:
    /** The target area is in the parent's coordinates; a null parent puts the box on the desktop. With verticalOnly the
        box stays below or above its target. */
    SxCallOutBox (Component& content, const Rectangle<int>& targetArea, Component* parent, bool verticalOnly);
    ~SxCallOutBox() override;

    /** The main window, or without one the window that the target is in. */
    static Component* findParentFor (Component& target);

    void beginModal();
    void endModal();

    /** Closes the box, as a click outside does. */
    virtual void mouseUpAttemptWhenModal();
    void giveWay() override { mouseUpAttemptWhenModal(); }

    /** Call reposition afterwards. */
    void setArrowSize (float newSize);

    /** Places the box anew, after its arrow or its content has changed. */
    void reposition();
    virtual void updatePosition (const Rectangle<int>& newTargetArea, const Rectangle<int>& newAvailableArea);

    SxControlChangedCallback* closeListener = nullptr;
    float fillAlpha = 1.0f;
    bool closed = false;
    bool swallowsClosingClick = false; /**< the click that closes the box does nothing else */
    bool documentPassThrough = false;  /**< mouse events reach the document view although the box is modal */

    bool keyPressed (const KeyPress&) override;
    bool canModalEventBeSentToComponent (const Component* target) override;
    void inputAttemptWhenModal() override;
    void childBoundsChanged (Component*) override;

    using ComponentMovementWatcher::componentMovedOrResized;
    using ComponentMovementWatcher::componentVisibilityChanged;
    void componentMovedOrResized (bool wasMoved, bool wasResized) override {}
    void componentPeerChanged() override {}
    void componentVisibilityChanged() override;

protected:
    enum class Side
    {
        below,
        right,
        left,
        above
    };

    /** Chooses the side where the box lies nearest to its target and fits; the first of equals. */
    void place (const Rectangle<int>& newTargetArea, const Rectangle<int>& newAvailableArea,
                std::initializer_list<Side> sides);

private:
    Rectangle<int> targetArea, availableArea;
    const bool verticalOnly;
    float arrowSize = 16.0f;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxCallOutBox)
};
