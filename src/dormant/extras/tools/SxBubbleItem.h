#pragma once

#include "framework/tools/SxFunItem.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "framework/widgets/tabs/SegmentControllerCallback.h"

class SxBubbleLookAndFeel;
class SxColorPicker;
class SxComboBox;

/** A speech bubble: the picture that its owner gives it, with a short text in the area that the owner names. A new one
    has a text and a typeface by chance, and building its panel picks another typeface. Message thread only. */
class SxBubbleItem : public SxFunItem,
                     public ComboBox::Listener,
                     public SxColorPickerCallback,
                     public Button::Listener,
                     public SegmentControllerCallback,
                     public TextEditor::Listener
{
public:
    SxBubbleItem();
    ~SxBubbleItem() override;

    void copyFrom (const SxFunItem&) override;
    SxFunItem* clone() override { return new SxBubbleItem(); }
    void createEditPanel() override;
    SxPoint getDefaultSize() override { return { 340, 330 }; }
    void populateEditPanel (SxComponent* inner) override;
    SxPoint getDisplaySize() override;
    void editPanelButtonClicked (Button*) override;
    void showItemEditor() override;
    void loadFromPropertySet (SxPropertySet&) override;
    void saveToPropertySet (SxPropertySet&) override;
    String getTypeName() override { return "BubbleItem"; }
    SxImageRgbaBytes* getDisplayImage() override
    {
        return (renderedPicture != nullptr ? renderedPicture : picture).get();
    }

    virtual void syncAlignmentControl();
    virtual void renderBubble();
    virtual void finishEditing();

    /** Shows colour, typeface and text in the panel. */
    void syncControls();

    void comboBoxChanged (ComboBox*) override;
    void colourChanged (Component*, SxRgbaPixel) override;
    void buttonClicked (Button* button) override { editPanelButtonClicked (button); }
    void segmentSelected (int index, SegmentController*) override;
    void textEditorTextChanged (TextEditor&) override;
    void controlChanged (Component*) override;

    String text;
    SxRect textBounds = kUnsetRect; // in pixels of the bubble's picture; no text is drawn while it is unset
    SxRgbaPixel textColor { 255, 0, 0, 0 };
    int alignmentMode = 1; // 0 left, 1 centred, 2 right

    /** In fontNames; any position outside the list means the default font. */
    int currentSelectedFont = 0;

    const StringArray fontNames;
    SxRef<SxImageRgbaBytes> renderedPicture;

private:
    void pickRandomFont();
    Font getFont (float height) const;
    void drawText (Graphics&) const;
    void closeCallOut();
    void createFontComboBox();
    void addTextEditor (Component& inner);
    void addDateButton (Component& inner);
    void addAlignmentControl (Component& inner);

    std::unique_ptr<SxBubbleLookAndFeel> bubbleLookAndFeel;

    // They go with the panel; until there is one the item owns the combo box.
    Component::SafePointer<SxComboBox> fontComboBox;
    Component::SafePointer<TextEditor> textEditor;
    Component::SafePointer<SxColorPicker> textColorPicker;
    Component::SafePointer<Button> dateButton;
    Component::SafePointer<SegmentController> alignmentControl;
};
