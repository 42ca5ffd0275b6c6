#include "dormant/controls/fields/EditableNumber.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/looks/Palette.h"

EditableNumber::EditableNumber (const String& text, EditableNumberCallback* callback)
    : owner (callback)
{
    const auto addLayer = [this] (Component* child, bool isShown)
    {
        addChildComponent (child);
        child->setVisible (isShown);
        setRelativeBounds (*child, "0, 0, left + parent.width, top + parent.height");
    };

    background = new SxColorComponent();
    background->setColour (toPixel (0xFF414141));
    addLayer (background, true);

    editBackground = new SxColorComponent();
    editBackground->setColour (toPixel (0xFFFFFFFF));
    addLayer (editBackground, false);

    label = new SxLabel ({}, text);
    label->setFont (Font (12.0f));
    label->setJustificationType (Justification::centredRight);
    label->setColour (Label::textColourId, Colours::white);
    label->addMouseListener (this, true);
    addLayer (label, true);

    editor = new TextEditor ("EditableNumberTextEditor");
    editor->addListener (this);
    editor->setBorder ({});
    editor->setColour (TextEditor::backgroundColourId, Colours::white);
    editor->setColour (TextEditor::textColourId, Colours::black);
    editor->setColour (TextEditor::highlightedTextColourId, Colours::black);
    editor->setColour (CaretComponent::caretColourId, Colours::black);
    editor->applyFontToAllText (editor->getFont().withHeight (12.0f));
    editor->setSelectAllWhenFocused (true);
    editor->setInputRestrictions (4, "0123456789+-");
    editor->setText (text, false);
    addLayer (editor, false);
}

EditableNumber::~EditableNumber()
{
    editor->removeListener (this);
    deleteAllChildren();
}

void EditableNumber::setRange (double newMinimum, double newMaximum)
{
    minimum = (int) newMinimum;
    maximum = (int) newMaximum;
}

int EditableNumber::getValue()
{
    const auto value = std::atoi (editor->getText().toRawUTF8()); // knows a leading plus sign
    return minimum > value ? minimum : jmin (maximum, value);
}

void EditableNumber::mouseUp (const MouseEvent&)
{
    editBackground->setVisible (true);
    editor->setText (label->getText(), true);
    editor->setVisible (true);
    editor->grabKeyboardFocus();
}

void EditableNumber::textEditorReturnKeyPressed (TextEditor&) { commit (&EditableNumberCallback::numberReturnPressed); }
void EditableNumber::textEditorFocusLost (TextEditor&) { commit (&EditableNumberCallback::numberFocusLost); }

void EditableNumber::commit (void (EditableNumberCallback::*tell) (String, int))
{
    const SafePointer<EditableNumber> self (this);
    const auto text = editor->getText();
    label->setText (text, dontSendNotification);
    editor->setVisible (false); // which takes the focus away and commits once more

    if (self != nullptr && owner != nullptr)
        (owner->*tell) (text, getValue());

    if (self != nullptr)
        editBackground->setVisible (false);
}
