#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/tabs/SegmentControllerCallback.h"

/** One button of a segment row. Its caption is a child label. */
class SegmentButton : public Button
{
public:
    enum class Place
    {
        left,
        middle,
        right,
        only
    };

    SegmentButton (const String& text, float fontHeight, Place);

    Label label;

    void paintButton (Graphics&, bool mouseOver, bool mouseDown) override;
    void resized() override;

private:
    Place place;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SegmentButton)
};

/** A row of adjoining buttons of which one is chosen.

    Add the segments and their tooltips, then call rebuildButtons; owners may afterwards rename, resize and overlay the
    buttons.
*/
class SegmentController : public SxComponent, public Button::Listener
{
public:
    explicit SegmentController (int fullWidth);
    ~SegmentController() override;

    /** Appends count segments; an empty label becomes the segment's number from 1. */
    void addSegments (const String& label, int count);
    /** The tooltip of the next segment, in order. */
    void addSegmentTooltip (const String&);
    void clearSegments();
    void rebuildButtons();

    /** Shows a segment as chosen (the nearest existing one) and tells nobody. */
    void setSelectedSegment (int index);
    void clearSelection();

    SegmentControllerCallback* callback = nullptr;
    int fontHeight = 12;
    String text;
    bool fullWidth; /**< otherwise the buttons share the width less 10 */
    StringArray labels, tooltips;
    std::vector<SegmentButton*> buttons; /**< children of the row */
    int selectedIndex = -1;

    void buttonClicked (Button*) override;
    bool keyPressed (const KeyPress&) override;
    void resized() override;

private:
    Rectangle<int> segmentBounds (int index, int rowWidth) const;
    void deleteButtons();
    void choose (int index);

    int laidOutWidth = 0;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SegmentController)
};
