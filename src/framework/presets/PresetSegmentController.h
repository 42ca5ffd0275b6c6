#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/core/toolkit.h"
#include "framework/presets/PresetSegmentControllerCallback.h"
#include "framework/widgets/buttons/SxImageButton.h"

/** A row of picture tabs with titles, one of which is selected. Add the tabs, then call rebuildSegments once; owners
    replace the row when the tabs change. */
class PresetSegmentController : public Component, public Button::Listener
{
public:
    explicit PresetSegmentController (bool centred);

    struct Tab
    {
        std::unique_ptr<SxImageButton> button; // named with its index
        Label* label;                          // child of the button
        Image normal, over, down;
        int width = 0;
    };

    /** The row must have its height by now. */
    void addSegment (const Image& normal, const Image& over, const Image& down, const String& title);
    void rebuildSegments();

    /** Tells nobody; an index without a tab selects none. */
    void setSelectedSegment (int index);
    int getSelectedSegment() const { return selected; }

    int getSegmentWidth (int index) const;
    int getSegmentX (int index) const;
    int getTotalWidth() const { return getSegmentX ((int) tabs.size()); }
    int getWidestSegment() const;

    void buttonClicked (Button*) override;

    const bool centred;
    bool fitsToText = false; // widens tabs to their titles
    int defaultTabWidth = 0; // half the width of the first picture
    SxRgbaPixel selectedColour { 255, 255, 255, 255 }, unselectedColour { 255, 0, 0, 0 }; // of the titles
    PresetSegmentControllerCallback* callback = nullptr;

    Component background; // holds the tabs
    std::vector<Tab> tabs;

private:
    void showSelected (Tab&, bool isSelected);

    int selected = -1;
};
