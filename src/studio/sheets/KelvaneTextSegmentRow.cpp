#include "studio/sheets/KelvaneTextSegmentRow.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/tabs/SegmentController.h"

KelvaneTextSegmentRow::KelvaneTextSegmentRow (const String& name, const std::vector<Segment>& contents)
    : Component (name)
    , segments (name + "Segments", {}, nullptr, false, false)
{
    segments.caption->setVisible (false);
    segments.changeListener = this;
    setRelativeBounds (*segments.segmentController, "0, 0, left + parent.width, top + parent.height");

    for (const auto& segment : contents)
    {
        segments.addSegments (segment.text, 1);
        segments.addSegmentTooltip (segment.tooltip);
    }

    segments.rebuildSegments();
    addAndMakeVisible (segments);
}

void KelvaneTextSegmentRow::selectSegment (int index)
{
    if (isPositiveAndBelow (index, segments.segmentController->buttons.size()))
        segments.setSelectedSegment (index);
    else
        segments.segmentController->clearSelection();
}

void KelvaneTextSegmentRow::resized() { segments.setBounds (getLocalBounds()); }

void KelvaneTextSegmentRow::controlChanged (Component*)
{
    if (isPositiveAndBelow (segments.selectedIndex, segments.segmentController->buttons.size()))
        segmentChosen (segments.selectedIndex);
}
