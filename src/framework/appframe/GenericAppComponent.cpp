#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/appframe/document/SxUndo.h"
#include "framework/appframe/files/DocumentContainer.h"
#include "framework/appframe/files/PictureFile.h"
#include "framework/appframe/files/PluginExchange.h"
#include "framework/appframe/files/SettingsFile.h"
#include "framework/appframe/panels/SxToolTabController.h"
#include "framework/appframe/threads/PresetThumbnailThread.h"
#include "framework/appframe/threads/RenderThread.h"
#include "framework/core/ProductFolder.h"
#include "framework/core/SxRect.h"
#include "framework/image/BinaryPack.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerStorage.h"
#include "framework/presets/PresetManager.h"
#include "framework/services/SxAdvertisementClass.h"
#include "framework/services/SxGlobalRandomizeHintGlow.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/GivesWay.h"
#include "framework/widgets/dialogs/SxPluginAlertComponent.h"
#include "framework/widgets/host/LaunchKind.h"
#include "framework/widgets/looks/SxMainLookAndFeel.h"
#include "framework/widgets/panels/SxPreferenceComponent.h"
#include "framework/widgets/pictures/SxActivityContainer.h"
#include "framework/widgets/tabs/SxMainTabController.h"

namespace
{
GenericAppComponent* theComponent = nullptr;
}

GenericAppComponent::GenericAppComponent()
    : undoHistory (std::make_unique<SxUndo>())
    , pictureInfo (std::make_unique<PictureInfo>())
    , commandManager (std::make_unique<ApplicationCommandManager>())
    , mainLookAndFeel (std::make_unique<SxMainLookAndFeel>())
    , animator (std::make_unique<EaseComponentAnimator>())
{
    theComponent = this;
    AppHost::setInstance (this);
    LookAndFeel::setDefaultLookAndFeel (mainLookAndFeel.get());
    registerFrameCommands();
}

GenericAppComponent::~GenericAppComponent()
{
    GenericAppComponent::prepareForShutdown();

    preferences.deleteAndZero();
    tooltipWindow = nullptr;
    columnResizer = nullptr;
    deleteAllChildren();
    documentView = nullptr;
    presetManager = nullptr;
    deleteAndZero (layerManager);

    clearLayerClassPrototypes();
    prototypes.clear();

    setBinaryPackSource ({});
    userSettings = nullptr; // saves what has changed
    setApplicationCommandManagerToWatch (nullptr);
    LookAndFeel::setDefaultLookAndFeel (nullptr);
    theComponent = nullptr;
}

GenericAppComponent* GenericAppComponent::getInstance() { return theComponent; }

// Start and end

void GenericAppComponent::initialiseSession()
{
    const auto folder =
        File::getSpecialLocation (File::userApplicationDataDirectory).getChildFile (getProductDisplayName());
    setProductFolder (folder);

    if (! folder.createDirectory())
        Logger::writeToLog ("Nothing will be stored: no folder at " + folder.getFullPathName());

    setBinaryPackSource (
        [this]
        {
            std::unique_ptr<InputStream> supplied (createBinaryPackStream());
            return supplied != nullptr ? std::move (supplied) : openBinaryPackFile (getShortProductName());
        });

    userSettings = openSettingsFile (getProductDisplayName());
    useImageLocation = userSettings->getBoolValue ("useImageLocation", true);
    currentEffect = userSettings->getIntValue ("LastCategory", 0);

    // The document view asks for it.
    launchKind = findLaunchKind (*userSettings);

    layerManager = new LayerManager();
    layerManager->callback = this;
    documentView = new GenericAppDocument (true);
    colourHistory = std::make_unique<ColorHistoryAddon>();
    colourHistory->loadFile();

    // Before the command line opens a project, whose layers come back through the prototypes.
    createEffects();
    currentEffect = jlimit (0, jmax (0, (int) effects.size() - 1), currentEffect);

    if (hasExchangeFiles())
        checkExchangeFiles();
}

void GenericAppComponent::startUp()
{
    if (oneShot)
        return processStartupImageAndSave();

    if (hasExchangeFiles())
    {
        checkExchangeFiles();
        startTimer (hostTimer, 100);
    }

    rebuildEffectPresets();

    if (presetManager != nullptr && presetManager->getDockComponent()->getY() >= getHeight())
        presetManager->slideOpen();

    applyTooltipSetting();

    if (auto* window = getTopLevelComponent())
        window->addKeyListener (commandManager->getKeyMappings());

    // The toolkit has ended the modal state of panels that came up before the window was visible.
    for (auto& panel : modalPanels)
        if (panel != nullptr && ! panel->isCurrentlyModal (false))
            panel->enterModalState (true, nullptr, false);

    if (modalPanels.empty() && documentView != nullptr)
        documentView->grabKeyboardFocus();

    askToSendCrashReport();
}

bool GenericAppComponent::isDocumentBusy() const
{
    return originalImage != nullptr && ModalComponentManager::getInstance()->getNumModalComponents() > 0;
}

bool GenericAppComponent::confirmQuit()
{
    if (oneShot)
        return true; // nobody is there to answer, and perhaps no screen

    // Whoever has pressed Ctrl+C in a terminal may write on there: the "n" of the next command would discard the work.
    const auto guard = AppDialogs::leaveKeysToOthers();

    if (hostQuestion != nullptr && hostQuestion->isCurrentlyModal (false))
        return false;

    if (isDocumentBusy())
    {
        makeWayForQuitting();
        return false;
    }

    if (launchKind == LaunchKind::plain)
        return mayCloseDocument();

    // The host waits for an answer; controlChanged gets it. After Apply the old question is still there, out of sight.
    hostQuestion.deleteAndZero();
    hostQuestion = new SxPluginAlertComponent ("pluginQuitAlert", "Quit or Apply?",
                                               "Plugin is active, would you like to Quit or Apply?", this);
    return false;
}

void GenericAppComponent::makeWayForQuitting()
{
    const SafePointer<Component> front (ModalComponentManager::getInstance()->getModalComponent (0));

    // The toolkit lets the close button through: a running save would be entered a second time.
    if (dynamic_cast<SxActivityContainer*> (front.getComponent()) != nullptr)
        return front->getLookAndFeel().playAlertSound();

    if (auto* panel = dynamic_cast<GivesWay*> (front.getComponent()))
        panel->giveWay();
    else if (auto* label = dynamic_cast<Label*> (front.getComponent()))
        label->hideEditor (false);
    else if (front->isOnDesktop())
        front->setVisible (false); // a menu, a message, a question or a chooser: that cancels it

    if (front != nullptr && front->isCurrentlyModal (false))
        return AppDialogs::warn ("Close Window", "Something is still open in the window. Finish or cancel it first.");

    // Behind whatever the panel has posted: a name that was typed, or its answer.
    MessageManager::callAsync ([] { JUCEApplicationBase::getInstance()->systemRequestedQuit(); });
}

void GenericAppComponent::prepareForShutdown()
{
    if (std::exchange (shutDown, true))
        return;

    quitRequested = true;

    // One that runs beside this one may need its own.
    if (! oneShot)
        deleteAppDataFile (rawOriginalName);

    AppDialogs::get().closeChooser();
    stopPresetThumbnails();
    RenderThread::cancel();

    for (auto timer : { hostTimer, thumbnailTimer, presetTimer, preferencesTimer })
        stopTimer (timer);

    for (auto& panel : modalPanels)
        if (panel != nullptr)
            panel->removeComponentListener (this);

    modalPanels.clear();
    advertisement = nullptr;
    hideRandomizeHint();

    if (auto* window = getTopLevelComponent())
        window->removeKeyListener (commandManager->getKeyMappings());

    // Layers drop pages that live in the inspector, and tools are children of the strip, which would delete them again.
    clearCanvas();

    if (layerManager != nullptr)
        layerManager->clearLayers();

    refreshLayerPanel();

    for (auto* tool : std::exchange (tools, {}))
        delete tool;

    panTool = nullptr;
}

void GenericAppComponent::unhandledException (const std::exception* e, const String& sourceFile, int line)
{
    Logger::writeToLog ("Unexpected failure in " + sourceFile + ":" + String (line) + ": "
                        + (e != nullptr ? e->what() : "unknown"));

    // It is modal, and the work that it stood for will not end any more.
    removeActivityContainer();
}

void GenericAppComponent::timerCallback (int timerID)
{
    stopTimer (timerID);

    if (timerID == thumbnailTimer)
        startThumbnailThread();
    else if (timerID == presetTimer)
        loadPreset (std::exchange (waitingPreset, {}));
    else if (timerID == preferencesTimer)
        preferences.deleteAndZero();
    else if (timerID == hostTimer)
        reloadImageFromHost();
}

// Questions

SxTool* GenericAppComponent::getDefaultTool() { return panTool; }
SxRect GenericAppComponent::getMaximumWorkingSize() const { return { 0, 0, 1300, 1300 }; }
SxRect GenericAppComponent::getMaximumRenderSize() const { return { 0, 0, 3199, 3199 }; }

bool GenericAppComponent::isLaunchKind (int kind) const
{
    const bool hasBackdrop =
        launchKind == LaunchKind::firstBackdropHost || launchKind == LaunchKind::secondBackdropHost;

    if (kind == LaunchKind::anyPictureHost)
        return launchKind != LaunchKind::plain && ! hasBackdrop;

    return kind == LaunchKind::anyBackdropHost ? hasBackdrop : kind == launchKind;
}

Component* GenericAppComponent::getEffectControlPanel() { return effectControlPanel; }
Component* GenericAppComponent::getMainTabController() { return mainTabController; }
DocumentHost* GenericAppComponent::getDocumentHost() { return documentView; }

// Settings, preferences and addresses

void GenericAppComponent::applyTooltipSetting()
{
    if (tooltipWindow == nullptr && userSettings != nullptr && userSettings->getBoolValue ("showToolTips", true))
        tooltipWindow = std::make_unique<TooltipWindow> (this);
}

void GenericAppComponent::disableTooltips() { tooltipWindow = nullptr; }

void GenericAppComponent::showPreferences()
{
    if (preferences != nullptr)
        return;

    auto* dialog = new SxPreferenceComponent();
    dialog->setName ("preferenceDialog");
    addAndMakeVisible (dialog);
    dialog->setBounds (getWidth() / 2 - 225, -236, 450, 235);
    preferences = dialog;

    animator->animateComponent (dialog, dialog->getBounds().withY (-236 + 235 - 25), 1.0f, 300, false, 1.0, 1.0,
                                easeEnter);
    beginModalPanel (dialog, 1);
}

void GenericAppComponent::closePreferences()
{
    if (preferences == nullptr || animator->isAnimating (preferences))
        return;

    animator->animateComponent (preferences, preferences->getBounds().translated (0, -preferences->getHeight() - 47),
                                1.0f, 300, false, 1.0, 1.0, easeLeave);
    endModalPanel (preferences);
    startTimer (preferencesTimer, 350);
}

void GenericAppComponent::openAdvertisementURL (const String& address)
{
    if (address.isNotEmpty())
        AppDialogs::get().openAddress (address);
}

File GenericAppComponent::getDefaultSaveFile (const String& name) const
{
    const auto documents = File::getSpecialLocation (File::userDocumentsDirectory);
    const auto folderOf = [&] (const String& path, bool isFile)
    {
        if (! File::isAbsolutePath (path))
            return documents;

        const auto folder = isFile ? File (path).getParentDirectory() : File (path);
        return folder.isDirectory() ? folder : documents;
    };

    const auto key = useImageLocation ? "ImagePath" : "LastDirectoryForSave";
    const auto folder = folderOf (userSettings != nullptr ? userSettings->getValue (key) : String(), useImageLocation);
    const auto file = folder.getChildFile (name);

    return file.isDirectory()
               ? folder.getNonexistentChildFile (file.getFileNameWithoutExtension(), file.getFileExtension(), true)
               : file;
}

File GenericAppComponent::getCurrentPictureFile() const
{
    const auto path = userSettings != nullptr ? userSettings->getValue ("ImagePath") : String();
    return File::isAbsolutePath (path)
               ? File (path)
               : File::getSpecialLocation (File::userDocumentsDirectory).getChildFile ("Untitled");
}

void GenericAppComponent::setWindowTitle (const String& documentName)
{
    if (auto* window = getTopLevelComponent(); window != nullptr && window != this)
        window->setName (documentName.isEmpty() ? getProductDisplayName()
                                                : getProductDisplayName() + " - " + documentName);
}

// Modal panels and the busy overlay

void GenericAppComponent::beginModalPanel (Component* panel, int kind)
{
    if (panel == nullptr || shutDown)
        return;

    modalPanelKind = kind;

    if (presetManager != nullptr)
        presetManager->collapseForComponent (panel);

    panel->toFront (false);

    if (! panel->isCurrentlyModal (false))
        panel->enterModalState (false, nullptr, false);

    if (std::find (modalPanels.begin(), modalPanels.end(), panel) == modalPanels.end())
    {
        modalPanels.emplace_back (panel);
        panel->addComponentListener (this);
    }

    disableMainControls();
}

void GenericAppComponent::endModalPanel (Component* panel)
{
    if (panel != nullptr)
    {
        panel->exitModalState (1);
        forgetPanel (*panel);
    }

    updateModalState();
}

void GenericAppComponent::forgetPanel (Component& panel)
{
    panel.removeComponentListener (this);
    modalPanels.erase (std::remove (modalPanels.begin(), modalPanels.end(), &panel), modalPanels.end());
}

void GenericAppComponent::updateModalState()
{
    if (shutDown)
        return;

    // Only panels that were begun here count: the toolkit's own boxes and menus are modal components, too.
    for (size_t i = modalPanels.size(); i-- > 0;)
    {
        auto* panel = modalPanels[i].getComponent();

        if (panel == nullptr)
            modalPanels.erase (modalPanels.begin() + (int) i);
        else if (! panel->isCurrentlyModal (false))
            forgetPanel (*panel);
    }

    modalPanelKind = modalPanels.empty() ? 1 : 0;

    if (! modalPanels.empty())
        return;

    enableMainControls();

    // The panel is hidden after this and takes the focus with it; without one the window counts as inactive. Long work
    // can end while its user writes in another program, whose next key must not delete a sheet here.
    MessageManager::callAsync (
        [view = SafePointer<Component> (documentView)]
        {
            if (view != nullptr && Component::getCurrentlyFocusedComponent() == nullptr
                && ModalComponentManager::getInstance()->getNumModalComponents() == 0 && view->isShowing()
                && view->getPeer()->isFocused())
                view->grabKeyboardFocus();
        });
}

void GenericAppComponent::componentVisibilityChanged (Component& component)
{
    if (component.isVisible())
        return;

    forgetPanel (component);
    updateModalState();
}

void GenericAppComponent::componentBeingDeleted (Component& component)
{
    forgetPanel (component);
    updateModalState();
}

void GenericAppComponent::enableMainControls() { setMainControlsEnabled (true); }
void GenericAppComponent::disableMainControls() { setMainControlsEnabled (false); }

void GenericAppComponent::setMainControlsEnabled (bool shouldBeEnabled)
{
    if (shutDown)
        return;

    mainControlsEnabled = shouldBeEnabled;

    for (auto* child : getChildren())
        if (auto* button = dynamic_cast<Button*> (child))
            button->setEnabled (shouldBeEnabled);

    if (toolStrip != nullptr)
        toolStrip->setEnabled (shouldBeEnabled);

    if (presetManager != nullptr)
        presetManager->setEnabled (shouldBeEnabled);

    commandManager->commandStatusChanged();
}

void GenericAppComponent::beginExclusivePanel (Component* panel)
{
    if (presetManager != nullptr)
        presetManager->collapseForComponent (panel);

    if (toolTabController != nullptr)
        toolTabController->setToolTabShown (false);

    disableMainControls();
}

void GenericAppComponent::endExclusivePanel()
{
    if (toolTabController != nullptr)
        toolTabController->setToolTabShown (true);

    enableMainControls();
}

void GenericAppComponent::showActivityContainer (const String& message, bool spinner, bool modal)
{
    if (documentView == nullptr)
        return;

    if (activityOverlay == nullptr)
    {
        activityOverlay = std::make_unique<SxActivityContainer>();
        documentView->addAndMakeVisible (*activityOverlay);
        activityOverlay->setCentreRelative (0.5f, 0.5f);
    }

    activityOverlay->setText (message);

    if (spinner)
        activityOverlay->startSpinner();
    else
        activityOverlay->stopSpinner();

    if (modal)
        beginModalPanel (activityOverlay.get());
}

void GenericAppComponent::removeActivityContainer()
{
    if (activityOverlay == nullptr)
        return;

    if (activityOverlay->isCurrentlyModal (false))
        endModalPanel (activityOverlay.get());

    activityOverlay = nullptr;
}
