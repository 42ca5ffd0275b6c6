#pragma once

class SegmentController;

/** Told when the user chose another segment; the row shows it already. */
class SegmentControllerCallback
{
public:
    virtual ~SegmentControllerCallback() = default;
    virtual void segmentSelected (int index, SegmentController* row) {}
};
