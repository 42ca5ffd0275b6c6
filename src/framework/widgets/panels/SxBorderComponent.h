#pragma once

#include "framework/widgets/base/SxComponent.h"

/** A thin frame in a colour of choice, with a black line inside it. */
class SxBorderComponent : public SxComponent
{
public:
    explicit SxBorderComponent (Colour frameColour)
        : colour (frameColour)
    {
    }

    void paint (Graphics& g) override
    {
        g.setColour (Colours::black);
        g.drawRect (getLocalBounds().reduced (1));
        g.setColour (colour);
        g.drawRect (getLocalBounds());
    }

private:
    Colour colour;
};
