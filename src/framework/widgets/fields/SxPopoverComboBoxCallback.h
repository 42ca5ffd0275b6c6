#pragma once

class SxPopoverComboBox;

/** Told how a pop-over list ended; both calls may delete it. */
class SxPopoverComboBoxCallback
{
public:
    virtual void popoverItemChosen (SxPopoverComboBox*, int index) {}
    virtual void popoverClosed (SxPopoverComboBox*) {}

protected:
    ~SxPopoverComboBoxCallback() = default;
};
