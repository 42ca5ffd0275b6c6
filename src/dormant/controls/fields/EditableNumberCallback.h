#pragma once

#include "framework/core/toolkit.h"

/** Told the text that the user typed into a number field, and its value within the field's range. */
class EditableNumberCallback
{
public:
    virtual ~EditableNumberCallback() = default;
    virtual void numberReturnPressed (String text, int value) {}
    virtual void numberFocusLost (String text, int value) {}
};
