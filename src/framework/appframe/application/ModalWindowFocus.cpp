#include "framework/appframe/application/ModalWindowFocus.h"

ModalWindowFocus::ModalWindowFocus() { Desktop::getInstance().addFocusChangeListener (this); }

ModalWindowFocus::~ModalWindowFocus() { Desktop::getInstance().removeFocusChangeListener (this); }

void ModalWindowFocus::globalFocusChanged (Component* focused)
{
    if (auto* window = dynamic_cast<TopLevelWindow*> (Component::getCurrentlyModalComponent()))
        if (window->isOnDesktop() && focused != nullptr && focused->getPeer() != window->getPeer())
            window->getPeer()->grabFocus();
}
