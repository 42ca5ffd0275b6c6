#pragma once

#include "dormant/controls/fields/EditableNumberCallback.h"
#include "framework/widgets/base/SxComponent.h"

class SxColorComponent;
class SxLabel;

/** A small whole number that turns into a text box when it is clicked. The text stays as typed; only the value that
    the owner is told lies within the range. */
class EditableNumber : public SxComponent, public Button::Listener, public TextEditor::Listener
{
public:
    EditableNumber (const String& text, EditableNumberCallback* owner);
    ~EditableNumber() override;

    /** -100 to 100 at first. */
    virtual void setRange (double minimum, double maximum);
    /** For a button that the owner registers the field with. */
    virtual void handleButtonClick (Button*) {}
    virtual int getValue();

    void buttonClicked (Button* button) override { handleButtonClick (button); }
    void mouseDown (const MouseEvent&) override {}
    void mouseDrag (const MouseEvent&) override {}
    void mouseUp (const MouseEvent&) override;
    void textEditorReturnKeyPressed (TextEditor&) override;
    void textEditorFocusLost (TextEditor&) override;

    SxColorComponent *background, *editBackground; /**< children; the second one only shows while editing */
    SxLabel* label;                                /**< child */
    TextEditor* editor;                            /**< child */

private:
    void commit (void (EditableNumberCallback::*tell) (String, int));

    EditableNumberCallback* owner; /**< not owned */
    int minimum = -100, maximum = 100;
};
