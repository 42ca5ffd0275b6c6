#include "framework/widgets/looks/SxScrollerLookAndFeel.h"

#include "framework/widgets/looks/Palette.h"

SxScrollerLookAndFeel::SxScrollerLookAndFeel()
{
    setColour (TextEditor::backgroundColourId, Colour (Palette::well));
    setColour (TextEditor::textColourId, Colour (Palette::text));
    setColour (TextEditor::highlightColourId, Colour (Palette::accent).withAlpha (0.4f));
    setColour (TextEditor::highlightedTextColourId, Colour (Palette::text));
    setColour (TextEditor::outlineColourId, Colour (0xFF5A5A5A));
    setColour (TextEditor::focusedOutlineColourId, Colour (Palette::accent));
    setColour (TextEditor::shadowColourId, Colours::transparentBlack);
    setColour (CaretComponent::caretColourId, Colour (Palette::text));
    setColour (ListBox::backgroundColourId, Colour (Palette::well));
    setColour (ListBox::textColourId, Colour (Palette::text));
}

void SxScrollerLookAndFeel::drawScrollbar (Graphics& g, ScrollBar&, int x, int y, int width, int height, bool vertical,
                                           int thumbStart, int thumbSize, bool mouseOver, bool mouseDown)
{
    if (thumbSize <= 0)
        return;

    auto thumb =
        vertical ? Rectangle<int> (x, thumbStart, width, thumbSize) : Rectangle<int> (thumbStart, y, thumbSize, height);
    auto bar = thumb.reduced (2).toFloat();

    g.setColour (mouseDown ? Colour (0xFF51C4D4) : Colour::greyLevel ((mouseOver ? 140.0f : 110.0f) / 255.0f));
    g.fillRoundedRectangle (bar, jmin (bar.getWidth(), bar.getHeight()) / 2.0f);
}
