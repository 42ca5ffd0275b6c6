#pragma once

#include "TestFrame.h"
#include "support/TestView.h"

/** The frame's window for tests of panels. */
class FrameBench : public Frame
{
protected:
    MouseEvent mouseAt (Point<float> place) const { return eventSource.event (place); }

    static void click (Button& button)
    {
        button.triggerClick();
        runMessages (10);
    }

    void pressEscape() const { window->getPeer()->handleKeyPress (KeyPress (KeyPress::escapeKey)); }

    /** The first of that name, at any depth. */
    template <class Type = Button>
    static Type* find (Component& parent, const String& name)
    {
        for (auto* child : parent.getChildren())
            if (auto* found = child->getName() == name ? dynamic_cast<Type*> (child) : find<Type> (*child, name))
                return found;

        return nullptr;
    }

private:
    TestView eventSource;
};
