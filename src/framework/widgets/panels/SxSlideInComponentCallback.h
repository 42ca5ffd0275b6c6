#pragma once

class SxSlideInComponent;

/** Told when a slide-in panel is gone from view, right before it deletes itself. */
class SxSlideInComponentCallback
{
public:
    virtual ~SxSlideInComponentCallback() = default;

    /** by its close button */
    virtual void slideInClosed (SxSlideInComponent* panel) = 0;
    /** by a click beside it */
    virtual void slideInDismissed (SxSlideInComponent* panel) {}
};
