#include "framework/widgets/buttons/SxNoDisableButton.h"

SxNoDisableButton* SxNoDisableButton::getInstance()
{
    static auto* instance = new SxNoDisableButton;
    return instance;
}

void SxNoDisableButton::drawLabel (Graphics& g, Label& label)
{
    g.fillAll (label.findColour (Label::backgroundColourId));

    if (! label.isBeingEdited())
    {
        auto font = label.getFont();
        auto area = label.getBorderSize().subtractedFrom (label.getLocalBounds());

        g.setColour (label.findColour (Label::textColourId));
        g.setFont (font);
        g.drawFittedText (label.getText(), area, label.getJustificationType(),
                          jmax (1, (int) ((float) area.getHeight() / font.getHeight())),
                          label.getMinimumHorizontalScale());
    }

    g.setColour (label.findColour (Label::outlineColourId));
    g.drawRect (label.getLocalBounds());
}
