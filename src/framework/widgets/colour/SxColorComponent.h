#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/looks/Palette.h"

/** A plain ground. setColour does not repaint. */
class SxColorComponent : public SxComponent
{
public:
    virtual void setColour (SxRgbaPixel newColour) { colour = newColour; }
    void paint (Graphics& g) override { g.fillAll (toColour (colour)); }

private:
    SxRgbaPixel colour { 255, 255, 255, 255 };
};
