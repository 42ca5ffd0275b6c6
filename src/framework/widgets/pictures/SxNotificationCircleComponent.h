#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/looks/Palette.h"

/** A red badge that says "13+", on a ground of the given colour. setColour does not repaint. */
class SxNotificationCircleComponent : public SxComponent
{
public:
    virtual void setColour (SxRgbaPixel newColour) { colour = newColour; }
    void paint (Graphics&) override;

private:
    SxRgbaPixel colour { 255, 255, 255, 255 };
};
