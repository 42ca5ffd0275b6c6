#pragma once

/** Told what the user chose in the save and share list. */
class SxProShareDialogCallback
{
public:
    virtual ~SxProShareDialogCallback() = default;
    virtual void shareToApp (int targetId) = 0;
    virtual void closeShareDialog() = 0;
};
