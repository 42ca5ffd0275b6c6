#pragma once

#include "framework/widgets/base/SxComponent.h"

class EaseComponentAnimator;
class SxLayoutController;
class SxScroller;

/** A scrolling column of controls, one below the other.

    Every adding operation also registers the control, so that one updateComponent on the column refreshes them all.
   None lays the column out: call layoutControls after the last. The flag keepsBounds lets a control keep its own
   horizontal bounds; others get the column's width.
*/
class SxLayoutComponent : public SxComponent
{
public:
    /** With fullWidth no room is kept for a scroll bar; without showScrollBar the user cannot scroll at all. */
    SxLayoutComponent (bool fullWidth, bool showScrollBar);
    ~SxLayoutComponent() override;

    /** Sizes the content to the scroller's width and the controls' height. */
    virtual void layoutScroller();
    /** Shows and hides controls by the controller's list, animated. */
    virtual void switchLayout (int milliseconds, bool layOutAgain);
    /** Deletes all controls and starts anew: the gap between controls and the space above the first. */
    virtual void resetContent (int spacing, int topMargin);
    /** Places all controls and sizes the content to them. */
    virtual void layoutControls();
    /** Sizes the content after a control changed its height. */
    virtual void relayout();

    virtual void addControl (Component* control, bool keepsBounds);
    /** Takes a control off the column; it stays a child and is not deleted. */
    virtual void removeControl (Component* control);
    virtual void addSxComponent (SxComponent* control, bool keepsBounds);
    virtual void addControlPair (Component* left, Component* right, bool keepsBounds);
    virtual void insertControl (Component* control, Component* after, bool keepsBounds);
    virtual void insertControlBefore (Component* control, Component* before, bool keepsBounds);
    virtual void addControlAtTop (Component* control, bool keepsBounds);
    virtual void clearControls();
    virtual void setControlTopSpace (Component* control, int pixels);
    virtual void setControlBottomSpace (Component* control, int pixels);

    /** Registers the child for refreshes and adds it to the column itself, outside the scrolled content. */
    void addAndMakeVisible (Component* child, int zOrder = -1);
    void addAndMakeVisible (Component& child, int zOrder = -1);

    /** Refreshes every registered control, in order and as often as it was registered. */
    void updateComponent() override;

    bool fullWidth;
    SxLayoutController* controller = nullptr; /**< holds the controls; child of inner */
    SxScroller* scroller = nullptr;
    SxComponent* inner = nullptr; /**< the scrolled content */
    bool showScrollBar;

    void paint (Graphics&) override {}
    void resized() override {}
    void childBoundsChanged (Component*) override;
    void mouseDown (const MouseEvent&) override {}
    void mouseDrag (const MouseEvent&) override {}
    void mouseUp (const MouseEvent&) override {}

protected:
    /** Makes updateComponent refresh the control, when it can be refreshed. */
    void registerControl (Component* control);

private:
    std::unique_ptr<EaseComponentAnimator> animator;
    std::vector<Component::SafePointer<Component>> registered;
    int laidOutWidth = 0;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxLayoutComponent)
};
