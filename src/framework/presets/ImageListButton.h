#pragma once

#include "framework/widgets/buttons/SxImageButton.h"

/** An item of a picture list that shows its picture enlarged in a call-out box while the mouse rests on it. At most one
    such box is open in the program. */
class ImageListButton : public SxImageButton, private MultiTimer
{
public:
    explicit ImageListButton (const String& name);
    ~ImageListButton() override;

    void mouseEnter (const MouseEvent&) override;
    void mouseExit (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;

private:
    void timerCallback (int timerId) override;
};
