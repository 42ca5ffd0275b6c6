#pragma once

#include "framework/widgets/buttons/SxImageButton.h"

/** Adds a dialog's picture button (97 x 31) with its caption: blue for the one that confirms, dark for the others. */
SxImageButton* addDialogButton (Component& parent, const String& name, const String& captionName, const String& caption,
                                bool confirms);

/** Shows a picture at 90 % until the mouse is over the button, and another one while it is pressed. */
void setDialogButtonPictures (SxImageButton&, const Image& normal, const Image& down);
