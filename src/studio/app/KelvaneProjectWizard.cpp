#include "studio/app/KelvaneProjectWizard.h"

#include "framework/core/Numbers.h"
#include "framework/core/Resources.h"
#include "framework/tools/SxNewProjectImageSizeButton.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/base/SxPaintComponent.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/colour/SxColorPickerStandAlone.h"
#include "framework/widgets/panels/SxRoundedComponent.h"
#include "framework/widgets/pictures/SxImageComponent.h"
#include "studio/app/KelvaneStudioAppComponent.h"

namespace
{
constexpr auto modeKey = "newProjectWizardCurrentSelectedSizeMode", colourKey = "newProjectWizardImageColor";
constexpr auto widthKey = "kelvaneNewWidthMM", heightKey = "kelvaneNewHeightMM", unitKey = "kelvaneNewUnit";

struct SizeMode
{
    const char* caption;
    double widthMM, heightMM; // 0: as typed
    Rectangle<int> bounds;
};

const SizeMode sizeModes[] = { { "Square", 250, 250, { 120, 250, 55, 55 } },
                               { "Tall", 210, 297, { 185, 245, 55, 75 } },
                               { "Wide", 297, 210, { 250, 250, 75, 55 } },
                               { "Custom", 0, 0, { 337, 250, 65, 60 } } };
constexpr int customMode = 3;
const Colour textColour (250, 250, 250);

struct Panel : SxRoundedComponent
{
    Panel()
        : SxRoundedComponent ("projectWizardContainer", 4.5f, false, false, true, true)
    {
        footerHeight = 40;
    }
};
}

KelvaneProjectWizard::KelvaneProjectWizard (KelvaneStudioAppComponent& component)
    : SxNewProjectWizard (&component)
    , owner (component)
    , messageLabel ("projectSizeError")
{
    setName ("Kelvane Create New");
    setWantsKeyboardFocus (true);
}

KelvaneProjectWizard::~KelvaneProjectWizard()
{
    // Members, which the panel would delete.
    if (contentPanel != nullptr)
        for (Component* member : std::initializer_list<Component*> { &sizeEditor, &messageLabel })
            contentPanel->removeChildComponent (member);
}

bool KelvaneProjectWizard::isWizardShowing() { return isVisible() && getAlpha() > 0; }

void KelvaneProjectWizard::showWizard()
{
    if (! built)
        buildPanel();

    messageLabel.setText ({}, dontSendNotification);
    setPicture ({});
    setVisible (true);
    toFront (false);

    if (! isCurrentlyModal())
        owner.beginModalPanel (this);

    sizeEditor.focusWidthField();
}

void KelvaneProjectWizard::hideWizard()
{
    if (! isWizardShowing())
        return;

    owner.endModalPanel (this);
    setVisible (false);
    wizardCallback->wizardHidden();
}

void KelvaneProjectWizard::setPicture (const File& file)
{
    picture = file;
    startLabel->setText ("Click the New Project button to start "
                             + (picture == File() ? String ("...") : "with " + picture.getFileName()),
                         dontSendNotification);
}

// Content

void KelvaneProjectWizard::buildPanel()
{
    built = true;
    auto& settings = *owner.getUserSettings();
    const auto part = [&] (const char* name)
    { return (uint8) jlimit (0, 255, settings.getIntValue (String (colourKey) + "." + name, 255)); };
    backgroundColour = { 255, part ("red"), part ("green"), part ("blue") };

    contentPanel = new Panel();
    addAndMakeVisible (contentPanel);
    contentPanel->setBounds (getLocalBounds());
    addTexts();
    addButtons();

    KelvaneDocument page;
    page.widthMM = finiteNumber (settings.getValue (widthKey), page.widthMM);
    page.heightMM = finiteNumber (settings.getValue (heightKey), page.heightMM);
    page.displayUnit = settings.getIntValue (unitKey) == 1 ? 1 : 0;
    sizeEditor.setDocument (page.isValid() ? page : KelvaneDocument());

    sizeEditor.onTextChanged = [this] { showSizeMode (customMode); };
    sizeEditor.onReturnKey = [this] { startProject(); };
    selectSizeMode (jlimit (0, customMode, settings.getIntValue (modeKey, 2)));
}

void KelvaneProjectWizard::addTexts()
{
    const auto add = [] (Component& parent, const char* name, const char* text, float height, Rectangle<int> bounds,
                         Justification justification = Justification::centredLeft)
    {
        auto* label = new Label (name, text);
        label->setFont (Font (height));
        label->setJustificationType (justification);
        label->setColour (Label::textColourId, textColour);
        label->setInterceptsMouseClicks (false, false);
        label->setBounds (bounds);
        parent.addAndMakeVisible (label);
        return label;
    };

    add (*contentPanel, "projectWizardMainLabel", "Welcome To Kelvane Studio", 30, { 20, 35, 440, 40 },
         Justification::centred);
    add (*contentPanel, "createProjectLabel", "Create a New Project", 20, { 60, 100, 190, 23 }, Justification::centred);
    add (*contentPanel, "backgroundColorLabel", "Choose a Background Color", 14, { 113, 140, 225, 23 });
    add (*contentPanel, "projectSizeLabel", "Choose Project Size", 14, { 110, 220, 290, 23 });
    addIcon (*contentPanel, "open_circle_1", 60, 150);
    addIcon (*contentPanel, "open_circle_2", 60, 250);

    separator = new SxPaintComponent ("underScoreSeperatorComponent", this);
    contentPanel->addAndMakeVisible (separator);
    setRelativeBounds (*separator, "60, 80, parent.width - 60, top + 10");

    hint = new SxComponent();
    hint->setInterceptsMouseClicks (false, false);
    contentPanel->addAndMakeVisible (hint);
    hint->setBounds (54, 403, getWidth() - 54, 45);
    addIcon (*hint, "open_circle_3", 5, 3);
    startLabel = add (*hint, "startNewProjectLabel", "", 14, { 55, 10, 310, 23 });

    messageLabel.setFont (Font (12.0f));
    messageLabel.setColour (Label::textColourId, textColour);
    messageLabel.setBounds (60, 449, 360, 27);
    contentPanel->addAndMakeVisible (messageLabel);
}

void KelvaneProjectWizard::addIcon (Component& parent, const String& picture, int x, int y)
{
    auto* icon = new SxImageComponent();
    icon->setImage (getInterfaceImage (picture));
    icon->setInterceptsMouseClicks (false, false);
    icon->setBounds (x, y, 41, 41);
    parent.addAndMakeVisible (icon);
}

void KelvaneProjectWizard::addButtons()
{
    colourPicker = new SxColorPickerStandAlone ("backgroundColorPicker", {}, &backgroundColour, false);
    colourPicker->callback = this;
    contentPanel->addAndMakeVisible (colourPicker);
    setRelativeBounds (*colourPicker, "349, 145, left + 53, top + 53");
    colourPicker->setExplicitFocusOrder (1);

    for (size_t i = 0; i < sizeButtons.size(); ++i)
    {
        sizeButtons[i] = new SxNewProjectImageSizeButton (sizeModes[i].caption, this);
        sizeButtons[i]->setName (String (sizeModes[i].caption).toLowerCase() + "ImageSizeButton");
        sizeButtons[i]->setBounds (sizeModes[i].bounds);
        sizeButtons[i]->setExplicitFocusOrder ((int) i + 2); // else the tall one, which begins higher, comes first
        contentPanel->addAndMakeVisible (sizeButtons[i]);
    }

    sizeEditor.setBounds (60, 335, 360, 56);
    contentPanel->addAndMakeVisible (sizeEditor);

    const auto add = [this] (const char* name, const char* caption, bool highlighted, const char* left)
    {
        auto* button = new SxThreeImageButton (name, caption, highlighted);
        button->addListener (this);
        contentPanel->addAndMakeVisible (button);
        setRelativeBounds (*button, String (left) + ", parent.height - 63, left + 90, top + 25");
    };

    add ("cancelProjectButton", "Cancel", false, "60");
    add ("openProjectButton", "Open Project", false, "parent.width - 253");
    add ("projectWizardDoneButton", "New Project", true, "parent.width - 150");
}

void KelvaneProjectWizard::resized()
{
    if (contentPanel != nullptr)
        contentPanel->setBounds (getLocalBounds());
}

// What the user does

bool KelvaneProjectWizard::keyPressed (const KeyPress& key)
{
    if (key == KeyPress (KeyPress::escapeKey))
        hideWizard();
    else if (key == KeyPress (KeyPress::returnKey))
        startProject();
    else
        return false;

    return true;
}

bool KelvaneProjectWizard::isInterestedInFileDrag (const StringArray& files)
{
    return owner.isInterestedInFileDrag (files);
}

void KelvaneProjectWizard::filesDropped (const StringArray& files, int x, int y) { owner.filesDropped (files, x, y); }

void KelvaneProjectWizard::controlChanged (Component* control)
{
    const auto name = control->getName();
    const auto mode = std::find (sizeButtons.begin(), sizeButtons.end(), control) - sizeButtons.begin();

    if (name == "cancelProjectButton")
        return hideWizard();

    if (name == "openProjectButton")
        return wizardCallback->openProjectRequested();

    if (name == "projectWizardDoneButton")
        return startProject();

    if (mode <= customMode)
        selectSizeMode ((int) mode);

    saveSettings();
}

void KelvaneProjectWizard::selectSizeMode (int mode)
{
    auto page = sizeEditor.getDocument();
    sizeEditor.readDocument (page);

    if (mode != customMode)
    {
        page.widthMM = sizeModes[mode].widthMM;
        page.heightMM = sizeModes[mode].heightMM;
    }

    sizeEditor.setDocument (page);
    showSizeMode (mode);
}

void KelvaneProjectWizard::showSizeMode (int mode)
{
    sizeMode = mode;

    for (size_t i = 0; i < sizeButtons.size(); ++i)
        sizeButtons[i]->setToggleState ((int) i == mode, dontSendNotification);

    messageLabel.setText ({}, dontSendNotification);
}

void KelvaneProjectWizard::startProject()
{
    KelvaneDocument page;

    if (! sizeEditor.readDocument (page))
        return messageLabel.setText (String::fromUTF8 (u8"Use 1–10,000 mm per side; avoid very narrow sizes."),
                                     dontSendNotification);

    SxNewProjectChoice choice;
    choice.width = page.getPixelSize().x;
    choice.height = page.getPixelSize().y;
    choice.colour = backgroundColour;

    saveSettings();
    hideWizard();
    owner.newProjectFromChoice (choice, page);

    if (picture != File())
        owner.vectorizePicture (picture);
}

void KelvaneProjectWizard::saveSettings()
{
    auto& settings = *owner.getUserSettings();
    settings.setValue (modeKey, sizeMode);

    if (KelvaneDocument page; sizeEditor.readDocument (page))
    {
        settings.setValue (widthKey, fixedNumber (page.widthMM, 15));
        settings.setValue (heightKey, fixedNumber (page.heightMM, 15));
        settings.setValue (unitKey, page.displayUnit);
    }

    settings.setValue (String (colourKey) + ".red", backgroundColour.red);
    settings.setValue (String (colourKey) + ".green", backgroundColour.green);
    settings.setValue (String (colourKey) + ".blue", backgroundColour.blue);
    settings.saveIfNeeded();
}
