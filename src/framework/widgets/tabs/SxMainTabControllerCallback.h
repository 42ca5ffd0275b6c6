#pragma once

class SxMainTabComponent;

/** Told when a settings page becomes the one that is shown. */
class SxMainTabControllerCallback
{
public:
    virtual ~SxMainTabControllerCallback() = default;
    virtual void tabSelected (SxMainTabComponent*) {}
};
