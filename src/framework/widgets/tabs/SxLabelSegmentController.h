#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/tabs/SegmentControllerCallback.h"

class SegmentController;
class SxLabel;

/** A segment row with its caption, bound to an index of its owner. Call rebuildSegments after adding segments. */
class SxLabelSegmentController : public SxComponent, public SegmentControllerCallback
{
public:
    /** The index may be null. A compact row is 22 pixels high instead of 27. */
    SxLabelSegmentController (const String& name, const String& captionText, int* index, bool inlineCaption,
                              bool compact);
    ~SxLabelSegmentController() override;

    void setModelValue (int* index);
    void setFontHeight (int);
    void setControllerText (const String&);

    void addSegments (const String& text, int count);
    void addSegmentTooltip (const String&);
    void clearSegments();
    void rebuildSegments();

    /** Rebuilds the row from labels between commas; fewer than two get two blank segments after them. */
    void setSegmentsFromText (const String&);
    String getSegmentsText() const;
    /** Shows a segment as chosen, tells nobody and leaves selectedIndex as it is. */
    void setSelectedSegment (int index);

    /** Shows the bound index. */
    void updateComponent() override;

    SegmentController* segmentController; /**< child */
    SxLabel* caption;                     /**< child */
    SxControlChangedCallback* changeListener = nullptr;
    int selectedIndex = 0; /**< last chosen by the user or read from the model */
    const bool inlineCaption;

    void segmentSelected (int index, SegmentController*) override;

private:
    int* intModel;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxLabelSegmentController)
};
