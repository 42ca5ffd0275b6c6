#pragma once

#include "framework/widgets/looks/SxMainLookAndFeel.h"

/** The main look, except that labels stay bright when they are disabled: for headings. */
class SxNoDisableButton : public SxMainLookAndFeel
{
public:
    /** The one that everybody shares; it lives until the process ends. */
    static SxNoDisableButton* getInstance();

    void drawLabel (Graphics&, Label&) override;
};
