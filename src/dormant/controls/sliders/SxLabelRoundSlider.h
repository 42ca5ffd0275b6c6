#pragma once

#include "dormant/controls/sliders/SliderRow.h"

/** A caption and a dial. */
class SxLabelRoundSlider : public SliderRow
{
public:
    SxLabelRoundSlider (const String& name, Component* popupParent, const String& caption);
};
