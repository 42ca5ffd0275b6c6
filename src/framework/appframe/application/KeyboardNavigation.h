#pragma once

#include "framework/core/toolkit.h"

class FocusRing;

/** Working without a mouse, in the main window and in every box and chooser: Tab goes round the controls of the topmost
    dialog and scrolls them into sight, a ring shows which one has the keys, and Space presses it. From a mouse press
    until the next Tab there is no ring, and in the main window Space is left to the canvas. */
class KeyboardNavigation : private FocusChangeListener, private KeyListener, private MouseListener
{
public:
    explicit KeyboardNavigation (Component& mainWindow);
    ~KeyboardNavigation() override;

private:
    void globalFocusChanged (Component*) override;
    bool keyPressed (const KeyPress&, Component* listenedTo) override;
    void mouseDown (const MouseEvent&) override;

    void listenTo (Component* window);
    void follow (Component* focused);

    Component& mainWindow;
    Component::SafePointer<Component> window, control; // that had the focus last
    std::unique_ptr<FocusRing> ring;
    bool isKeyboardInUse = false;
};
