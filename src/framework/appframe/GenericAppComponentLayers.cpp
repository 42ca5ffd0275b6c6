#include "framework/appframe/GenericAppComponentLayers.h"

#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/panels/SxProShareSendToAppController.h"
#include "framework/services/SxEmailSignupDialog.h"
#include "framework/services/SxProShareController.h"
#include "framework/core/Resources.h"
#include "framework/layers/LayerController.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxMainMenuButton.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "framework/widgets/host/LaunchKind.h"

namespace
{
enum LayersTimer
{
    saveChosenFileTimer = 303,
    startUpTimer = 1000,
    saveImageTimer = 1100,
    saveProjectTimer = 1101
};

constexpr int calloutWidth = 280, calloutMaximumHeight = 450;
constexpr auto pendingActionKey = "NeedsToLoadImagePath";

enum ShareTarget
{
    savePicture = 0,
    saveProjectFile = 1,
    savePreset = 2,
    shareThree = 3,
    shareFour = 4,
    storePage = 5,
    socialPage = 8,
    newsletterPage = 9,
    supportMail = 10,
    newsletterSignup = 11
};
}

GenericAppComponentLayers::GenericAppComponentLayers() = default;
GenericAppComponentLayers::~GenericAppComponentLayers() { GenericAppComponentLayers::prepareForShutdown(); }

void GenericAppComponentLayers::startUp()
{
    sendToAppController = std::make_unique<SxProShareSendToAppController> (*this);
    createShareController();
    startTimer (startUpTimer, 100);
}

void GenericAppComponentLayers::createShareController()
{
    shareController = std::make_unique<SxProShareController> (this);
    shareController->setSize (calloutWidth, 1640);
}

void GenericAppComponentLayers::prepareForShutdown()
{
    for (auto timer : { saveChosenFileTimer, startUpTimer, saveImageTimer, saveProjectTimer })
        stopTimer (timer);

    GenericAppComponent::prepareForShutdown();
    saveCallout = nullptr;
    openMenu = nullptr;
    shareController = nullptr;
    sendToAppController = nullptr;
}

void GenericAppComponentLayers::setTopBarTooltips()
{
    placeNewProjectWizard();

    getPhotoButton->setTooltip ("Load a photo or project");
    savePhotoButton->setTooltip ("Save your image or project");
    cropButton->setTooltip ("Cut out an area of your image hiding the rest");
    zoomInButton->setTooltip ("Zoom in to examine small details : keyboard (+)");
    panTool->setTooltip ("Move your image within the app (spacebar)");
    zoomOutButton->setTooltip ("Zoom Out to view a larger proportion of your image : keyboard (-)");
    redoButton->setTooltip ("Redo the last edit that was undone");
    originalButton->setTooltip ("Hold down to view the original image for a quick comparison");
    infoButton->setTooltip ("Opens up the Product Tips dialog");
    productsButton->setTooltip ("Takes you to our website");
    leftArrowButton->setTooltip ("Click to hide/show layers and settings");
}

void GenericAppComponentLayers::timerCallback (int timerID)
{
    // A message about the file that the program was started with has to be answered first.
    if (timerID == startUpTimer && dynamic_cast<AlertWindow*> (getCurrentlyModalComponent()) != nullptr)
        return;

    stopTimer (timerID);

    switch (timerID)
    {
        case saveChosenFileTimer: saveProjectAndGoOn (pendingProjectFile, continueAfterPendingSave); break;
        case startUpTimer: GenericAppComponent::startUp(); break;
        case saveImageTimer: saveImage(); break;
        case saveProjectTimer: showSaveProjectDialog (false); break;
        default: GenericAppComponent::timerCallback (timerID); break;
    }
}

// Buttons and the call-out of the save button

void GenericAppComponentLayers::controlChanged (Component* control)
{
    const auto name = control != nullptr ? control->getName() : String();

    if (control == saveCallout.get() && control != nullptr)
    {
        saveCallout = nullptr; // it was closed
    }
    else if (name == "getPhotoButton" && hasProjectCommands() && isLaunchKind (LaunchKind::plain))
    {
        openMenu = std::make_unique<SxPopoverComboBox> ("openProjectImageComboBox", 100, 150, true);
        openMenu->callback = this;
        openMenu->addItem ("Open Image", 14, Colour (250, 250, 250));
        openMenu->addItem ("Open Project", 14, Colour (250, 250, 250));
        openMenu->showPopover (control);
    }
    else if (name == "savePhotoButton" && isLaunchKind (LaunchKind::plain))
    {
        showSaveCallout (*control);
    }
    else if (name == "infoButton" && hasProductTipsCommand())
    {
        showProductTips();
    }
    else
    {
        GenericAppComponent::controlChanged (control);
    }
}

void GenericAppComponentLayers::popoverItemChosen (SxPopoverComboBox* menu, int index)
{
    const auto name = menu != nullptr ? menu->getName() : String();

    // The menu has to be gone before a chooser comes up.
    if (name == "saveProjectImageComboBox")
        return startTimer (index == 0 ? saveImageTimer : saveProjectTimer, 100);

    if (name != "openProjectImageComboBox")
        return;

    MessageManager::callAsync (
        [self = Component::SafePointer<GenericAppComponentLayers> (this), index]
        {
            if (self == nullptr)
                return;

            if (index == 0)
                self->chooseAndOpenImage();
            else
                self->showOpenProjectDialog();
        });
}

void GenericAppComponentLayers::showSaveCallout (Component& button)
{
    if (originalImage == nullptr)
        return newProjectWithPrompt();

    if (shareController == nullptr || saveCallout != nullptr)
        return;

    auto& list = *shareController;
    list.clearDialog();
    list.setSize (calloutWidth, calloutMaximumHeight);
    list.beginDialog();

    const auto picture = getInterfaceImage ("share_save");
    list.addSectionTitle ("Save");
    list.addShareTarget ("Save Photo", picture, savePicture);

    if (hasProjectCommands())
        list.addShareTarget ("Save Project", picture, saveProjectFile);

    list.addShareTarget ("Save Preset", getInterfaceImage ("share_preset"), savePreset);
    addProductSaveEntries (list);

    // Pages without an address are not offered.
    if (getUserSettings()->getValue ("socialAddress").isNotEmpty())
    {
        list.addSectionTitle ("Social");
        list.addShareTarget ("Follow Us", getInterfaceImage ("share_fb"), socialPage);
    }

    appendSendToEntries();
    list.setSize (calloutWidth, jmin (list.getContentHeight(), calloutMaximumHeight));

    saveCallout = std::make_unique<SxCallOutBox> (list, getLocalArea (&button, button.getLocalBounds()), this, true);
    saveCallout->closeListener = this;
    beginModalPanel (saveCallout.get());
    list.grabKeyboardFocus();
}

void GenericAppComponentLayers::appendSendToEntries()
{
    const auto programs = sendToAppController != nullptr ? sendToAppController->getPrograms() : Array<File>();
    int id = SxProShareSendToAppController::firstTargetId;

    if (! programs.isEmpty())
        shareController->addSectionTitle ("Send To...");

    for (auto& program : programs)
        if (id <= SxProShareSendToAppController::lastTargetId)
            shareController->addShareTarget (program.getFileNameWithoutExtension(),
                                             sendToAppController->getProgramIcon (program.getFullPathName()), id++);
}

void GenericAppComponentLayers::closeShareDialog()
{
    if (saveCallout == nullptr)
        return;

    // The click that closes it still runs inside.
    saveCallout->closeListener = nullptr;
    saveCallout->setVisible (false);
    endModalPanel (saveCallout.get());
    removeChildComponent (saveCallout.get());
    MessageManager::callAsync ([box = std::shared_ptr<SxCallOutBox> (std::move (saveCallout))] {});
}

void GenericAppComponentLayers::shareToApp (int targetId)
{
    closeShareDialog();

    const auto open = [this] (const char* key) { openAdvertisementURL (getUserSettings()->getValue (key)); };

    switch (targetId)
    {
        case savePicture: saveImage(); break;
        case saveProjectFile: showSaveProjectDialog (false); break;
        case savePreset: showSavePresetDialog(); break;
        case shareThree: shareTargetHook(); break;
        case shareFour: shareHook(); break;
        case storePage: open ("storeAddress"); break;
        case socialPage: open ("socialAddress"); break;
        case newsletterPage: open ("newsletterAddress"); break;
        case supportMail:
            if (const auto address = getUserSettings()->getValue ("supportAddress"); address.isNotEmpty())
                openAdvertisementURL (
                    "mailto:" + address + "?subject="
                    + URL::addEscapeChars ("Request For Service : " + getProductDisplayName()
                                               + "  Platform : " + SystemStats::getOperatingSystemName() + " 1.0.0",
                                           false)
                    + "&Body= ");
            break;
        case newsletterSignup:
            if (SxEmailSignupDialog::isAvailable())
                new SxEmailSignupDialog (*this); // deletes itself
            break;
        default:
            if (sendToAppController != nullptr && targetId <= SxProShareSendToAppController::lastTargetId)
                sendToAppController->sendToProgram (targetId);
            break;
    }
}

// Documents and unsaved changes

bool GenericAppComponentLayers::isProjectFile (const File& file) const
{
    return file.hasFileExtension (getProjectFileExtension());
}

bool GenericAppComponentLayers::hasUnsavedChanges()
{
    commitPendingEdits();
    return originalImage != nullptr && ! getUserSettings()->getBoolValue ("freshProject", true);
}

void GenericAppComponentLayers::markAsSaved()
{
    auto& settings = *getUserSettings();
    settings.setValue ("freshProjectUndoCount", "");
    settings.setValue ("freshProject", true);
    settings.saveIfNeeded();
}

void GenericAppComponentLayers::askToSave (const String& pendingAction, std::function<void()> withoutSaving)
{
    AppDialogs::get().ask ("Save Project?", "You have unsaved changes. Would you like to save?", true,
                           [this, pendingAction, withoutSaving] (int answer)
                           {
                               if (answer == 1)
                               {
                                   getUserSettings()->setValue (pendingActionKey, pendingAction);
                                   showSaveProjectDialog (true);
                               }
                               else if (answer == 2)
                               {
                                   withoutSaving();
                               }
                           });
}

void GenericAppComponentLayers::continueWithPendingAction()
{
    const auto action = getUserSettings()->getValue (pendingActionKey);
    getUserSettings()->setValue (pendingActionKey, "");

    if (action == "quit")
        JUCEApplicationBase::getInstance()->systemRequestedQuit();
    else if (action == "newProject")
        newProjectWithPrompt();
    else if (File::isAbsolutePath (action) && isProjectFile (File (action)))
        openProjectWithPrompt (File (action));
    else if (File::isAbsolutePath (action))
        openImage (File (action), true);
}

bool GenericAppComponentLayers::mayCloseDocument()
{
    if (! hasUnsavedChanges())
        return true;

    askToSave ("quit",
               [this]
               {
                   markAsSaved();
                   JUCEApplicationBase::getInstance()->systemRequestedQuit();
               });
    return false;
}

void GenericAppComponentLayers::openImage (const File& file, bool flag)
{
    if (! promptsToSaveBeforeOpen() || ! hasUnsavedChanges())
        return GenericAppComponent::openImage (file, flag);

    askToSave (file.getFullPathName(), [this, file, flag] { GenericAppComponent::openImage (file, flag); });
}

void GenericAppComponentLayers::showOpenProjectDialog()
{
    AppDialogs::get().chooseFile ("Image Selection", File (getUserSettings()->getValue ("LastDirectoryForOpen")),
                                  "*." + getProjectFileExtension(), false,
                                  [this] (const File& file)
                                  {
                                      if (file != File())
                                          openProjectWithPrompt (file);
                                  });
}

void GenericAppComponentLayers::showSaveProjectDialog (bool continueAfterSave)
{
    if (originalImage == nullptr)
        return;

    const auto file = getCurrentPictureFile();

    if (isProjectFile (file))
        return saveProjectAndGoOn (file, continueAfterSave);

    AppDialogs::get().chooseFile ("Save Project Location", getDefaultSaveFile ("project." + getProjectFileExtension()),
                                  "*." + getProjectFileExtension(), true,
                                  [=] (const File& chosen)
                                  {
                                      if (chosen == File())
                                          return saveProjectAndGoOn (chosen, continueAfterSave);

                                      // The window is drawn again where the chooser was, before the save holds it.
                                      pendingProjectFile = chosen;
                                      continueAfterPendingSave = continueAfterSave;
                                      startTimer (saveChosenFileTimer, 75);
                                  });
}

void GenericAppComponentLayers::saveProjectAndGoOn (const File& file, bool continueAfterSave)
{
    if (file != File())
        saveProjectInWindow (file);

    if (continueAfterSave && ! hasUnsavedChanges())
        continueWithPendingAction();
    else
        getUserSettings()->setValue (pendingActionKey, "");
}

void GenericAppComponentLayers::projectSaved (const File& file, bool succeeded)
{
    auto& settings = *getUserSettings();

    if (! succeeded)
    {
        settings.setValue ("freshProject", "");
        return AppDialogs::warnAfterWork ("Save Project",
                                          "The project could not be saved. Choose a writable location and try again.");
    }

    settings.setValue ("ImagePath", file.getFullPathName());
    settings.setValue ("LastDirectoryForSave", file.getParentDirectory().getFullPathName());
    setWindowTitle (file.getFileName());
    markAsSaved();
}

void GenericAppComponentLayers::selectAll()
{
    if (isLayeredFrame() && layerController != nullptr)
        layerController->selectAllLayers();
    else
        GenericAppComponent::selectAll();
}

bool GenericAppComponentLayers::isInterestedInFileDrag (const StringArray& files)
{
    if (isLaunchKind (LaunchKind::anyPictureHost))
        return false;

    for (auto& file : files)
        if (isProjectFile (File (file)))
            return true;

    return GenericAppComponent::isInterestedInFileDrag (files);
}

void GenericAppComponentLayers::filesDropped (const StringArray& files, int, int)
{
    if (files.isEmpty())
        return;

    const File file (files[0]);

    if (hasProjectCommands() && isProjectFile (file))
        openProjectWithPrompt (file);
    else
        openImage (file, false);
}
