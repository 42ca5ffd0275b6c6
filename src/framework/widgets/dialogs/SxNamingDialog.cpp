#include "framework/widgets/dialogs/SxNamingDialog.h"

#include "framework/widgets/fields/Caption.h"

SxNamingDialog::SxNamingDialog (const String& name, SxNamingDialogCallback* callback, const String& prompt,
                                Component* hostComponent, const String& proposed)
    : TextEntryDialog (name, hostComponent, "(parent.width / 2) - (width / 2), -151, left+400, top+150",
                       "parent.width / 2 - (width / 2), 60, left+220, top+25")
    , owner (callback)
{
    addCaption (*this, "savePresetLabel", prompt,
                "parent.width * 0.5 - 95, parent.height * 0.3 - 12, left+190, top+23");
    entry->setInputRestrictions (30, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_- ");
    entry->setText (proposed);
    entry->selectAll();
    slideIn();
}

void SxNamingDialog::textConfirmed (const String& name)
{
    if (owner != nullptr)
        owner->nameEntered (name, this);
}
