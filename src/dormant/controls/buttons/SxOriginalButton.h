#pragma once

#include "framework/widgets/buttons/SxImageButton.h"

/** A button to press and hold. The main component is told when it is pressed, left while held and released, and asks it
    whether it is down. */
class SxOriginalButton : public SxImageButton
{
public:
    explicit SxOriginalButton (const String& name)
        : SxImageButton (name)
    {
    }

    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;

private:
    static void tellMainComponent (SxOriginalButton*);
};
