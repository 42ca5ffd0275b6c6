#pragma once

/** The owner of a share panel. It closes the panel itself, from a posted call. */
class SxShareControllerCallback
{
public:
    virtual ~SxShareControllerCallback() = default;

    virtual void shareTargetChosen (int id) = 0;
    virtual void shareDialogClosed() = 0;
};
