#pragma once

#include "framework/widgets/base/SxComponent.h"

/** A plain ground whose colour the owner assigns. */
class ColorComponent : public SxComponent
{
public:
    void paint (Graphics& g) override { g.fillAll (colour); }

    Colour colour { 0x00000000 };
};
