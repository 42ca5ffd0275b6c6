#pragma once

#include "framework/widgets/panels/LeaveAtEscape.h"

/** An overlay that is modal from the start and deletes itself at the first click beside it or at Escape; its owner
    learns of that through inputCallback. */
class SxInputCloseComponent : public SxComponent
{
public:
    explicit SxInputCloseComponent (const String& name);

    void mouseUpAttemptWhenModal() override;
    bool keyPressed (const KeyPress& key) override { return leaveAtEscape (*this, key); }
};
