#pragma once

#include "framework/core/toolkit.h"

// Other thumbs and another track for a slider look. The area, the position and the radius are those that the look has
// when it draws a linear slider.

/** The kit's thumb at a third of its picture's size. */
void drawSmallImageThumb (Graphics&, Rectangle<int> area, float thumbPosition, Slider::SliderStyle, const Slider&);

void drawLargeImageThumb (Graphics&, Rectangle<int> area, float thumbPosition, Slider::SliderStyle, int thumbRadius);

/** A dark groove; a horizontal one is light up to the thumb. */
void drawBevelledTrack (Graphics&, Rectangle<int> area, float thumbPosition, const Slider&, int thumbRadius);
