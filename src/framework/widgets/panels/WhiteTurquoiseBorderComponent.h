#pragma once

#include "framework/widgets/base/SxComponent.h"

/** The frame around a chosen picture: white outside, accent colour inside. */
class WhiteTurquoiseBorderComponent : public SxComponent
{
public:
    WhiteTurquoiseBorderComponent()
        : WhiteTurquoiseBorderComponent (1)
    {
    }

    void paint (Graphics& g) override
    {
        const Graphics::ScopedSaveState saved (g);
        g.setColour (Colours::white);
        g.drawRect (getLocalBounds(), thickness);
        g.setColour (Colour (0xFF4EBFD0));
        g.drawRect (getLocalBounds().reduced (thickness), thickness);
    }

protected:
    explicit WhiteTurquoiseBorderComponent (int lineThickness)
        : thickness (lineThickness)
    {
    }

private:
    int thickness;
};
