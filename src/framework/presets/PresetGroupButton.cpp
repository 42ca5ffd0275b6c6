#include "framework/presets/PresetGroupButton.h"

#include "framework/core/Resources.h"

PresetGroupButton::PresetGroupButton (Colour colour)
    : Button ("presetGroupButton")
    , textColour (colour)
{
}

void PresetGroupButton::paintButton (Graphics& g, bool over, bool down)
{
    const float opacity = ! isEnabled() ? 0.4f : down ? 0.5f : over ? 0.75f : 1.0f;
    g.setColour (textColour.withAlpha (opacity));
    g.drawImageWithin (getInterfaceImage ("ui_arrow_down_grey"), 0, 0, 41, getHeight(), RectanglePlacement::centred,
                       true);
    g.setFont (getFont());
    g.drawFittedText (getButtonText(), 38, 0, jmax (getWidth() - 42, 0), getHeight(), Justification::centredLeft, 1,
                      0.8f);
}
