#pragma once

#include "dormant/controls/fields/EditableNumber.h"

/** The same field for showing a number only. */
class NonEditableNumber : public EditableNumber
{
public:
    using EditableNumber::EditableNumber;
    void mouseUp (const MouseEvent&) override {}
};
