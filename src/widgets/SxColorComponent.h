#pragma once

#include "widgets/Palette.h"
#include "widgets/SxComponent.h"

/** A plain ground. setColour does not repaint. */
class SxColorComponent : public SxComponent
{
public:
    virtual void setColour (SxRgbaPixel newColour) { colour = newColour; }
    void paint (Graphics& g) override { g.fillAll (toColour (colour)); }

private:
    SxRgbaPixel colour { 255, 255, 255, 255 };
};
