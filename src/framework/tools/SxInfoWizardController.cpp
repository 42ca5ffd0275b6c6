#include "framework/tools/SxInfoWizardController.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/DialogButton.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/UserSettings.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
constexpr int bandHeight = 27, buttonHeight = 31, margin = 12; // the panel's bands above and below
}

SxInfoWizardController::SxInfoWizardController (std::vector<Image> picturesToShow, const String& name, bool forced,
                                                const String& title, SxPoint pageSize)
    : SxPanelComponent (false, false)
    , pictures (std::move (picturesToShow))
    , settingName ("SxInfoWizardControllerShouldOpen_" + name)
{
    setName (name);
    auto* host = AppHost::getInstance();
    auto* main = host != nullptr ? host->getMainComponent() : nullptr;
    auto* settings = findUserSettings();
    const bool showsAtStart = settings == nullptr || settings->getBoolValue (settingName, true);

    if (main == nullptr || pictures.empty() || ! (forced || showsAtStart))
    {
        close();
        return;
    }

    const int width = jmax (460, (int) pageSize.x + 2 * margin);
    setSize (width, (int) pageSize.y + buttonHeight + 2 * bandHeight + 3 * margin);
    setTitle (title);
    buildFrame();

    pictureView = new SxImageComponent();
    addAndMakeVisible (pictureView);
    pictureView->setBounds ((width - (int) pageSize.x) / 2, bandHeight + margin, (int) pageSize.x, (int) pageSize.y);

    const int y = getHeight() - bandHeight - margin - buttonHeight;
    showAtStartBox = new SxCheckbox ("showAtStart", "Show at start", this);
    showAtStartBox->setChecked (showsAtStart);
    showAtStartBox->setBounds (margin, y, 120, buttonHeight);
    addAndMakeVisible (showAtStartBox);

    const auto addButton = [&] (const char* buttonName, const char* caption, int placeFromRight, bool confirms)
    {
        auto* button = addDialogButton (*this, buttonName, buttonName + String ("Label"), caption, confirms);
        button->setTopLeftPosition (width - margin - placeFromRight * (button->getWidth() + 4), y);
        button->addListener (this);
        return button;
    };

    backButton = addButton ("backButton", "Back", 3, false);
    nextButton = addButton ("nextButton", "Next", 2, false);
    closeButton = addButton ("closeButton", "Close", 1, true);

    showPage (0);
    main->addAndMakeVisible (this);
    setCentreRelative (0.5f, 0.5f);
    host->beginModalPanel (this, 1);
}

SxInfoWizardController::~SxInfoWizardController() { deleteAllChildren(); }

void SxInfoWizardController::showPage (int index)
{
    page = jlimit (0, (int) pictures.size() - 1, index);
    pictureView->setImage (pictures[(size_t) page], RectanglePlacement::centred);
    backButton->setEnabled (page > 0);
    nextButton->setEnabled (page + 1 < (int) pictures.size());
}

void SxInfoWizardController::buttonClicked (Button* button)
{
    if (button == closeButton)
        close();
    else
        showPage (button == nextButton ? page + 1 : page - 1);
}

void SxInfoWizardController::controlChanged (Component*)
{
    if (auto* settings = findUserSettings())
        settings->setValue (settingName, showAtStartBox->isChecked());
}

bool SxInfoWizardController::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey)
        return false;

    close();
    return true;
}

/** From a message: the call may come from one of the panel's own buttons. */
void SxInfoWizardController::close()
{
    if (auto* host = AppHost::getInstance(); host != nullptr && isShowing())
        host->endModalPanel (this);

    setVisible (false);
    MessageManager::callAsync ([self = SafePointer<SxInfoWizardController> (this)] { delete self.getComponent(); });
}
