#include "studio/sheets/SheetInspector.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/fields/KelvaneTextEditor.h"
#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/fields/SxLabelSlider.h"
#include "studio/sheets/BackgroundInspector.h"
#include "studio/sheets/KelvaneEffect.h"
#include "studio/sheets/SheetHost.h"

namespace
{
constexpr int left = 7;
constexpr int buttonHeight = 30, boxHeight = 28;

/** Controls one below the other, at given heights. */
class Column : public SxComponent
{
public:
    explicit Column (KelvaneEffect& sheetToEdit)
        : sheet (sheetToEdit)
    {
    }

protected:
    template <class Control>
    Control* add (Control* control, int y, int height)
    {
        addAndMakeVisible (control);
        setRelativeBounds (*control, String (left) + ", " + String (y) + ", parent.width, top + " + String (height));
        setSize (getWidth(), jmax (getHeight(), y + height));
        return control;
    }

    Button* addButton (const String& name, const String& text, int y, std::function<void()> action)
    {
        auto* button = add (new SxThreeImageButton (name, text, false), y, buttonHeight);
        button->onClick = std::move (action);
        return button;
    }

    Label* addNote (const String& name, const String& text, int y, int height)
    {
        auto* note = addCaption (*this, name, text, "0, 0, 0, 0", Justification::topLeft);
        note->setColour (Label::textColourId, Colours::white);
        note->setMinimumHorizontalScale (1.0f);
        note->setBorderSize ({});
        return add (note, y, height);
    }

    SxComboBox* addBox (const String& name, const StringArray& items, int selectedId, int y, const String& tooltip = {},
                        bool fontPreview = false)
    {
        auto* box = new SxComboBox (name, 400, fontPreview);
        box->setMouseClickGrabsKeyboardFocus (false); // who writes a text goes on after the choice of a font
        add (box, y, boxHeight);
        box->addItemList (items, 1);
        box->setSelectedId (selectedId, dontSendNotification);
        box->setTooltip (tooltip);
        return box;
    }

    KelvaneEffect& sheet;
};

class DesignInspector : public Column
{
public:
    explicit DesignInspector (KelvaneEffect& sheetToEdit)
        : Column (sheetToEdit)
    {
        addButton ("kelvaneDesignEditor", "Edit Sheet...", 12,
                   [this]
                   {
                       if (auto* host = SheetHost::getInstance())
                           host->openDesignEditor (&sheet);
                   });
        addFlip ("kelvaneFlipHorizontal", "tool_flip-h", "Flip Horizontal", "Flip the entire sheet horizontally.", left,
                 true);
        addFlip ("kelvaneFlipVertical", "tool_flip-v", "Flip Vertical", "Flip the entire sheet vertically.", left + 36,
                 false);
    }

private:
    void addFlip (const String& name, const String& picture, const String& title, const String& tooltip, int x,
                  bool horizontal)
    {
        const auto normal = getInterfaceImage (picture), active = getInterfaceImage (picture + "-active");
        auto* button = add (new SxImageButton (name), 54, 32);
        button->setImages (false, true, true, normal, 1.0f, {}, active, 1.0f, {}, active, 1.0f, {});
        button->setTitle (title);
        button->setTooltip (tooltip);
        setRelativeBounds (*button, String (x) + ", 54, left + 32, top + 32");
        button->onClick = [this, horizontal] { sheet.flip (horizontal); };
    }
};

class GroupInspector : public Column
{
public:
    explicit GroupInspector (KelvaneEffect& sheetToEdit)
        : Column (sheetToEdit)
    {
        addButton ("kelvaneVectorize", "Replace From Image...", 12,
                   [this]
                   {
                       if (auto* host = SheetHost::getInstance())
                           host->openVectorizeWizard (&sheet);
                   });
        addNote ("kelvaneGroupNote",
                 String ((int) sheet.subLayers.size())
                     + " editable pieces. Expand this group in Layers to select a piece. Select the group to move "
                       "everything together.",
                 54, 66);
    }
};

/** Of sheets that are one piece of one colour. */
class ArtworkInspector : public Column, private SxColorPickerCallback
{
protected:
    explicit ArtworkInspector (KelvaneEffect& sheetToEdit)
        : Column (sheetToEdit)
        , fill (add (new SxLabelColorPicker ("kelvaneColor", "Fill", &sheet.fillColour, false, false), 12, 42))
    {
        fill->callback = this;
        fill->updateComponent();
    }

    SxLabelColorPicker* fill;

private:
    void colourChanged (Component*, SxRgbaPixel) override { sheet.markChanged (! isMouseDragging(), true); }
};

class ShapeInspector : public ArtworkInspector
{
public:
    explicit ShapeInspector (KelvaneEffect& sheetToEdit)
        : ArtworkInspector (sheetToEdit)
        , shapes (addBox ("kelvaneShape",
                          { "Rounded Rectangle", "Rectangle", "Ellipse", "Ring", "Star", "Heart", "Leaf", "Arch" }, 0,
                          66, "Choose a vector shape"))
    {
        shapes->addItem ("Imported Artwork", KelvaneDesignItem::importedShape);
        shapes->onChange = [this]
        {
            if (const int id = shapes->getSelectedId(); id > 0 && id != KelvaneDesignItem::importedShape)
                sheet.chooseShape (id);
        };

        addButton ("kelvaneImportSVG", "Import SVG", 108, [this] { sheet.importSvg(); });
        addButton ("kelvaneVectorize", "Vectorize Image...", 152,
                   [this]
                   {
                       if (auto* host = SheetHost::getInstance())
                           host->openVectorizeWizard (sheet.sourcePicture != nullptr ? &sheet : nullptr);
                   });
        note = addNote ("kelvaneNote", {}, 196, 100);
        updateComponent();
    }

    void updateComponent() override
    {
        constexpr int imported = KelvaneDesignItem::importedShape;
        const bool hasArtwork = sheet.sourcePicture != nullptr || sheet.svgDrawable != nullptr;

        fill->updateComponent();
        fill->setEnabled (! hasArtwork);
        shapes->setItemEnabled (imported, hasArtwork || sheet.shape == imported);
        shapes->setSelectedId (hasArtwork ? imported : sheet.shape, dontSendNotification);
        note->setText (sheet.svgDrawable != nullptr
                           ? "SVG colors and curves are preserved. Choose a shape to replace the imported artwork."
                           : "Choose a shape, import SVG, or vectorize an image into grouped pieces. Use Selection to "
                             "move, resize and rotate.",
                       dontSendNotification);
    }

private:
    SxComboBox* shapes;
    Label* note;
};

/** Of lettering in older projects. */
class TextInspector : public ArtworkInspector
{
public:
    explicit TextInspector (KelvaneEffect& sheetToEdit)
        : ArtworkInspector (sheetToEdit)
    {
        addEditor();
        addFonts();

        auto* style = addBox ("kelvaneFontStyle", { "Regular", "Bold", "Italic", "Bold Italic" },
                              sheet.lettering.style + 1, 198, "Font style");
        style->onChange = [this, style] { changeLettering (sheet.lettering.style, style->getSelectedId() - 1); };

        auto* alignment = addBox ("kelvaneTextAlignment", { "Align Left", "Align Center", "Align Right" },
                                  sheet.lettering.alignment + 1, 238, "Text alignment");
        alignment->onChange = [this, alignment]
        { changeLettering (sheet.lettering.alignment, alignment->getSelectedId() - 1); };

        addSpacing();
        addButton ("kelvaneTextSheet", "Edit Sheet...", 340,
                   [this]
                   {
                       if (auto* host = SheetHost::getInstance())
                           host->openDesignEditor (&sheet);
                   });
        note = addNote ("textSheetNote", {}, 386, 90);
        showNote();
    }

    void updateComponent() override { fill->updateComponent(); }

private:
    Label* note;

    void layoutText()
    {
        sheet.layoutText();
        showNote();
    }

    void showNote()
    {
        const auto missing = sheet.lettering.describeMissingLetters();
        note->setText (
            missing.isNotEmpty() ? missing
            : sheet.lettering.textSheet.isSheet
                ? String ("This is an older text sheet. Open Edit Sheet and Apply to convert it into an "
                          "editable Design layer.")
                : String ("This is legacy text artwork. Open Edit Sheet and Apply to turn it into a connected "
                          "Design layer."),
            dontSendNotification);
    }

    template <class Value>
    void changeLettering (Value& setting, const Value& value)
    {
        setting = value;
        layoutText();
        sheet.markChanged (true, true);
    }

    void addEditor()
    {
        auto* editor = add (new KelvaneTextEditor ("Kelvane text"), 66, 78);
        editor->setMultiLine (true, true);
        editor->setReturnKeyStartsNewLine (true);
        editor->setInputRestrictions (600);
        editor->setText (sheet.lettering.text, false);
        editor->onTextChange = [this, editor]
        {
            sheet.lettering.text = editor->getText();
            layoutText();
            sheet.markChanged (false, true);
        };
        editor->onFocusLost = [this] { sheet.flushPendingUpdate(); };
    }

    void addFonts()
    {
        auto names = Font::findAllTypefaceNames();
        names.sort (true);

        if (! names.contains (sheet.lettering.fontName))
            names.insert (0, sheet.lettering.fontName);

        auto* fonts =
            addBox ("kelvaneFont", names, names.indexOf (sheet.lettering.fontName) + 1, 158, "Font family", true);
        fonts->onChange = [this, fonts] { changeLettering (sheet.lettering.fontName, fonts->getText()); };
    }

    void addSpacing()
    {
        auto* row = add (new SxLabelSlider ("kelvaneLetterSpacing", nullptr, "Letter Spacing", false), 280, 44);
        row->caption->setBorderSize ({});
        auto* slider = row->slider;
        slider->setRange (-5, 30, 1);
        slider->setTextValueSuffix (" %");
        slider->setValue (roundToInt (sheet.lettering.letterSpacing * 100), dontSendNotification);
        slider->setChangeNotificationOnlyOnRelease (false);
        slider->onValueChange = [this, slider]
        {
            sheet.lettering.letterSpacing = (float) slider->getValue() / 100;
            layoutText();
            sheet.markChanged (false, true);
        };
        slider->onDragEnd = [this] { sheet.flushPendingUpdate(); };
    }
};
} // namespace

std::unique_ptr<SxComponent> createSheetInspector (KelvaneEffect& sheet)
{
    switch (sheet.kind)
    {
        case SheetKind::background: return std::make_unique<BackgroundInspector> (sheet);
        case SheetKind::design: return std::make_unique<DesignInspector> (sheet);
        case SheetKind::image: return std::make_unique<GroupInspector> (sheet);
        case SheetKind::text: return std::make_unique<TextInspector> (sheet);
        case SheetKind::vector:
        case SheetKind::clipArt:
        case SheetKind::designItem: break;
    }

    return std::make_unique<ShapeInspector> (sheet);
}
