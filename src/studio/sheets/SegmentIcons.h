#pragma once

#include "framework/core/Resources.h"
#include "framework/widgets/tabs/SegmentController.h"

// Pictures over the segments of a row, which then show no text of their own but keep a name for screen readers.

template <size_t count>
void addSegmentIcons (SegmentController& row, std::array<ImageComponent, count>& icons,
                      const std::array<const char*, count>& pictures, const std::array<const char*, count>& names)
{
    for (size_t i = 0; i < count; ++i)
    {
        row.buttons[i]->setName (names[i]);
        row.buttons[i]->setTitle (names[i]);
        icons[i].setImage (getInterfaceImage (pictures[i]));
        icons[i].setInterceptsMouseClicks (false, false);
        row.addAndMakeVisible (icons[i]);
    }
}

template <size_t count>
void layOutSegmentIcons (const SegmentController& row, std::array<ImageComponent, count>& icons)
{
    constexpr int largest = 30;

    for (size_t i = 0; i < count; ++i)
    {
        const auto segment = row.buttons[i]->getBounds();
        const int side = jmin (largest, segment.getHeight());
        icons[i].setBounds (segment.withSizeKeepingCentre (side, side));
    }
}
