#include "dormant/controls/colour/SxTransparencyColorButton.h"

#include "dormant/controls/colour/ColourPainting.h"

void SxTransparencyColorButton::paintButton (Graphics& g, bool over, bool down)
{
    g.fillCheckerBoard (getLocalBounds().toFloat(), (float) jmax (1, getWidth() / 2), (float) jmax (1, getHeight() / 2),
                        Colours::white, Colours::black);

    if (over || down)
        g.fillAll ((down ? Colour::greyLevel (0.2f) : Colours::white).withAlpha (0.35f));

    drawDoubleEdge (g, getLocalBounds());
}
