#pragma once

#include "dormant/extras/selectivemask/SelectMaskData.h"
#include "dormant/extras/selectivemask/SelectiveMaskSettings.h"

/** The owner of a SelectiveMaskWizard. It hears the first two or the third when the panel has closed, and may delete
    the wizard in any of them. */
class SelectiveMaskWizardCallback
{
public:
    virtual ~SelectiveMaskWizardCallback() = default;

    virtual void applyMaskData (SelectMaskData) = 0;
    virtual void applySettings (const SelectiveMaskSettings*) = 0;
    virtual void maskUnchanged() = 0;
};
