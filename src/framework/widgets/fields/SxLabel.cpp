#include "framework/widgets/fields/SxLabel.h"

SxLabel::SxLabel (const String& name, const String& text)
{
    setName (name);
    setText (text, dontSendNotification);
}

int SxLabel::getRequiredWidth()
{
    GlyphArrangement glyphs;
    glyphs.addLineOfText (getFont(), getText(), 0.0f, 0.0f);
    return (int) glyphs.getBoundingBox (0, -1, true).getWidth() + getBorderSize().getLeftAndRight();
}
