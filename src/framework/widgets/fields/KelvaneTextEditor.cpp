#include "framework/widgets/fields/KelvaneTextEditor.h"

KelvaneTextEditor::KelvaneTextEditor (const String& name)
    : TextEditor (name)
{
    setLookAndFeel (&look);
    setScrollBarThickness (10);
    setColour (backgroundColourId, Colour (65, 65, 65));
    setColour (textColourId, Colours::white);
    setColour (outlineColourId, Colour (100, 100, 100));
    setColour (focusedOutlineColourId, Colour (0, 186, 202));
    setColour (highlightColourId, Colour (0, 125, 139));
    setColour (highlightedTextColourId, Colours::white);
    setColour (CaretComponent::caretColourId, Colours::white);
    applyColourToAllText (Colours::white);
}

KelvaneTextEditor::~KelvaneTextEditor() { setLookAndFeel (nullptr); }

void KelvaneTextEditor::addPopupMenuItems (PopupMenu& menu, const MouseEvent* event)
{
    TextEditor::addPopupMenuItems (menu, event);
    menu.setLookAndFeel (&LookAndFeel::getDefaultLookAndFeel()); // the field's own is only for its scroller
}
