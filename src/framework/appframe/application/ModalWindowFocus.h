#pragma once

#include "framework/core/toolkit.h"

/** Keeps the keyboard in the modal window that is open. After a click on the main window's title the keys would
   otherwise go on to the control that had them before. */
class ModalWindowFocus : private FocusChangeListener
{
public:
    ModalWindowFocus();
    ~ModalWindowFocus() override;

private:
    void globalFocusChanged (Component*) override;
};
