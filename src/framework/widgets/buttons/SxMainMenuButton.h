#pragma once

#include "framework/widgets/buttons/SxImageButton.h"

/** An icon in the top bar of the main window, lit under the mouse. */
class SxMainMenuButton : public SxImageButton
{
public:
    SxMainMenuButton (const String& name, const Image& icon, const String& tooltip);

    /** Keeps the light on. */
    void setHighlighted (bool);

    void mouseExit (const MouseEvent&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void mouseMove (const MouseEvent&) override {}
    void enablementChanged() override;

    /** When set, the main component is told of every press, of leaving while pressed and of every release. */
    bool holdReporting = false;

private:
    void tellHost();

    bool highlighted = false, pressed = false;
};
