#include "dormant/extras/tools/SxBubbleItem.h"

#include "dormant/controls/RowParts.h"
#include "dormant/extras/tools/CanvasAreas.h"
#include "dormant/extras/tools/SxBubbleLookAndFeel.h"
#include "framework/core/Resources.h"
#include "framework/core/SharedHelpers.h"
#include "framework/core/SxPropertySet.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/panels/SxPanelComponent.h"
#include "framework/widgets/pictures/SxImageComponent.h"
#include "framework/widgets/tabs/SegmentController.h"

namespace
{
constexpr float editorFontHeight = 40, bubbleFontHeight = 225;

/** Far more than a bubble can show. Laying out a word takes the square of its length: 30,000 letters, many seconds. */
constexpr int mostCharacters = 1000;

/** One of the pictures for placed items, 25 x 20, around a point given in shares of the parent's size. */
void addSign (Component& parent, const String& name, float x, float y)
{
    const void* data = nullptr;
    int length = 0;
    getBuiltInImageRegistry().find (name, data, length);

    auto* sign = new SxImageComponent (name);
    sign->setImage (ImageCache::getFromMemory (data, length), RectanglePlacement::centred);
    sign->setInterceptsMouseClicks (false, false);
    sign->setSize (25, 20);
    parent.addAndMakeVisible (sign);
    sign->setCentreRelative (x, y);
}
}

SxBubbleItem::SxBubbleItem()
    : fontNames (Font::findAllTypefaceNames())
{
    pickRandomFont();
    createFontComboBox();

    const StringArray greetings { "Aha!", "Yes!", "Huh?", "Hey", "Hi", "Whats Up?", "Cool Beans", "Sup?" };
    text = greetings[(int) (randomUnitFloat() * (float) greetings.size())];
}

SxBubbleItem::~SxBubbleItem()
{
    closeCallOut();
    dropEditInterface();
    fontComboBox.deleteAndZero();
}

void SxBubbleItem::copyFrom (const SxFunItem& other)
{
    if (&other == this)
        return;

    SxFunItem::copyFrom (other);
    createEditPanel();

    if (auto* bubble = dynamic_cast<const SxBubbleItem*> (&other))
    {
        alignmentMode = bubble->alignmentMode;
        textBounds = bubble->textBounds;
        text = bubble->text;
        currentSelectedFont = bubble->currentSelectedFont;
        textColor = bubble->textColor;
        renderedPicture =
            bubble->renderedPicture != nullptr ? SxImageRgbaBytes::createCopy (bubble->renderedPicture.get()) : nullptr;
        syncControls();
    }
}

SxPoint SxBubbleItem::getDisplaySize()
{
    const float height = 200 * (documentView != nullptr ? documentView->getImageSizeFactor() : 1.0f);
    const bool hasAspect = picture != nullptr && picture->getNumPixels() > 0;
    return { hasAspect ? height * (float) picture->width / (float) picture->height : height, height };
}

// The picture

void SxBubbleItem::pickRandomFont()
{
    currentSelectedFont = (int) (randomUnitFloat() * (float) jmax (0, fontNames.size() - 1));
}

Font SxBubbleItem::getFont (float height) const
{
    return isPositiveAndBelow (currentSelectedFont, fontNames.size())
               ? Font (fontNames[currentSelectedFont], height, Font::plain)
               : Font (height);
}

void SxBubbleItem::drawText (Graphics& g) const
{
    constexpr float marginShare = 0.05f;
    constexpr int mostLines = 8;
    const auto whole = pixelsOf (textBounds).toFloat().withPosition (textBounds.left, textBounds.top);
    const auto area = whole.reduced (marginShare * whole.getWidth(), marginShare * whole.getHeight());
    const auto justification = alignmentMode == 0   ? Justification::topLeft
                               : alignmentMode == 2 ? Justification::topRight
                                                    : Justification::centredTop;

    GlyphArrangement glyphs;
    glyphs.addFittedText (getFont (bubbleFontHeight), text, area.getX(), area.getY(), area.getWidth(), area.getHeight(),
                          justification, mostLines, 1.0f);
    g.setColour (Colour (textColor.red, textColor.green, textColor.blue));
    glyphs.draw (g);
}

void SxBubbleItem::renderBubble()
{
    waitForPreview();
    renderedPicture = nullptr;

    if (picture == nullptr || picture->getNumPixels() == 0)
        return;

    Image image;
    picture->toJuceImage (image);

    if (! textBounds.isUnset())
    {
        Graphics g (image);
        drawText (g);
    }

    renderedPicture = makeRef<SxImageRgbaBytes> (image);
    updateCorners();
    requestRender (getPixelBounds());
}

// Persistence

void SxBubbleItem::saveToPropertySet (SxPropertySet& set)
{
    SxFunItem::saveToPropertySet (set);
    set.setIntValue ("currentSelectedFont", currentSelectedFont);
    set.setIntValue ("alignmentMode", alignmentMode);
    set.setStringValue ("text", text);
    set.setIntValue ("textColorRed", textColor.red);
    set.setIntValue ("textColorGreen", textColor.green);
    set.setIntValue ("textColorBlue", textColor.blue);
    set.setIntValue ("textColorAlpha", textColor.alpha);
}

void SxBubbleItem::loadFromPropertySet (SxPropertySet& set)
{
    if (editPanel == nullptr)
        createEditPanel(); // built later, it would replace the typeface

    const auto readByte = [&] (const char* key) { return (uint8) set.getIntValue (key); };

    SxFunItem::loadFromPropertySet (set);
    currentSelectedFont = jlimit (-1, std::numeric_limits<int>::max() - 1, set.getIntValue ("currentSelectedFont"));
    alignmentMode = set.getIntValue ("alignmentMode");
    text = set.getValue ("text", text).substring (0, mostCharacters);
    textColor = { readByte ("textColorAlpha"), readByte ("textColorRed"), readByte ("textColorGreen"),
                  readByte ("textColorBlue") };

    syncControls();
    renderBubble();
    refresh();
}

// Building the panel

void SxBubbleItem::createEditPanel()
{
    closeCallOut();
    SxFunItem::createEditPanel();
}

void SxBubbleItem::createFontComboBox()
{
    fontComboBox = new SxComboBox ("textFontComboBox", 250, true);
    fontComboBox->addItemList (fontNames, 1);
    fontComboBox->setSelectedId (currentSelectedFont + 1, dontSendNotification);
    fontComboBox->addListener (this);
}

void SxBubbleItem::addTextEditor (Component& inner)
{
    textEditor = addToRow (inner, new TextEditor ("SxBubbleItemTextEditor"), "8, 10, left + 304, top + 176");
    textEditor->setMultiLine (true, true);
    textEditor->setInputRestrictions (mostCharacters);
    textEditor->setTextToShowWhenEmpty ("Bubble Text....", Colours::dimgrey);
    textEditor->addListener (this);
}

void SxBubbleItem::addDateButton (Component& inner)
{
    dateButton =
        addToRow (inner, new SxThreeImageButton ("SxBubbleItemDateButton", {}, false), "134, 201, left + 59, top + 25");
    dateButton->addListener (this);
    addSign (*dateButton, "butn_calender", 0.5f, 0.5f);
}

void SxBubbleItem::addAlignmentControl (Component& inner)
{
    alignmentControl = new SegmentController (1);
    alignmentControl->setName ("componentSegController");
    addToRow (inner, alignmentControl.getComponent(), "223, 200, left + 95, top + 27");
    alignmentControl->callback = this;
    alignmentControl->addSegments (" ", 3);
    alignmentControl->rebuildButtons();

    addSign (*alignmentControl, "align_left", 0.16f, 0.52f);
    addSign (*alignmentControl, "align_center", 0.48f, 0.52f);
    addSign (*alignmentControl, "align_right", 0.82f, 0.52f);
}

void SxBubbleItem::populateEditPanel (SxComponent* inner)
{
    if (fontComboBox == nullptr)
        createFontComboBox();

    if (bubbleLookAndFeel == nullptr)
        bubbleLookAndFeel = std::make_unique<SxBubbleLookAndFeel>();

    setRelativeBounds (*inner, "10, 27, parent.width - 10, parent.height - 27"); // within the panel's frame
    addTextEditor (*inner);
    addPicture (*inner, {}, "ui_butn-bar", "0, 194, left + 320, top + 44");

    addRowCaption (*inner, "textFontLabel", "Text Font : ", "5, 245, left + 72, top + 17");
    addToRow (*inner, fontComboBox.getComponent(), "74, 240, left + 240, top + 26")
        ->setLookAndFeel (bubbleLookAndFeel.get());
    pickRandomFont();

    addRowCaption (*inner, "SxLabelColorPickerLabel", "Text Color : ", "5, 205, left + 80, top + 17");
    textColorPicker =
        addToRow (*inner, new SxColorPicker ("SxBubbleItemColorPicker", Colours::white, Colours::white, false),
                  "74, 201, left + 26, top + 25");
    textColorPicker->callback = this;

    addDateButton (*inner);
    addAlignmentControl (*inner);
    syncControls();
}

// Editing

void SxBubbleItem::syncControls()
{
    if (textEditor == nullptr)
        return;

    textColorPicker->setColour (textColor);
    fontComboBox->setSelectedId (currentSelectedFont + 1);
    textEditor->setText (text);
    textEditor->applyFontToAllText (getFont (editorFontHeight));
}

void SxBubbleItem::syncAlignmentControl()
{
    if (alignmentControl != nullptr)
        alignmentControl->setSelectedSegment (alignmentMode);
}

void SxBubbleItem::showItemEditor()
{
    if (documentView == nullptr)
        return;

    closeCallOut();

    if (editPanel == nullptr)
        createEditPanel();

    syncAlignmentControl();

    if (renderedPicture == nullptr)
        renderBubble();

    updateCorners();
    const auto target = pixelsOf (documentView->imageRectToView (getPixelBounds()));
    callOutBox = new SxCallOutBox (*editPanel, target, &documentView->getViewComponent(), false);
    callOutBox->closeListener = this;
    callOutBox->swallowsClosingClick = true;
    callOutBox->beginModal();
}

void SxBubbleItem::closeCallOut()
{
    if (const std::unique_ptr<SxCallOutBox> box { std::exchange (callOutBox, nullptr) })
        box->endModal();
}

void SxBubbleItem::finishEditing()
{
    refresh();
    syncControls();
    closeCallOut();

    if (auto* parent = editPanel != nullptr ? editPanel->getParentComponent() : nullptr)
        parent->removeChildComponent (editPanel);
}

void SxBubbleItem::controlChanged (Component* control)
{
    if (control == callOutBox)
        finishEditing();
}

void SxBubbleItem::editPanelButtonClicked (Button* button)
{
    if (button == dateButton.getComponent())
    {
        const Time now = Time::getCurrentTime();
        textEditor->insertTextAtCaret (
            String::formatted ("%d-%d-%d", now.getMonth() + 1, now.getDayOfMonth(), now.getYear()));
    }
    else if (button->getName() == "sxFunItemCloseButton")
    {
        finishEditing();
    }
}

void SxBubbleItem::comboBoxChanged (ComboBox* list)
{
    currentSelectedFont = list->getSelectedId() - 1;

    if (textEditor != nullptr)
        textEditor->applyFontToAllText (getFont (editorFontHeight));

    renderBubble();
}

void SxBubbleItem::colourChanged (Component*, SxRgbaPixel colour)
{
    if (std::exchange (textColor, colour) == colour)
        return;

    syncControls();
    renderBubble();
}

void SxBubbleItem::segmentSelected (int index, SegmentController* row)
{
    if (row == alignmentControl.getComponent())
        alignmentMode = index;

    renderBubble();
}

void SxBubbleItem::textEditorTextChanged (TextEditor& editor)
{
    text = editor.getText().removeCharacters ("\r\n");
    renderBubble();
    refresh();
    syncControls();
}
