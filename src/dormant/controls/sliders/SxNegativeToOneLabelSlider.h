#pragma once

#include "dormant/controls/sliders/SliderRow.h"

/** A slider from -1 to 1 with a mark at its middle. */
class SxNegativeToOneLabelSlider : public SliderRow
{
public:
    /** The second caption stands at the right end; it may be empty. */
    SxNegativeToOneLabelSlider (const String& name, Component* popupParent, const String& caption,
                                const String& secondCaption);
};
