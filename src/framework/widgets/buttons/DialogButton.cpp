#include "framework/widgets/buttons/DialogButton.h"

#include "framework/core/Resources.h"
#include "framework/widgets/fields/Caption.h"

void setDialogButtonPictures (SxImageButton& button, const Image& normal, const Image& down)
{
    button.setImages (false, true, true, normal, 0.9f, {}, normal, 1.0f, {}, down, 1.0f, {});
}

SxImageButton* addDialogButton (Component& parent, const String& name, const String& captionName, const String& caption,
                                bool confirms)
{
    auto* button = new SxImageButton (name);
    button->setTitle (caption);
    button->setSize (97, 31);
    setDialogButtonPictures (*button, getInterfaceImage (confirms ? "butn_blu-dialog-r" : "butn_blk-dialog-r"),
                             getInterfaceImage ("butn_blu-dialog-r-down"));
    parent.addAndMakeVisible (button);
    addCaption (*button, captionName, caption,
                "parent.width * 0.5 - 95, parent.height * 0.5 - 12, left + 190, top + 23");
    return button;
}
