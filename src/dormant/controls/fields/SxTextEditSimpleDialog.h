#pragma once

#include "dormant/controls/fields/SxTextEditSimpleDialogCallback.h"
#include "framework/widgets/dialogs/TextEntryDialog.h"
#include "framework/widgets/looks/SxScrollerLookAndFeel.h"

/** Lets the user edit a text, such as that of a speech bubble. Create one with new; it deletes itself. */
class SxTextEditSimpleDialog : public TextEntryDialog
{
public:
    /** The owner may be null; one that goes before the dialog has closed deletes the dialog. */
    SxTextEditSimpleDialog (const String& name, SxTextEditSimpleDialogCallback* owner, const String& text, const Font&,
                            bool multiLine);
    ~SxTextEditSimpleDialog() override;

    /** Does nothing while the dialog is moving. */
    void buttonClicked (Button*) override;

private:
    void textConfirmed (const String&) override {} // the owner was told at the click

    SxTextEditSimpleDialogCallback* owner;
    SxScrollerLookAndFeel look;
};
