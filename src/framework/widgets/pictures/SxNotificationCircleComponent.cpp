#include "framework/widgets/pictures/SxNotificationCircleComponent.h"

void SxNotificationCircleComponent::paint (Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    g.fillAll (toColour (colour));
    g.setColour (Colour (0xFFFF0000));
    g.fillEllipse (area);

    const auto textArea = area.withSizeKeepingCentre (0.9f * area.getWidth(), 0.9f * area.getHeight());
    GlyphArrangement glyphs;
    glyphs.addFittedText (Font (26.0f), "13+", textArea.getX(), textArea.getY(), textArea.getWidth(),
                          textArea.getHeight(), Justification::centred, 1);
    g.setColour (Colours::white);
    glyphs.draw (g);
}
