#include "framework/appframe/application/ModalWindowStacking.h"

#include "framework/platform/WindowOwner.h"

namespace
{
/** A property of a window: the handle for which the window manager was told. */
constexpr auto ownedHandle = "ownedWindowHandle";
}

ModalWindowStacking::ModalWindowStacking (Component& window)
    : mainWindow (window)
{
    Desktop::getInstance().addFocusChangeListener (this);
}

ModalWindowStacking::~ModalWindowStacking() { Desktop::getInstance().removeFocusChangeListener (this); }

// A modal window takes the focus as it comes up.
void ModalWindowStacking::globalFocusChanged (Component* focused)
{
    auto* owner = mainWindow.getWindowHandle();

    for (int i = Component::getNumCurrentlyModalComponents(); owner != nullptr && --i >= 0;)
    {
        auto* window = dynamic_cast<TopLevelWindow*> (Component::getCurrentlyModalComponent (i));

        if (window == nullptr || ! window->isOnDesktop())
            continue;

        auto* handle = window->getWindowHandle();

        if (window->getProperties().set (ownedHandle, (int64) (pointer_sized_int) handle))
            setWindowOwner (handle, owner);

        owner = handle;
    }

    // After a click on the main window's title the keys still belong to the control that had them in the modal one.
    if (auto* window = dynamic_cast<TopLevelWindow*> (Component::getCurrentlyModalComponent()))
        if (window->isOnDesktop() && focused != nullptr && focused->getPeer() != window->getPeer())
            window->getPeer()->grabFocus();
}
