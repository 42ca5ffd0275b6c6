#include "framework/appframe/application/SxMainWindowLookAndFeel.h"

namespace
{
const Colour menuGround (64, 64, 64), menuHighlight (94, 94, 94), barGround (40, 40, 40), menuText (0xFFF5F5F5);
}

SxMainWindowLookAndFeel::SxMainWindowLookAndFeel()
{
    setColour (PopupMenu::backgroundColourId, menuGround);
    setColour (PopupMenu::textColourId, menuText);
    setColour (PopupMenu::headerTextColourId, menuText);
    setColour (PopupMenu::highlightedBackgroundColourId, menuHighlight);
    setColour (PopupMenu::highlightedTextColourId, menuText);
}

void SxMainWindowLookAndFeel::drawBubble (Graphics& g, BubbleComponent&, const Point<float>& tip,
                                          const juce::Rectangle<float>& body)
{
    Path bubble;
    bubble.addBubble (body.reduced (0.5f), body.getUnion ({ tip.x, tip.y, 1.0f, 1.0f }), tip, 5.0f,
                      jmin (15.0f, body.getWidth() * 0.2f, body.getHeight() * 0.2f));

    g.setColour (Colours::black.withAlpha (0.23f));
    g.fillPath (bubble);
    g.setColour (Colours::white.withAlpha (0.8f));
    g.strokePath (bubble, PathStrokeType (2.0f));
}

void SxMainWindowLookAndFeel::drawPopupMenuBackground (Graphics& g, int, int) { g.fillAll (menuGround); }

void SxMainWindowLookAndFeel::drawPopupMenuItem (Graphics& g, const juce::Rectangle<int>& area, bool isSeparator,
                                                 bool isActive, bool isHighlighted, bool isTicked, bool hasSubMenu,
                                                 const String& text, const String& shortcutKeyText, const Drawable*,
                                                 const Colour*)
{
    const auto width = (float) area.getWidth(), height = (float) area.getHeight();

    if (isSeparator)
    {
        const auto middle = (float) (area.getHeight() / 2);
        g.setColour (Colour (0x33000000));
        g.fillRect (5.5f, middle, width - 11, 1.0f);
        g.setColour (Colour (0x66FFFFFF));
        g.fillRect (5.5f, middle + 1, width - 11, 1.0f);
        return;
    }

    if (isHighlighted && isActive)
        g.fillAll (menuHighlight);

    g.setColour (menuText.withMultipliedAlpha (isActive ? 1.0f : 0.3f));

    auto font = getPopupMenuFont();
    font.setHeight (jmin (font.getHeight(), height / 1.3f));
    g.setFont (font);

    const auto textLeft = height * 5 / 4;

    if (isTicked)
    {
        const auto tick = getTickShape (1.0f);
        const juce::Rectangle<float> place (height / 4, height / 4, height / 2, height / 2);
        g.fillPath (tick, tick.getTransformToScaleToFit (place, true));
    }

    g.drawFittedText (text, area.withLeft ((int) textLeft).withTrimmedRight (4), Justification::centredLeft, 1, 0.7f);

    if (shortcutKeyText.isNotEmpty())
    {
        font.setHeight (font.getHeight() * 0.75f);
        font.setHorizontalScale (0.95f);
        g.setFont (font);
        g.drawText (shortcutKeyText, area.withLeft ((int) textLeft).withTrimmedRight (8), Justification::centredRight);
    }

    if (hasSubMenu)
    {
        const auto size = height * 0.3f, left = width - size * 2, middle = height / 2;
        Path arrow;
        arrow.addTriangle (left, middle - size / 2, left, middle + size / 2, left + size * 0.6f, middle);
        g.fillPath (arrow);
    }
}

void SxMainWindowLookAndFeel::drawPopupMenuUpDownArrow (Graphics& g, int width, int height, bool isScrollUpArrow)
{
    const auto middle = (float) width / 2, size = (float) height * 0.3f;
    const auto base = (float) height * (isScrollUpArrow ? 0.6f : 0.3f);
    const auto tip = (float) height * (isScrollUpArrow ? 0.3f : 0.6f);
    Path arrow;
    arrow.addTriangle (middle - size, base, middle + size, base, middle, tip);
    g.setColour (findColour (PopupMenu::textColourId).withAlpha (0.5f));
    g.fillPath (arrow);
}

void SxMainWindowLookAndFeel::drawMenuBarBackground (Graphics& g, int, int, bool, MenuBarComponent&)
{
    g.fillAll (barGround);
}

void SxMainWindowLookAndFeel::drawMenuBarItem (Graphics& g, int width, int height, int itemIndex,
                                               const String& itemText, bool isMouseOverItem, bool isMenuOpen, bool,
                                               MenuBarComponent& bar)
{
    if (bar.isEnabled() && (isMenuOpen || isMouseOverItem))
        g.fillAll (menuGround);

    g.setColour (bar.isEnabled() ? menuText : bar.findColour (PopupMenu::textColourId).withAlpha (0.5f));
    g.setFont (getMenuBarFont (bar, itemIndex, itemText));
    g.drawFittedText (itemText, 0, 0, width, height, Justification::centred, 1, 0.7f);
}
