#pragma once

#include "framework/core/toolkit.h"

/** Keeps every modal window, whoever opens it, above the main window and above the modal windows before it. The toolkit
    gives its boxes and choosers no owner, and one that falls behind makes the program look frozen. */
class ModalWindowStacking : private FocusChangeListener
{
public:
    explicit ModalWindowStacking (Component& mainWindow);
    ~ModalWindowStacking() override;

private:
    void globalFocusChanged (Component*) override;

    Component& mainWindow;
};
