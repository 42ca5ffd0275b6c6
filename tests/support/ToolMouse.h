#pragma once

#include "support/TestView.h"

/** The left mouse button over a tool's view: a base for test fixtures, which hold the two. */
template <typename Tool>
class ToolMouse
{
public:
    ToolMouse (TestView& viewToPress, Tool& toolToUse)
        : pressedView (viewToPress)
        , usedTool (toolToUse)
    {
    }

    void press (Point<float> place, int modifiers = 0)
    {
        hasMoved = false;
        pressedView.pressed = { place };
        usedTool.canvasMouseDown (event (place, modifiers));
    }

    void drag (Point<float> place, int modifiers = 0)
    {
        hasMoved = true;
        usedTool.canvasMouseDrag (event (place, modifiers));
    }

    void release (Point<float> place, int modifiers = 0)
    {
        pressedView.pressed.clear();
        usedTool.canvasMouseUp (pressedView.event (place, modifiers, hasMoved));
    }

    void click (Point<float> place, int modifiers = 0)
    {
        press (place, modifiers);
        release (place, modifiers);
    }

    void dragFromTo (Point<float> from, Point<float> to, int modifiers = 0)
    {
        press (from, modifiers);
        drag ((from + to) / 2.0f, modifiers);
        drag (to, modifiers);
        release (to, modifiers);
    }

private:
    MouseEvent event (Point<float> place, int modifiers) const
    {
        return pressedView.event (place, ModifierKeys::leftButtonModifier | modifiers, hasMoved);
    }

    TestView& pressedView;
    Tool& usedTool;
    bool hasMoved = false;
};
