#pragma once

#include "framework/widgets/dialogs/SxNamingDialogCallback.h"
#include "framework/widgets/dialogs/TextEntryDialog.h"

/** Asks for a short name. Create one with new; it deletes itself, after the owner was told the confirmed name. */
class SxNamingDialog : public TextEntryDialog
{
public:
    /** Appears in the main component unless another one is given. */
    SxNamingDialog (const String& name, SxNamingDialogCallback* owner, const String& prompt,
                    Component* hostComponent = nullptr, const String& proposed = {});

private:
    void textConfirmed (const String& name) override;

    SxNamingDialogCallback* owner; /**< not owned */
};
