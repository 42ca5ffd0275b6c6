#pragma once

#include "widgets/SxPanelComponent.h"

/** The panel of a dialog. */
class SxDialogPanelComponent : public SxPanelComponent
{
public:
    SxDialogPanelComponent();

    virtual void addDialogDecoration();
};
