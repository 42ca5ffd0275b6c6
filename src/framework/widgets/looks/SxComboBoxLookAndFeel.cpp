#include "framework/widgets/looks/SxComboBoxLookAndFeel.h"

#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/looks/Palette.h"

namespace
{
/** The installed font of that family, or the toolkit's default font. */
Font findInstalledFont (const String& family)
{
    static const auto fonts = []
    {
        std::map<String, Font> result;

        for (auto& font :
             []
             {
                 Array<Font> all;
                 Font::findFonts (all);
                 return all;
             }())
            result.emplace (font.getTypefaceName(), font);

        return result;
    }();

    auto found = fonts.find (family);
    return found != fonts.end() ? found->second : Font();
}

void fillTriangle (Graphics& g, Point<float> a, Point<float> b, Point<float> c)
{
    Path triangle;
    triangle.addTriangle (a, b, c);
    g.fillPath (triangle);
}
}

SxComboBoxLookAndFeel::SxComboBoxLookAndFeel()
{
    setColour (PopupMenu::backgroundColourId, Colour (Palette::panel));
    setColour (PopupMenu::highlightedBackgroundColourId, Colour (0xFF777777));
    setColour (PopupMenu::textColourId, Colours::white);
    setColour (ComboBox::arrowColourId, Colour (0xFFB4B4B4));
}

void SxComboBoxLookAndFeel::drawBubble (Graphics& g, BubbleComponent& bubble, const Point<float>& tip,
                                        const Rectangle<float>& body)
{
    Path outline;
    outline.addBubble (body.reduced (0.5f), body.getUnion ({ tip.x, tip.y, 1.0f, 1.0f }), tip, 5.0f,
                       jmin (15.0f, body.getWidth() * 0.2f, body.getHeight() * 0.2f));

    g.setColour (bubble.findColour (BubbleComponent::backgroundColourId));
    g.fillPath (outline);
    g.setColour (Colours::white.withAlpha (0.8f));
    g.strokePath (outline, PathStrokeType (2.0f));
}

void SxComboBoxLookAndFeel::drawPopupMenuBackground (Graphics& g, int, int)
{
    g.fillAll (findColour (PopupMenu::backgroundColourId));
}

void SxComboBoxLookAndFeel::drawPopupMenuItem (Graphics& g, const Rectangle<int>& area, bool isSeparator, bool isActive,
                                               bool isHighlighted, bool isTicked, bool hasSubMenu, const String& text,
                                               const String&, const Drawable* icon, const Colour* textColour)
{
    if (isSeparator)
    {
        auto line = area.reduced (5, 0).withY (area.getCentreY() - 1).withHeight (1);
        g.setColour (Colour (0x33000000));
        g.fillRect (line);
        g.setColour (Colour (0x66FFFFFF));
        g.fillRect (line.translated (0, 1));
        return;
    }

    auto r = area.reduced (1);
    auto colour = textColour != nullptr ? *textColour : findColour (PopupMenu::textColourId);

    if (isHighlighted)
    {
        g.setColour (findColour (PopupMenu::highlightedBackgroundColourId));
        g.fillRect (r);
        colour = findColour (PopupMenu::highlightedTextColourId);
    }

    g.setColour (colour);

    if (! isActive)
        g.setOpacity (0.3f);

    auto font = fontPreview ? findInstalledFont (text) : getPopupMenuFont();
    font.setHeight (jmin (font.getHeight(), (float) area.getHeight() / 1.3f));
    g.setFont (font);

    auto iconArea = r.removeFromLeft (jmin (r.getWidth(), r.getHeight() * 5 / 4)).reduced (3).toFloat();

    if (icon != nullptr)
    {
        icon->drawWithin (g, iconArea, RectanglePlacement::centred | RectanglePlacement::onlyReduceInSize, 1.0f);
    }
    else if (isTicked)
    {
        auto tick = getTickShape (1.0f);
        g.fillPath (tick, tick.getTransformToScaleToFit (iconArea, true));
    }

    if (hasSubMenu)
    {
        auto arrowHeight = 0.6f * getPopupMenuFont().getAscent();
        auto x = (float) r.removeFromRight (jmin (r.getWidth(), (int) arrowHeight)).getX();
        auto y = (float) r.getCentreY();
        fillTriangle (g, { x, y - arrowHeight * 0.5f }, { x, y + arrowHeight * 0.5f }, { x + arrowHeight * 0.6f, y });
    }

    r.removeFromRight (3);
    g.drawFittedText (text, r, Justification::centredLeft, 1, 0.7f);
}

Font SxComboBoxLookAndFeel::getPopupMenuFont() { return Font (13.0f); }

void SxComboBoxLookAndFeel::drawPopupMenuUpDownArrow (Graphics& g, int width, int height, bool isScrollUpArrow)
{
    auto h = (float) height;
    auto middle = (float) width * 0.5f;
    auto base = h * (isScrollUpArrow ? 0.6f : 0.3f);
    auto tip = h * (isScrollUpArrow ? 0.3f : 0.6f);

    g.setColour (Colour (0xFF00FFFF));
    fillTriangle (g, { middle - 0.3f * h, base }, { middle + 0.3f * h, base }, { middle, tip });
}

void SxComboBoxLookAndFeel::drawComboBox (Graphics& g, int, int, bool isButtonDown, int buttonX, int buttonY,
                                          int buttonW, int buttonH, ComboBox& box)
{
    auto ground = box.findColour (ComboBox::backgroundColourId);
    auto highlighted = box.isEnabled() && (isButtonDown || box.isMouseOverOrDragging (true));
    g.fillAll (highlighted ? ground.brighter (isButtonDown ? 0.2f : 0.1f) : ground);

    if (! box.isEnabled())
        return;

    auto x = [=] (float share) { return (float) buttonX + (float) buttonW * share; };
    auto y = [=] (float share) { return (float) buttonY + (float) buttonH * share; };

    g.setColour (box.findColour (ComboBox::arrowColourId));
    fillTriangle (g, { x (0.5f), y (0.25f) }, { x (0.7f), y (0.45f) }, { x (0.3f), y (0.45f) });
    fillTriangle (g, { x (0.5f), y (0.75f) }, { x (0.7f), y (0.55f) }, { x (0.3f), y (0.55f) });
}

Font SxComboBoxLookAndFeel::getComboBoxFont (ComboBox&) { return Font (13.0f); }

PopupMenu::Options SxComboBoxLookAndFeel::getOptionsForComboBoxPopupMenu (ComboBox& box, Label& label)
{
    auto options = LookAndFeel_V2::getOptionsForComboBoxPopupMenu (box, label)
                       .withStandardItemHeight (jlimit (12, 24, box.getHeight()));

    if (auto* own = dynamic_cast<SxComboBox*> (&box))
        options = options.withParentComponent (own->getMenuHost());

    return options;
}
