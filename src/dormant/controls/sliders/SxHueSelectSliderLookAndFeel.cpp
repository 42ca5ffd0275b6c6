#include "dormant/controls/sliders/SxHueSelectSliderLookAndFeel.h"

#include "dormant/controls/colour/ColourPainting.h"

void SxHueSelectSliderLookAndFeel::drawLinearSliderBackground (Graphics& g, int, int, int, int, float, float, float,
                                                               Slider::SliderStyle, Slider& slider)
{
    // The wheel spans exactly the thumb's travel, so that the marker points at the hue of its value.
    const auto strip = slider.getLocalBounds().reduced (getSliderThumbRadius (slider)).toFloat();
    g.setGradientFill (makeHueGradient (strip.getTopLeft(), strip.getTopRight()));
    g.fillRect (strip);
}

void SxHueSelectSliderLookAndFeel::drawLinearSliderThumb (Graphics& g, int x, int y, int width, int,
                                                          float thumbPosition, float, float, Slider::SliderStyle style,
                                                          Slider& slider)
{
    if (style != Slider::LinearHorizontal && style != Slider::LinearVertical)
        return;

    const auto vertical = style == Slider::LinearVertical;
    const auto size = (float) (getSliderThumbRadius (slider) - 2);
    const auto left = std::trunc (vertical ? (float) x + (float) width * 0.5f : thumbPosition - size);
    const auto top = vertical ? std::trunc (thumbPosition) : (float) y;
    const auto bottom = (float) slider.getHeight();

    Path marker;
    marker.addTriangle (left, top, left + size, top + size, left + 2 * size, top);
    marker.addTriangle (left, bottom, left + size, bottom - size, left + 2 * size, bottom);
    drawHueMarker (g, marker);
}
