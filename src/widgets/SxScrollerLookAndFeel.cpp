#include "widgets/SxScrollerLookAndFeel.h"

SxScrollerLookAndFeel::SxScrollerLookAndFeel()
{
    setColour (TextEditor::backgroundColourId, Colour (0xFF202020));
    setColour (TextEditor::textColourId, Colour (0xFFFAFAFA));
    setColour (TextEditor::highlightColourId, Colour (0xFF4FC3D4).withAlpha (0.4f));
    setColour (TextEditor::highlightedTextColourId, Colour (0xFFFAFAFA));
    setColour (TextEditor::outlineColourId, Colour (0xFF5A5A5A));
    setColour (TextEditor::focusedOutlineColourId, Colour (0xFF4FC3D4));
    setColour (TextEditor::shadowColourId, Colours::transparentBlack);
    setColour (CaretComponent::caretColourId, Colour (0xFFFAFAFA));
    setColour (ListBox::backgroundColourId, Colour (0xFF202020));
    setColour (ListBox::textColourId, Colour (0xFFFAFAFA));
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
