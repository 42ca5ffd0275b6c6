#include "framework/appframe/application/KeyboardNavigation.h"

#include "framework/appframe/application/FocusRing.h"

namespace
{
template <class... Types>
bool isOneOf (const Component* component)
{
    return (... || (dynamic_cast<const Types*> (component) != nullptr));
}

/** The topmost modal panel around the component, or else its window. */
Component& getDialogAround (Component& component)
{
    auto* modal = Component::getCurrentlyModalComponent();
    auto& window = *component.getTopLevelComponent();
    return window.isParentOf (modal) ? *modal : window;
}

void moveFocusWithin (Component& dialog, Component* from, bool forwards)
{
    // Without this the toolkit tries the blocked control behind a dialog's last one, and stays where it is.
    const Component::SafePointer<Component> stillThere (&dialog);
    dialog.setFocusContainerType (Component::FocusContainerType::keyboardFocusContainer);
    const auto stops = KeyboardFocusTraverser().getAllComponents (&dialog);

    // From the dialog itself the way to its first control leads round from its last one.
    if (! dialog.isParentOf (from) && ! stops.empty())
        from = forwards ? stops.back() : stops.front();

    for (auto tries = stops.size(); tries > 0; --tries)
    {
        from->moveKeyboardFocusToSibling (forwards);
        from = Component::getCurrentlyFocusedComponent();

        // A scroller is no stop: it follows the controls in it.
        if (! isOneOf<Viewport> (from))
            break;
    }

    if (stillThere != nullptr)
        dialog.setFocusContainerType (Component::FocusContainerType::none);
}

void scrollIntoSight (Component& control)
{
    constexpr int margin = 20; // for a caption

    for (auto* view = control.findParentComponentOfClass<Viewport>(); view != nullptr;
         view = view->findParentComponentOfClass<Viewport>())
        if (auto* content = view->getViewedComponent())
        {
            const auto area = content->getLocalArea (&control, control.getLocalBounds()).expanded (margin);
            const auto seen = view->getViewArea();
            view->setViewPosition (jmin (jmax (seen.getX(), area.getRight() - seen.getWidth()), area.getX()),
                                   jmin (jmax (seen.getY(), area.getBottom() - seen.getHeight()), area.getY()));
        }
}
}

KeyboardNavigation::KeyboardNavigation (Component& windowToServe)
    : mainWindow (windowToServe)
{
    Desktop::getInstance().addFocusChangeListener (this);
}

KeyboardNavigation::~KeyboardNavigation()
{
    Desktop::getInstance().removeFocusChangeListener (this);
    follow (nullptr);
    listenTo (nullptr);
}

void KeyboardNavigation::globalFocusChanged (Component* focused) { follow (focused); }

void KeyboardNavigation::listenTo (Component* newWindow)
{
    if (window != nullptr)
    {
        window->removeKeyListener (this);
        window->removeMouseListener (this);
    }

    window = newWindow;

    if (window != nullptr)
    {
        window->addKeyListener (this);
        window->addMouseListener (this, true);
    }
}

void KeyboardNavigation::follow (Component* focused)
{
    ring = nullptr;

    if (control != nullptr && control != window)
        control->removeKeyListener (this);

    // A button that disables itself leaves the focus with nobody, and Tab goes on from there.
    if (focused == nullptr)
        return;

    if (focused->getTopLevelComponent() != window)
        listenTo (focused->getTopLevelComponent());

    control = focused;

    // Neither a dialog as a whole nor what fills the main window is marked.
    if (focused == &getDialogAround (*focused) || focused->getParentComponent() == &mainWindow)
        return;

    if (isOneOf<Button, ComboBox> (focused) && (isKeyboardInUse || window != &mainWindow))
        focused->addKeyListener (this);

    // Fields and sliders have marks of their own.
    if (isKeyboardInUse && ! isOneOf<TextEditor, Slider> (focused))
        ring = std::make_unique<FocusRing> (*focused);
}

bool KeyboardNavigation::keyPressed (const KeyPress& key, Component* listenedTo)
{
    if (listenedTo != window)
        return key == KeyPress::spaceKey && listenedTo->keyPressed (KeyPress (KeyPress::returnKey));

    if (! key.isKeyCode (KeyPress::tabKey))
        return false;

    isKeyboardInUse = true;
    auto* focused = Component::getCurrentlyFocusedComponent();
    moveFocusWithin (getDialogAround (*window), focused != nullptr ? focused : control.getComponent(),
                     ! key.getModifiers().isShiftDown());
    focused = Component::getCurrentlyFocusedComponent();

    if (focused != nullptr)
        scrollIntoSight (*focused);

    follow (focused); // the toolkit's notice may come after the next key
    return true;
}

void KeyboardNavigation::mouseDown (const MouseEvent& event)
{
    // A press beside the controls of a panel gives the keys to the first of them, which Return would then press.
    auto* focused = Component::getCurrentlyFocusedComponent();

    if (isOneOf<Button> (focused) && focused != event.eventComponent && &getDialogAround (*focused) == &mainWindow)
        mainWindow.grabKeyboardFocus();

    if (std::exchange (isKeyboardInUse, false))
        follow (Component::getCurrentlyFocusedComponent());
}
