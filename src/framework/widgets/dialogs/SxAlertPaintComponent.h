#pragma once

#include "framework/widgets/base/SxComponent.h"

/** The message of an alert, in lines from the top left. A long one is set smaller, so that all of it shows. */
class SxAlertPaintComponent : public SxComponent
{
public:
    void paint (Graphics&) override;

    String messageText;
};
