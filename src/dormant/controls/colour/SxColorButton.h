#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxUpdateComponent.h"

/** A button that shows one colour, in another shade under the mouse. Changed members show at the next repaint. */
class SxColorButton : public Button, public SxUpdateComponent
{
public:
    SxColorButton (const String& name, Colour colour, Colour edgeColour, bool outlined);

    void paintButton (Graphics&, bool over, bool down) override;

    Colour colour;

    /** Opaque black gives a single line, other colours the double edge. With a transparent one there is no edge, and
        nothing is drawn under the mouse. */
    Colour edgeColour;
    bool outlined;
};
