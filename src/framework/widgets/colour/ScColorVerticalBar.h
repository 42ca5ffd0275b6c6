#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/looks/Palette.h"

/** A line of one pixel along the left edge. setColour does not repaint. */
class ScColorVerticalBar : public SxComponent
{
public:
    virtual void setColour (SxRgbaPixel newColour) { colour = newColour; }

    void paint (Graphics& g) override
    {
        g.setColour (toColour (colour));
        g.fillRect (0, 0, 1, getHeight());
    }

private:
    SxRgbaPixel colour { 255, 255, 255, 255 };
};
