#include "framework/widgets/panels/SxPreferenceComponent.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/DialogButton.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/UserSettings.h"
#include "framework/widgets/looks/Palette.h"

namespace
{
bool readFlag (const String& key)
{
    auto* settings = findUserSettings();
    return settings == nullptr || settings->getBoolValue (key, true);
}

uint8 readChannel (const String& channel, int defaultValue)
{
    auto* settings = findUserSettings();
    return (uint8) jlimit (0, 255,
                           settings != nullptr ? settings->getIntValue ("backgroundColor." + channel, defaultValue)
                                               : defaultValue);
}

void addGround (Component& parent, const String& bounds, uint32 colour)
{
    auto* ground = new SxColorComponent();
    ground->setColour (toPixel (colour));
    parent.addAndMakeVisible (ground);
    setRelativeBounds (*ground, bounds);
}
} // namespace

SxPreferenceComponent::SxPreferenceComponent()
    : backgroundColour (readChannel ("alpha", 0), readChannel ("red", 255), readChannel ("green", 255),
                        readChannel ("blue", 255))
{
    addGround (*this, "0, 0, left + parent.width, top + parent.height", Palette::ground);
    addGround (*this, "4, 0, left + parent.width - 8, top + parent.height - 4", Palette::panel);

    addCaption (*this, "SxPreferenceComponentLabel", "Save Info:", "5, 30, left + 190, top + 23",
                Justification::centredLeft);

    const auto addBox = [this] (const String& name, const String& caption, int y, bool checked)
    {
        auto* box = new SxCheckbox (name, caption, this);
        addAndMakeVisible (box);
        box->setBounds (25, y, 180, 15);
        box->setChecked (checked);
        return box;
    };

    const auto usesImageLocation = readFlag ("useImageLocation");
    imageLocationBox = addBox ("useImageLocationCheckbox", "Use Image Location", 55, usesImageLocation);
    saveLocationBox = addBox ("useSaveLocationCheckbox", "Last Saved Location", 73, ! usesImageLocation);
    tooltipsBox = addBox ("showTooltips", "Show Tooltips", 100, readFlag ("showToolTips"));

    auto* chip = new SxLabelColorPicker ("backgroundColorChip", "Background Color", &backgroundColour, false, false);
    chip->picker->setShowAlpha (true);
    addAndMakeVisible (chip);
    chip->setPositioner (nullptr);
    chip->setBounds (210, 52, 150, 35);
    chip->callback = this;
    chip->updateComponent();

    auto* rebuildButton = new SxImageButton ("rebuildButton");
    setDialogButtonPictures (*rebuildButton, getInterfaceImage ("butn_blk-dialog-long"),
                             getInterfaceImage ("butn_blk-dialog-long-down"));
    rebuildButton->setSize (193, 31);
    addAndMakeVisible (rebuildButton);
    setRelativeBounds (*rebuildButton, "(parent.width / 2) - (width / 2), parent.height - 72, left + 193, top + 31");
    rebuildButton->setTooltip ("Click to rebuild the default presets, will not overwrite custom ones.");
    rebuildButton->addListener (this);
    addCaption (*rebuildButton, "rebuildLabel", "Rebuild Default Presets",
                "parent.width * 0.5 - 95, parent.height * 0.5 - 12, left + 190, top + 23");

    doneButton = new SxThreeImageButton ("savePreferenceDoneButton", "Done", false);
    doneButton->setSize (92, 23);
    addAndMakeVisible (doneButton);
    setRelativeBounds (*doneButton, "(parent.width / 2) - (width / 2), parent.height - 33, left + 92, top + 23");
    doneButton->addListener (this);
}

SxPreferenceComponent::~SxPreferenceComponent() { deleteAllChildren(); }

bool SxPreferenceComponent::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey && key != KeyPress::returnKey)
        return false;

    doneButton->triggerClick();
    return true;
}

void SxPreferenceComponent::buttonClicked (Button* button)
{
    auto* host = AppHost::getInstance();

    if (host == nullptr)
        return;

    if (button->getName() == "rebuildButton")
        host->rebuildDefaultPresets();
    else if (button->getName() == "savePreferenceDoneButton" || button->getName() == "cancelPreferenceButton")
        host->controlChanged (button);
}

void SxPreferenceComponent::controlChanged (Component* control)
{
    auto* host = AppHost::getInstance();
    auto* settings = findUserSettings();

    if (settings == nullptr)
        return;

    if (control == tooltipsBox)
    {
        settings->setValue ("showToolTips", tooltipsBox->isChecked());

        if (tooltipsBox->isChecked())
            host->applyTooltipSetting();
        else
            host->disableTooltips();
    }
    else if (control == imageLocationBox || control == saveLocationBox)
    {
        // one of the two is always checked
        const auto usesImageLocation = control == imageLocationBox;
        imageLocationBox->setChecked (usesImageLocation);
        saveLocationBox->setChecked (! usesImageLocation);
        host->setUseImageLocation (usesImageLocation);
        settings->setValue ("useImageLocation", usesImageLocation ? var (true) : var (String()));
    }
    else if (control->getName() == "backgroundColorChip")
    {
        settings->setValue ("backgroundColor.red", backgroundColour.red);
        settings->setValue ("backgroundColor.blue", backgroundColour.blue);
        settings->setValue ("backgroundColor.green", backgroundColour.green);
        settings->setValue ("backgroundColor.alpha", backgroundColour.alpha);
    }

    settings->saveIfNeeded();

    if (auto* main = host->getMainComponent())
        main->repaint();
}
