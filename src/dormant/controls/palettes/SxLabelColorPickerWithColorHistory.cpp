#include "dormant/controls/palettes/SxLabelColorPickerWithColorHistory.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/colour/SxColorButton.h"
#include "dormant/controls/palettes/PaletteFiles.h"
#include "framework/core/Resources.h"
#include "framework/presets/PanelParts.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/host/WaitForPreview.h"

static const String loadName ("loadButton"), saveName ("saveButton"), resetName ("resetToolButton");

class SxLabelColorPickerWithColorHistory::Picker : public SxColorPicker
{
public:
    using SxColorPicker::SxColorPicker;

    void closePopUp()
    {
        if (callOutBox != nullptr)
            callOutBox->mouseUpAttemptWhenModal();
    }
};

SxLabelColorPickerWithColorHistory::SxLabelColorPickerWithColorHistory (const String& name, const String& caption,
                                                                        ColorHistoryAddon* historyToShow,
                                                                        SxRgbaPixel* boundColour, bool, bool panelMode)
    : ColorHistoryPanel (name, "0, 0, left + parent.width, top + 200", *historyToShow)
    , colour (*boundColour)
{
    history.setChangedCallback (this);

    chipContainer = addToRow (*this, new SxComponent ("colorButtonContainerComp"),
                              "0, 0, left + parent.width, top + parent.height");
    chipContainer->setInterceptsMouseClicks (false, true);
    paletteLabel = addRowCaption (*chipContainer, "brushSize", {}, "0, 64, left + 190, top + 23");
    showPaletteName ({});
    addChips (*chipContainer, 3, 9, { 10, 90, 20, 20 }, 24);

    addRowCaption (*this, "SxLabelColorPickerWithColorHistoryLabel", caption, "0, 0, left + 150, top + 23");
    addRowCaption (*this, "SxLabelColorPickerWithColorHistoryPaletteLabel", "Color Palettes",
                   "100, 0, left + 150, top + 23");

    picker = addToRow (*this, new Picker (name + "Color", Colours::black, Colours::black, panelMode),
                       "10, 23, left + 35, top + 35");
    picker->callback = this;

    addHistoryButtons ("_lessSpace", "55, 17, left + 22, top + 28", "55, 40, left + 22, top + 22");
    addColorButton->setTooltip ("Add the chosen color to the color palette");
    removeColorButton->setTooltip ("Erase the selected color from the palette");
    addPaletteButtons();

    chipMarker = addPicture (*this, {}, "ImageListBorder");
    markChip (nullptr);
    updateComponent();
}

SxLabelColorPickerWithColorHistory::~SxLabelColorPickerWithColorHistory() = default;

void SxLabelColorPickerWithColorHistory::addPaletteButtons()
{
    const auto addButton = [this] (Button* button, const String& bounds, const String& tooltip)
    {
        addToRow (*this, button, bounds)->addListener (this);
        button->setTooltip (tooltip);
    };

    addButton (new SxThreeImageButton (loadName, "Load", false), "90, 29, left + 50, top + 23",
               "Load in a color palette");
    addButton (new SxThreeImageButton (saveName, "Save", false), "150, 29, left + 50, top + 23",
               "Save a color palette to use later");

    const auto arrow = getInterfaceImage ("icon_Mtab_reset");
    auto* reset = new SxImageButton (resetName);
    reset->setImages (false, true, true, arrow, 1.0f, {}, arrow, 1.0f, {}, getInterfaceImage ("icon_Mtab_reset_active"),
                      1.0f, {});
    addButton (reset, "210, 27, left + 24, top + 24",
               "Reset the color palette. This removes the palette to allow for a new one to be created.");
}

void SxLabelColorPickerWithColorHistory::updateComponent()
{
    picker->setColour (colour);
    ColorHistoryPanel::updateComponent();

    for (auto* chip : chipButtons)
        chip->edgeColour = chip->colour.isTransparent() ? Colours::transparentBlack : Colours::black;

    const auto& entries = history.getColours();
    paletteLabel->setVisible (
        std::any_of (entries.begin(), entries.end(), [] (auto entry) { return entry.alpha != 0; }));
}

// The owner comes last: it may delete the control.
void SxLabelColorPickerWithColorHistory::refreshAndTell()
{
    updateComponent();
    tellControlChanged (controlCallback, this);
}

void SxLabelColorPickerWithColorHistory::markChip (const Component* chip)
{
    chipMarker->setAlpha (chip != nullptr ? 1.0f : 0.0f);

    if (chip != nullptr)
        chipMarker->setBounds (chip->getBounds().expanded (1));
}

void SxLabelColorPickerWithColorHistory::showPaletteName (const String& name)
{
    paletteLabel->setText ("Color Palette : " + name, dontSendNotification);
}

void SxLabelColorPickerWithColorHistory::buttonClicked (Button* button)
{
    if (button->getName() == loadName)
        showPaletteList();
    else if (button->getName() == saveName)
        askForPaletteName();
    else if (button->getName() == resetName)
        askToReset();
    else
        ColorHistoryPanel::buttonClicked (button);
}

void SxLabelColorPickerWithColorHistory::chipClicked (SxColorButton& chip, SxRgbaPixel entry)
{
    waitForPreview();
    colour = entry;
    markChip (&chip);
    refreshAndTell();
}

void SxLabelColorPickerWithColorHistory::addClicked()
{
    // A new colour goes to the front; one that is there already stays where it is.
    const auto& entries = history.getColours();
    const auto place = (size_t) (std::find (entries.begin(), entries.end(), colour) - entries.begin());
    markChip (place == entries.size()      ? chipButtons.front()
              : place < chipButtons.size() ? chipButtons[place]
                                           : nullptr);
    history.addColour (colour);
}

void SxLabelColorPickerWithColorHistory::removeClicked()
{
    markChip (nullptr);
    history.removeColour (colour);
}

void SxLabelColorPickerWithColorHistory::askToReset()
{
    const auto answered = [self = SafePointer<SxLabelColorPickerWithColorHistory> (this)] (int confirmed)
    {
        if (self == nullptr)
            return;

        self->resetQuestion.reset();

        if (confirmed != 0)
        {
            self->markChip (nullptr);
            self->history.clear();
        }
    };

    resetQuestion.reset (getLookAndFeel().createAlertWindow ("Reset Color Palettes?",
                                                             "This will clear your current color palette selection",
                                                             "OK", "Cancel", {}, MessageBoxIconType::NoIcon, 2, this));
    resetQuestion->setAlwaysOnTop (true);
    resetQuestion->enterModalState (true, ModalCallbackFunction::create (answered));
}

void SxLabelColorPickerWithColorHistory::colourChanged (Component*, SxRgbaPixel picked)
{
    waitForPreview();

    if (std::exchange (colour, picked) == picked)
        return;

    markChip (nullptr);
    removeColorButton->setEnabled (false);
    refreshAndTell();
}

void SxLabelColorPickerWithColorHistory::colorHistoryChanged (std::vector<SxRgbaPixel> colours, bool edited)
{
    applyPaletteColours (std::move (colours));

    if (edited)
    {
        showPaletteName ({});
        tellControlChanged (controlCallback, this);
    }
}

void SxLabelColorPickerWithColorHistory::colorPaletteSelected (String name, std::vector<SxRgbaPixel> colours)
{
    markChip (nullptr);
    showPaletteName (name);
    applyPaletteColours (std::move (colours));
    chipContainer->setAlpha (0.0f);
    animator.fadeIn (chipContainer, 600);
    tellControlChanged (controlCallback, this);
}

bool SxLabelColorPickerWithColorHistory::savePalette (String name) { return writePalette (name, history); }

void SxLabelColorPickerWithColorHistory::nameEntered (String name, SxNamingDialog*)
{
    if (! savePalette (name))
        return;

    showPaletteName (name);
    tellControlChanged (controlCallback, this);
}

void SxLabelColorPickerWithColorHistory::colourSelectorFinished() { static_cast<Picker*> (picker)->closePopUp(); }
