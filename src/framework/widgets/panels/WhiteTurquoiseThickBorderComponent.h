#pragma once

#include "framework/widgets/panels/WhiteTurquoiseBorderComponent.h"

/** The same frame with lines of two pixels. */
class WhiteTurquoiseThickBorderComponent : public WhiteTurquoiseBorderComponent
{
public:
    WhiteTurquoiseThickBorderComponent()
        : WhiteTurquoiseBorderComponent (2)
    {
    }
};
