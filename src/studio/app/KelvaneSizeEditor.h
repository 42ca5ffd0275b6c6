#pragma once

#include "engine/design/KelvaneDocument.h"

class SxComboBox;

/** Width and height of a canvas, typed in millimetres or inches, or with a unit of their own. A text that nobody has
   changed stands for the exact value that it was made from. */
class KelvaneSizeEditor : public Component, private ComboBox::Listener, private TextEditor::Listener
{
public:
    KelvaneSizeEditor();
    ~KelvaneSizeEditor() override;

    void setDocument (const KelvaneDocument&);

    /** Without what was typed since. */
    const KelvaneDocument& getDocument() const { return document; }

    /** False for texts that are no numbers, which leave the result alone, and for sizes that no canvas can have. */
    bool readDocument (KelvaneDocument& result) const;

    void focusWidthField();

    std::function<void()> onTextChanged, onReturnKey;

    void resized() override;
    void mouseUp (const MouseEvent&) override;
    bool keyPressed (const KeyPress&) override;

private:
    void refreshTexts();
    void comboBoxChanged (ComboBox*) override;
    void textEditorTextChanged (TextEditor&) override;

    KelvaneDocument document;
    Label widthLabel, heightLabel;
    TextEditor widthField, heightField;
    std::unique_ptr<SxComboBox> unitChooser;
    String shownWidth, shownHeight;
};
