#pragma once

#include "framework/core/toolkit.h"

class SxNamingDialog;

/** Told the name that the user confirmed in a naming dialog; it may be empty. The dialog leaves meanwhile. */
class SxNamingDialogCallback
{
public:
    virtual void nameEntered (String name, SxNamingDialog* dialog) {}

protected:
    ~SxNamingDialogCallback() = default;
};
