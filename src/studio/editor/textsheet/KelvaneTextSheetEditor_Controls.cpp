#include "studio/editor/textsheet/KelvaneTextSheetEditor.h"

#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/fields/KelvaneDimensionSlider.h"
#include "framework/widgets/fields/KelvaneTextEditor.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/panels/SxScroller.h"
#include "studio/editor/controls/KelvaneSupportCombo.h"
#include "studio/editor/textsheet/TextSheetCanvas.h"

// The controls of the text-sheet editor: making them, placing them and showing the design in them.

namespace
{
constexpr double letterHeight = KelvaneTextDesign::letterHeight;
constexpr double letterHeightOfFrameWidth = letterHeight / KelvaneTextDesign::frameWidth,
                 letterHeightOfFrameHeight = letterHeight / KelvaneTextDesign::frameHeight;
constexpr int footerBandHeight = 62;

template <class Control>
Control* addTo (Component& parent, Control* control)
{
    control->setComponentID (control->getName());
    control->setPositioner (nullptr); // some place themselves
    parent.addAndMakeVisible (control);
    return control;
}
} // namespace

SxComboBox* KelvaneTextSheetEditor::addBox (Component& parent, const char* name, const StringArray& choices,
                                            bool fontPreview)
{
    auto* box = addTo (parent, new SxComboBox (name, fontPreview ? 480 : 380, fontPreview));
    box->addItemList (choices, 1);
    return box;
}

Slider* KelvaneTextSheetEditor::addSlider (const char* name, const char* caption, Range<double> range, double step,
                                           const char* suffix, std::function<void (double)> change)
{
    auto* slider = addTo (*inspector->getViewedComponent(), new KelvaneDimensionSlider (name, caption))->slider;
    slider->setRange (range, step);
    slider->setTextValueSuffix (suffix);
    slider->onDragEnd = [this] { pushHistory(); };
    slider->onValueChange = [this, slider, change = std::move (change)]
    {
        change (slider->getValue());
        design.placement.updateCorners();
        changeGoesOn();
    };

    return slider;
}

Label* KelvaneTextSheetEditor::addLabel (const char* name, Colour textColour)
{
    auto* label = addTo (*this, new SxLabel (name, {}));
    label->setFont (Font (14.0f));
    label->setColour (Label::textColourId, textColour);
    label->setInterceptsMouseClicks (false, false);
    return label;
}

Button* KelvaneTextSheetEditor::addButton (const char* name, const char* caption, std::function<void()> clicked)
{
    auto* button = addTo (*this, new SxThreeImageButton (name, caption, String (name) == "sheetApply"));
    button->onClick = std::move (clicked);
    return button;
}

void KelvaneTextSheetEditor::addInspector()
{
    auto* content = new SxComponent();
    inspector = addTo (*this, new SxScroller ("textSheetScroller"));
    inspector->setScrollBarsShown (true, false);
    inspector->setViewedComponent (content, true);

    mode = addBox (*content, "sheetMode", { "Solid lettering + frame", "Cutout lettering" });
    mode->onChange = [this] { chooseType (false); };

    text = addTo (*content, new KelvaneTextEditor ("sheetText"));
    text->setMultiLine (true, true);
    text->setReturnKeyStartsNewLine (true);
    text->setInputRestrictions (600);
    text->onEscapeKey = [this] { close (false); };
    text->onFocusLost = [this] { pushHistory(); };
    text->onTextChange = [this]
    {
        design.text = text->getText();
        design.buildTextPath();
        changeGoesOn();
    };

    auto fonts = Font::findAllTypefaceNames();
    fonts.sort (true);
    font = addBox (*content, "sheetFont", fonts, true);
    style = addBox (*content, "sheetStyle", { "Regular", "Bold", "Italic", "Bold Italic" });
    alignment = addBox (*content, "sheetAlignment", { "Align Left", "Align Center", "Align Right" });

    for (auto* box : { font, style, alignment })
        box->onChange = [this] { chooseType (true); };

    size = addSlider ("sheetSize", "Text size", { 1, 200 }, 0.5, " mm",
                      [this] (double mm)
                      {
                          design.placement.scale = { (float) (mm / document.widthMM / letterHeightOfFrameWidth),
                                                     (float) (mm / document.heightMM / letterHeightOfFrameHeight) };
                      });
    tracking = addSlider ("sheetTracking", "Letter spacing", { -5, 30 }, 1, " %",
                          [this] (double percent)
                          {
                              design.letterSpacing = (float) percent / 100;
                              design.buildTextPath();
                          });
    lines = addSlider ("sheetLines", "Line spacing", { 50, 250 }, 5, " %",
                       [this] (double percent)
                       {
                           design.textSheet.lineSpacing = percent / 100;
                           design.buildTextPath();
                       });
    rotation = addSlider ("sheetRotation", "Rotation", { -180, 180 }, 1, " deg",
                          [this] (double degrees) { design.placement.orientation = degreesToRadians (degrees); });
    border = addSlider ("sheetBorder", "Border", { 0.5, 30 }, 0.5, " mm",
                        [&sheet = design.textSheet] (double mm)
                        { sheet.borderLeftMM = sheet.borderTopMM = sheet.borderRightMM = sheet.borderBottomMM = mm; });
    bridgeWidth = addSlider ("sheetBridge", "Bridge width", { 0.25, 10 }, 0.25, " mm",
                             [this] (double mm) { design.textSheet.bridgeMM = mm; });

    supports = addTo (*content, new KelvaneSupportCombo ("sheetSupports"));
    supports->onChoice = [this] (int id) { chooseSupports (id); };
}

void KelvaneTextSheetEditor::addWindowControls()
{
    title = addLabel ("title", Colours::white);
    title->setFont (Font (23.0f));
    title->setText ("Text Sheet", dontSendNotification);
    status = addLabel ("status", Colours::lightgrey);
    help = addLabel ("help", Colours::lightgrey);

    applyButton = addButton ("sheetApply", "Apply",
                             [this]
                             {
                                 if (hasCurrentResult())
                                     close (true);
                             });
    cancelButton = addButton ("sheetCancel", "Cancel", [this] { close (false); });
    undoButton = addButton ("sheetUndo", "Undo", [this] { stepHistory (-1); });
    redoButton = addButton ("sheetRedo", "Redo", [this] { stepHistory (1); });
    fitButton = addButton ("sheetFit", "Fit", [this] { canvas->fit(); });

    tool = addBox (*this, "sheetTool",
                   { "Move Text", "Rectangle Opening", "Ellipse Opening", "Add Bridge", "Edit Openings / Bridges" });
    tool->onChange = [this]
    {
        pushHistory();
        clearSelection();
        refreshHelp();
        canvas->repaint();
    };

    removeButton = addButton ("sheetRemove", "Remove Selected", [this] { removeSelected(); });
}

KelvaneTextSheetEditor::Tool KelvaneTextSheetEditor::getTool() const { return (Tool) jmax (1, tool->getSelectedId()); }

void KelvaneTextSheetEditor::refreshControls()
{
    const auto& sheet = design.textSheet;

    if (text->getText() != design.text)
        text->setText (design.text, false);

    font->setText (design.fontName, dontSendNotification);
    style->setSelectedId (design.style + 1, dontSendNotification);
    alignment->setSelectedId (design.alignment + 1, dontSendNotification);
    mode->setSelectedId (sheet.cutout ? 2 : 1, dontSendNotification);
    supports->showSupportsOf (sheet);

    const auto show = [] (Slider* slider, double value) { slider->setValue (value, dontSendNotification); };
    show (size, design.placement.scale.x * document.widthMM * letterHeightOfFrameWidth);
    show (tracking, design.letterSpacing * 100);
    show (lines, sheet.lineSpacing * 100);
    show (rotation, radiansToDegrees (design.placement.orientation));
    show (border, jmax (sheet.borderLeftMM, sheet.borderTopMM, sheet.borderRightMM, sheet.borderBottomMM));
    show (bridgeWidth, sheet.bridgeMM);

    refreshButtons();
}

void KelvaneTextSheetEditor::refreshButtons()
{
    undoButton->setEnabled (history.canStep (-1) || snapshotDue > 0);
    redoButton->setEnabled (history.canStep (1));
    removeButton->setEnabled (selectedOpening >= 0 || selectedBridge >= 0);
}

void KelvaneTextSheetEditor::refreshHelp()
{
    help->setText (getTool() == Tool::edit
                       ? "Drag an opening or any bridge and its handles. Editing automatic bridges fixes the layout; "
                         "choose an automatic mode to regenerate."
                       : "Drag to " + tool->getText().toLowerCase()
                             + ". Scroll to zoom; Option-drag to pan. Cyan shows automatic supports.",
                   dontSendNotification);
}

void KelvaneTextSheetEditor::paint (Graphics& g)
{
    g.fillAll (Colour (0xff353535));
    g.setColour (Colour (0xff3d3d3d));
    g.fillRect (getLocalBounds().removeFromBottom (footerBandHeight));
}

void KelvaneTextSheetEditor::parentSizeChanged()
{
    if (auto* parent = getParentComponent())
        setBounds (parent->getLocalBounds());
}

void KelvaneTextSheetEditor::resized()
{
    const int w = getWidth(), h = getHeight(), column = jlimit (230, 300, w / 4), left = column + 28;

    title->setBounds (20, 12, 250, 32);
    undoButton->setBounds (w - 300, 16, 80, 28);
    redoButton->setBounds (w - 210, 16, 80, 28);
    fitButton->setBounds (w - 110, 16, 80, 28);

    inspector->setBounds (12, 58, column, jmax (h - 134, 80));
    layOutInspector();

    tool->setBounds (left, 58, jlimit (100, 380, w - column - 214), 28);
    removeButton->setBounds (w - 178, 58, 162, 28);
    canvas->setBounds (left, 98, jmax (w - column - 44, 50), jmax (h - 208, 50));
    help->setBounds (left, h - 105, w - column - 44, 42);

    status->setBounds (20, h - 54, jmax (w - 260, 50), 42);
    cancelButton->setBounds (w - 230, h - 48, 94, 30);
    applyButton->setBounds (w - 122, h - 48, 102, 30);
}

void KelvaneTextSheetEditor::layOutInspector()
{
    auto& content = *inspector->getViewedComponent();
    content.setSize (inspector->getWidth() - 12, 622);
    auto column = content.getLocalBounds().reduced (8, 4);

    const auto place = [&column] (Component* control, int height, int gap)
    {
        control->setBounds (column.removeFromTop (height));
        column.removeFromTop (gap);
    };

    place (mode, 28, 12);
    place (text, 88, 12);

    for (auto* box : { font, style, alignment })
        place (box, 28, 10);

    for (auto* slider : { size, tracking, lines, rotation, border, bridgeWidth })
        place (slider->getParentComponent(), 44, 10);

    place (supports, 28, 0);
}
