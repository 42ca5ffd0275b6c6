#include "dormant/controls/sliders/SliderPainters.h"

#include "framework/core/Resources.h"

namespace
{
/** None for styles without such a thumb. */
std::optional<Point<float>> findThumbCentre (Rectangle<int> area, float position, Slider::SliderStyle style)
{
    if (style == Slider::LinearVertical)
        return area.toFloat().getCentre().withY (position);

    if (style == Slider::LinearHorizontal)
        return area.toFloat().getCentre().withX (position);

    return {};
}

void drawThumbPicture (Graphics& g, const Image& picture, Point<float> topLeft, int divisor, float opacity)
{
    g.setOpacity (opacity);
    g.drawImageWithin (picture, (int) topLeft.x, (int) topLeft.y, picture.getWidth() / divisor,
                       picture.getHeight() / divisor, RectanglePlacement::stretchToFit);
}

void drawGroove (Graphics& g, Rectangle<float> area, const FillType& fill, const FillType& outline)
{
    Path groove;
    groove.addRoundedRectangle (area, 5.0f);
    g.setFillType (fill);
    g.fillPath (groove);
    g.setFillType (outline);
    g.strokePath (groove, PathStrokeType (0.5f));
}
} // namespace

void drawSmallImageThumb (Graphics& g, Rectangle<int> area, float thumbPosition, Slider::SliderStyle style,
                          const Slider& slider)
{
    if (const auto centre = findThumbCentre (area, thumbPosition, style))
    {
        const auto picture = getInterfaceImage ("ui_slider_thumb_phone");
        const auto half = (float) (picture.getHeight() / 3) * 0.5f;
        drawThumbPicture (g, picture, centre->translated (-half, -half), 3, slider.isEnabled() ? 1.0f : 0.5f);
    }
}

void drawLargeImageThumb (Graphics& g, Rectangle<int> area, float thumbPosition, Slider::SliderStyle style,
                          int thumbRadius)
{
    const auto size = (float) (thumbRadius - 2);

    if (const auto centre = findThumbCentre (area, thumbPosition, style))
        drawThumbPicture (g, getInterfaceImage ("ui_slider-thumb"), centre->translated (-size - 4, -size - 6), 2, 1.0f);
}

void drawBevelledTrack (Graphics& g, Rectangle<int> area, float thumbPosition, const Slider& slider, int thumbRadius)
{
    const auto shade = [&] (uint8 grey)
    { return slider.findColour (Slider::trackColourId).overlaidWith (Colour (grey, grey, grey)); };
    const Colour outline (0x4C000000);
    const auto size = (float) (thumbRadius - 2), half = size * 0.5f;
    const auto bounds = area.toFloat();

    if (! slider.isHorizontal())
    {
        const auto left = bounds.getCentreX() - half;
        drawGroove (g, { left, bounds.getY() - half, size, bounds.getHeight() + size },
                    ColourGradient::horizontal (shade (44), left, shade (52), left + size), outline);
        return;
    }

    const auto top = bounds.getCentreY() - half;
    const Rectangle<float> track (bounds.getX() - half, top, bounds.getWidth() + size, size - 1);
    const auto dark = ColourGradient::vertical (shade (44), top, shade (52), top + size);
    drawGroove (g, track, dark, dark);
    drawGroove (g, track.withWidth (thumbPosition - half),
                ColourGradient::vertical (shade (200), top, shade (100), top + size), outline);
}
