#pragma once

#include "framework/widgets/panels/SxPanelComponent.h"

/** The panel of a dialog. */
class SxDialogPanelComponent : public SxPanelComponent
{
public:
    SxDialogPanelComponent();

    virtual void addDialogDecoration();

    /** Lets the dark well reach down to the lower edge, for dialogs whose buttons stand low. */
    void extendWell();
};
