#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxUpdateComponent.h"

/** The swatch for "no colour": four black and white checks. */
class SxTransparencyColorButton : public Button, public SxUpdateComponent
{
public:
    explicit SxTransparencyColorButton (const String& name)
        : Button (name)
    {
    }

    void paintButton (Graphics&, bool over, bool down) override;
};
