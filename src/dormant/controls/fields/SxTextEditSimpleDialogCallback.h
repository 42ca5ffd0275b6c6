#pragma once

#include "framework/core/toolkit.h"

/** Told the edited text when the user presses Ok, before the dialog slides away. */
class SxTextEditSimpleDialogCallback
{
public:
    virtual void textEditDone (String text, Component* dialog) = 0;

protected:
    ~SxTextEditSimpleDialogCallback() = default;
};
