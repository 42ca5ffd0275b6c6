#include "studio/app/KelvaneStudioAppComponent.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/Resources.h"
#include "framework/layers/LayerController.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxMainMenuButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "studio/app/KelvaneCanvasDialog.h"
#include "studio/app/KelvaneProjectWizard.h"
#include "studio/editor/KelvaneDesignEditor.h"
#include "studio/editor/textsheet/KelvaneTextSheetEditor.h"
#include "studio/exportdialog/KelvaneBoxPictureDialog.h"
#include "studio/exportdialog/KelvaneSvgExportDialog.h"
#include "studio/laserdialog/KelvaneLaserDialog.h"
#include "studio/sheets/KelvaneEffect.h"
#include "studio/sheets/KelvanePlacementTool.h"
#include "studio/vectorpanel/KelvaneVectorizeWizard.h"

// Construction, layout, commands and how input is routed.

namespace
{
struct Command
{
    CommandID id;
    const char* name;
    const char* description;
};

constexpr Command productCommands[] = {
    { exportProjectCommand, "Export Project...",
      "Exports the project for cutting: SVG files, pictures and assembly instructions" },
    { saveBoxPictureCommand, "Save As Digital Box...", "Saves a picture of the design put together as a box" },
    { savePapercutPictureCommand, "Save As Papercut Lightbox...",
      "Saves a picture of the design cut as a papercut and framed in a shadow box" },
};

enum ProjectMenuItem
{
    newProjectItem,
    openProjectItem,
    gridItem
};

const KeyPress saveKey ('S', ModifierKeys::commandModifier, 0);
constexpr int canvasMargin = 28;
}

KelvaneStudioAppComponent::KelvaneStudioAppComponent()
    : DocumentSizeAddon (this)
{
    // Again, because Ctrl+S belongs to projects here.
    auto& commands = getCommandManager();
    commands.removeCommand (savePhotoCommand);
    commands.removeCommand (saveProjectCommand);
    commands.registerAllCommandsForTarget (this);
}

KelvaneStudioAppComponent::~KelvaneStudioAppComponent()
{
    // Before anything else: this stops a laser that is still at work.
    laserDialog = nullptr;

    previewUpdater.cancelPendingUpdate();
    selectionRecorder.cancelPendingUpdate();

    cutoutEditor = nullptr;
    designEditor = nullptr;
    textSheetEditor = nullptr;

    // Layers commit their waiting edits through this object.
    prepareForShutdown();
}

// The sheet layer

void KelvaneStudioAppComponent::createEffects()
{
    GenericAppComponentLayers::createEffects();

    for (auto kind :
         { SheetKind::background, SheetKind::vector, SheetKind::design, SheetKind::clipArt, SheetKind::image })
    {
        auto* sheet = new KelvaneEffect (kind);
        addLayerPrototype (sheet);

        if (kind == SheetKind::design)
            registerEffect (sheet);
    }
}

void KelvaneStudioAppComponent::resetEffect()
{
    KelvaneEffect board (SheetKind::background);
    applyEffectLayer (&board, false);
}

// Layout

SxTool* KelvaneStudioAppComponent::getDefaultTool() { return placementTool != nullptr ? placementTool : panTool; }

void KelvaneStudioAppComponent::buildMainLayout()
{
    GenericAppComponentLayers::buildMainLayout();
    toolAreaTitle->setText ("ADJUST", dontSendNotification);
    addPlacementTool();

    const auto addButton = [this] (const char* name, const char* caption, const char* bounds, const char* tooltip)
    {
        auto* button = new SxThreeImageButton (name, caption, false);
        button->setTooltip (tooltip);
        button->addListener (this);
        toolStrip->addAndMakeVisible (button);
        setRelativeBounds (*button, bounds);
        return button;
    };

    canvasSizeButton =
        addButton ("kelvaneCanvasSize", "Canvas Size", "parent.width - 270, 2, parent.width - 12, top + 25",
                   "Set the physical canvas size in millimeters or inches");
    simplifySceneButton =
        addButton ("kelvaneSimplifyScene", "Simplify Scene", "parent.width - 408, 2, parent.width - 278, top + 25",
                   "Simplify the sheets where the sheets in front hide them: take the hidden material out, or close up "
                   "the cuts nobody can see. The view from the front stays the same, and the changed sheets get new "
                   "bridges.");
    updateCanvasLabel();
}

void KelvaneStudioAppComponent::addPlacementTool()
{
    const auto normal = getInterfaceImage ("icon_Mtab_selection"),
               active = getInterfaceImage ("icon_Mtab_selection_active");
    auto* tool = new KelvanePlacementTool ("placementTool", normal, normal, active);
    tool->documentView = documentView;
    tool->layerController = layerController;
    tool->layerManager = layerManager;
    tool->setTooltip ("Moves and transforms the selected object : keyboard ( T )");
    tool->toolUIComponent->setSize (50, 27);
    layerController->addSelectionListener (tool);
    layerController->addSelectionListener (&selectionRecorder);
    layerController->beforePosted = [tool = SafePointer<KelvanePlacementTool> (tool)]
    {
        if (tool != nullptr)
            tool->endNudging(); // a series of arrow keys is a step of its own
    };
    tools.push_back (tool);
    placementTool = tool;

    auto* reset = new SxImageButton ("resetToolButton");
    reset->setNormalImageFile ("icon_Mtab_reset");
    reset->setDownImageFile ("icon_Mtab_reset_active");
    reset->setTooltip ("Resets the selected object back to its original size and location");
    reset->addListener (tool);
    tool->toolUIComponent->addAndMakeVisible (reset);
    setRelativeBounds (*reset, "0, 3, left + 24, top + 24");
}

void KelvaneStudioAppComponent::setTopBarTooltips()
{
    GenericAppComponentLayers::setTopBarTooltips();
    getPhotoButton->setTooltip ("Create or open a Kelvane project");
    savePhotoButton->setTooltip ("Save your image or project, or export the project for cutting");
    addLaserButton();

    documentView->paintCallback = this;
    documentView->insetLeft = documentView->insetTop = canvasMargin;
    documentView->hideDropHint();

    auto& addButton = *layerController->addLayerButton;
    addButton.removeListener (layerController);
    addButton.addListener (this);
    addButton.setTooltip ("Create a Design layer in the Sheet Editor");
}

// Commands

void KelvaneStudioAppComponent::getAllCommands (Array<CommandID>& ids)
{
    GenericAppComponentLayers::getAllCommands (ids);

    for (auto& command : productCommands)
        ids.add (command.id);
}

void KelvaneStudioAppComponent::getCommandInfo (CommandID id, ApplicationCommandInfo& info)
{
    GenericAppComponentLayers::getCommandInfo (id, info);

    if (id == savePhotoCommand)
        info.defaultKeypresses.clear();
    else if (id == saveProjectCommand)
        info.defaultKeypresses.add (saveKey);
    else if (id == openProjectCommand || id == newProjectCommand)
        info.setActive (areMainControlsEnabled() || isProjectWizardShowing());
    else if ((id == zoomInCommand || id == zoomOutCommand || id == fitInWindowCommand) && getOpenEditor() != nullptr)
        info.setActive (true);

    for (auto& command : productCommands)
        if (command.id == id)
        {
            info.setInfo (command.name, command.description, "General", 0);
            info.setActive (originalImage != nullptr && areMainControlsEnabled());
        }
}

bool KelvaneStudioAppComponent::perform (const InvocationInfo& info)
{
    if (isProjectWizardShowing() && info.commandID != openProjectCommand && info.commandID != newProjectCommand)
        return false;

    if (auto* editor = getOpenEditor())
    {
        const int direction = info.commandID == zoomInCommand ? 1 : info.commandID == zoomOutCommand ? -1 : 0;

        if (direction != 0 || info.commandID == fitInWindowCommand)
        {
            editor->zoomStep (direction);
            return true;
        }
    }

    if (info.commandID == exportProjectCommand)
    {
        startExport();
        return true;
    }

    if (info.commandID == saveBoxPictureCommand || info.commandID == savePapercutPictureCommand)
    {
        startBoxPicture (info.commandID == savePapercutPictureCommand);
        return true;
    }

    if (info.commandID == getPhotoCommand)
    {
        showOpenProjectDialog();
        return true;
    }

    return GenericAppComponentLayers::perform (info);
}

PopupMenu KelvaneStudioAppComponent::getMenuForIndex (int index, const String& name)
{
    const auto frameMenu = GenericAppComponentLayers::getMenuForIndex (index, name);

    if (index != 0)
        return frameMenu;

    PopupMenu menu;

    for (PopupMenu::MenuItemIterator items (frameMenu); items.next();)
    {
        menu.addItem (items.getItem());

        if (items.getItem().itemID == savePhotoCommand)
            for (auto& command : productCommands)
                menu.addCommandItem (&getCommandManager(), command.id);
    }

    return menu;
}

// Input

bool KelvaneStudioAppComponent::keyPressed (const KeyPress& key)
{
    if (isLaserDialogShowing())
        return laserDialog->keyPressed (key);

    if (auto* editor = getOpenEditor())
        return editor->keyPressed (key);

    if (textSheetEditor != nullptr && textSheetEditor->isVisible())
        return textSheetEditor->keyPressed (key);

    if (isProjectWizardShowing() || ! areMainControlsEnabled())
        return false;

    if ((key.isKeyCode ('T') || key.isKeyCode ('t')) && placementTool != nullptr && activeTool != placementTool)
        setActiveTool (placementTool);

    if (GenericAppComponentLayers::keyPressed (key))
        return true;

    auto& removeButton = *layerController->removeLayerButton;

    if ((key != KeyPress (KeyPress::deleteKey) && key != KeyPress (KeyPress::backspaceKey))
        || ! removeButton.isEnabled())
        return false;

    layerController->buttonClicked (&removeButton);
    return true;
}

void KelvaneStudioAppComponent::layerSelectionChanged (Layer*) { setActiveTool (getDefaultTool()); }

void KelvaneStudioAppComponent::buttonClicked (Button* button)
{
    if (button == canvasSizeButton)
        showCanvasDialog();
    else if (button == laserButton.get())
        openLaserDialog();
    else if (button == simplifySceneButton)
        showSimplifySceneMenu();
    else if (layerController != nullptr && button == layerController->addLayerButton)
        addLayerRequested();
    else
        GenericAppComponentLayers::buttonClicked (button);
}

void KelvaneStudioAppComponent::controlChanged (Component* control)
{
    if (control == nullptr || control != getPhotoButton)
        return GenericAppComponentLayers::controlChanged (control);

    const auto menu = [this] (const char* text) { projectMenu->addItem (text, 14, Colour (250, 250, 250)); };
    projectMenu = std::make_unique<SxPopoverComboBox> ("kelvaneProjectMenu", 190, 150, true);
    projectMenu->callback = this;
    menu ("New Project");
    menu ("Open Project");
    menu (document.showGridAndRulers ? "Hide Grid & Rulers" : "Show Grid & Rulers");
    projectMenu->setItemEnabled (projectMenu->getItemText (gridItem), originalImage != nullptr);
    projectMenu->showPopover (control);
}

void KelvaneStudioAppComponent::popoverItemChosen (SxPopoverComboBox* menu, int index)
{
    if (menu == nullptr || menu != projectMenu.get())
        return GenericAppComponentLayers::popoverItemChosen (menu, index);

    // The menu has to be gone before anything else comes up.
    MessageManager::callAsync (
        [self = SafePointer<KelvaneStudioAppComponent> (this), index]
        {
            if (self == nullptr)
                return;

            if (index == newProjectItem)
                self->newProjectWithPrompt();
            else if (index == openProjectItem)
                self->showOpenProjectDialog();
            else if (index == gridItem)
                self->toggleGridAndRulers();
        });
}

void KelvaneStudioAppComponent::toggleGridAndRulers()
{
    if (originalImage == nullptr)
        return;

    commitPendingSheetEdits();
    document.showGridAndRulers = ! document.showGridAndRulers;
    pushUndoState();
    documentView->repaint();
}
