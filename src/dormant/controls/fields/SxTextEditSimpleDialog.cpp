#include "dormant/controls/fields/SxTextEditSimpleDialog.h"

#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/fields/Caption.h"

SxTextEditSimpleDialog::SxTextEditSimpleDialog (const String& name, SxTextEditSimpleDialogCallback* callback,
                                                const String& text, const Font& font, bool multiLine)
    : TextEntryDialog (name, nullptr, "(parent.width / 2) - (width / 2), -201, left + 400, top + 200",
                       "parent.width / 2 - (370 / 2), 50, left + 370, top + 86")
    , owner (callback)
{
    addCaption (*this, "savePresetLabel", "Edit Text",
                "parent.width * 0.5 - 95, parent.height * 0.212 - 12, left + 190, top + 23");
    doneButton->setName ("SxTextEditSimpleDialogDoneButton");
    cancelButton->setName ("cancelSxTextEditSimpleDialogDoneButton");

    entry->setName ("SxOrvenneTextItemTextEditor");
    entry->setLookAndFeel (&look);
    entry->setScrollBarThickness (10);
    entry->setPopupMenuEnabled (true);
    entry->setTooltip ("Type text here.");
    entry->setTextToShowWhenEmpty ("Bubble Text....", Colour (105, 105, 105));
    entry->setMultiLine (multiLine, true);
    entry->setReturnKeyStartsNewLine (multiLine);
    entry->setText (text, false);
    entry->applyFontToAllText (font);
    entry->moveCaretToEnd();
    isModalWhileLeaving = true;
    slideIn();
}

SxTextEditSimpleDialog::~SxTextEditSimpleDialog() { deleteAllChildren(); } // before their look

void SxTextEditSimpleDialog::buttonClicked (Button* button)
{
    if (pressedButton != nullptr || animator.isAnimating (this))
        return;

    TextEntryDialog::buttonClicked (button);

    if (button == doneButton && owner != nullptr)
        owner->textEditDone (entry->getText(), this);
}
