#pragma once

#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"

/** A row of segments without caption. It shows what its owner says and tells of the user's choices only. */
class KelvaneTextSegmentRow : public Component, public SxControlChangedCallback
{
public:
    struct Segment
    {
        String text, tooltip;
    };

    KelvaneTextSegmentRow (const String& name, const std::vector<Segment>&);

    /** -1 for none */
    void selectSegment (int index);

    virtual void segmentChosen (int index) {}

    void resized() override;
    void controlChanged (Component*) override;

    SxLabelSegmentController segments;
};
