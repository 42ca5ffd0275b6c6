#pragma once

#include "framework/widgets/colour/SxColorPicker.h"

/** A colour picker whose colours keep their alpha. In panel mode its selector covers the main component. */
class SxTransparentColorPicker : public SxColorPicker
{
public:
    SxTransparentColorPicker (const String& name, Colour faceColour, Colour edgeColour, bool panelMode);

    void paintButton (Graphics&, bool mouseOver, bool mouseDown) override;
    void buttonClicked (Button*) override;

    /** Escape closes the selector; while it is closed the key is left to others. */
    bool keyPressed (const KeyPress&) override;
    using SxColorPicker::keyPressed;

private:
    void openDialog();
};
