#include "framework/tools/SxNewProjectImageSizeButton.h"

#include "framework/widgets/looks/Palette.h"

SxNewProjectImageSizeButton::SxNewProjectImageSizeButton (const String& caption,
                                                          SxControlChangedCallback* callbackToTell)
    : Button (caption)
    , callback (callbackToTell)
{
}

void SxNewProjectImageSizeButton::clicked()
{
    if (callback != nullptr)
        callback->controlChanged (this);
}

void SxNewProjectImageSizeButton::paintButton (Graphics& g, bool over, bool)
{
    const auto area = getLocalBounds().toFloat().reduced (1.0f);
    const auto colour = getToggleState() ? Colour (0xFF51C4D4) : Colour::greyLevel (over ? 0.85f : 0.67f);

    g.setColour (colour.withAlpha (over || getToggleState() ? 0.15f : 0.0f));
    g.fillRoundedRectangle (area, 4.0f);
    g.setColour (colour);
    g.drawRoundedRectangle (area, 4.0f, getToggleState() || hasKeyboardFocus (false) ? 2.0f : 1.0f);
    g.setFont (Font (12.0f));
    g.drawText (getButtonText(), getLocalBounds().removeFromBottom (getHeight() / 2), Justification::centred);
}
