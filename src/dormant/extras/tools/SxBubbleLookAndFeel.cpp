#include "dormant/extras/tools/SxBubbleLookAndFeel.h"

#include "framework/widgets/looks/Palette.h"

namespace
{
constexpr float entryHeight = 15;

/** The names of all that are installed. Those down to the named one are opened, since a menu shows them next. */
StringArray openTypefacesUpTo (const String& name)
{
    const auto names = Font::findAllTypefaceNames();

    for (int i = 0, last = names.indexOf (name); i <= last; ++i)
        Font (names[i], entryHeight, Font::plain).getTypefacePtr();

    return names;
}

Font fontNamed (const String& name)
{
    static const auto installed = openTypefacesUpTo (name);
    return installed.contains (name) ? Font (name, entryHeight, Font::plain) : Font (entryHeight);
}

void drawSeparator (Graphics& g, float width, float y)
{
    g.setColour (Colour (0x33000000));
    g.drawLine (5.5f, y, width - 5.5f, y);
    g.setColour (Colour (0x66FFFFFF));
    g.drawLine (5.5f, y + 1, width - 5.5f, y + 1);
}

void drawSubMenuArrow (Graphics& g, float x, float middle, float size)
{
    Path arrow;
    arrow.addTriangle (x, middle - size / 2, x, middle + size / 2, x + 0.6f * size, middle);
    g.fillPath (arrow);
}
}

SxBubbleLookAndFeel::SxBubbleLookAndFeel()
{
    setColour (ComboBox::buttonColourId, Colour (Palette::raised));
    setColour (ComboBox::arrowColourId, Colour (Palette::text));
    setColour (PopupMenu::highlightedBackgroundColourId, Colour (Palette::accentDark));
}

void SxBubbleLookAndFeel::drawPopupMenuItem (Graphics& g, const Rectangle<int>& area, bool isSeparator, bool isActive,
                                             bool isHighlighted, bool isTicked, bool hasSubMenu, const String& text,
                                             const String& shortcutKeyText, const Drawable* icon,
                                             const Colour* textColour)
{
    const Graphics::ScopedSaveState state (g);
    g.setOrigin (area.getPosition());
    const int width = area.getWidth(), height = area.getHeight(), iconWidth = height * 5 / 4;
    const float middle = (float) height / 2;

    if (isSeparator)
        return drawSeparator (g, (float) width, middle);

    g.setColour (textColour != nullptr ? *textColour : findColour (PopupMenu::textColourId));

    if (isHighlighted)
    {
        g.setColour (findColour (PopupMenu::highlightedBackgroundColourId));
        g.fillRect (1, 1, width - 2, height - 2);
        g.setColour (findColour (PopupMenu::highlightedTextColourId));
    }

    if (! isActive)
        g.setOpacity (0.3f);

    Font font = fontNamed (text);
    font.setHeight (jmin (font.getHeight(), (float) height / 1.3f));
    g.setFont (font);

    if (icon != nullptr)
    {
        icon->drawWithin (g, Rectangle<int> (iconWidth, height).reduced (3).toFloat(),
                          RectanglePlacement::centred | RectanglePlacement::onlyReduceInSize, 1.0f);
    }
    else if (isTicked)
    {
        const Path tick = getTickShape (1.0f);
        g.fillPath (tick, tick.getTransformToScaleToFit (2, middle - font.getAscent() / 2, (float) iconWidth - 4,
                                                         font.getAscent(), true));
    }

    g.drawFittedText (text, iconWidth, 0, width - iconWidth - 4, height, Justification::centredLeft, 1, 0.7f);

    g.setFont (font.withHeight (font.getHeight() * 0.75f).withHorizontalScale (0.95f));
    g.drawText (shortcutKeyText, iconWidth, 0, width - iconWidth - 8, height, Justification::centredRight, true);

    if (hasSubMenu)
        drawSubMenuArrow (g, (float) width - 0.6f * (float) height, middle, 0.6f * getPopupMenuFont().getAscent());
}
