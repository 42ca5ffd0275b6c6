#pragma once

class SxComponent;

/** Told when the user let go of the mouse over something that a modal component blocks. */
class SxModelInputCallback
{
public:
    virtual ~SxModelInputCallback() = default;
    virtual void inputOutsideModal (SxComponent* component) {}
};
