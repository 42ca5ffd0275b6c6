#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/appframe/panels/GenericAppComponentStretchableLayoutResizerBar.h"
#include "framework/appframe/panels/SxToolTabController.h"
#include "framework/core/Resources.h"
#include "framework/layers/LayerController.h"
#include "framework/presets/PresetManager.h"
#include "framework/tools/SxPanTool.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxMainMenuButton.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/SxImageComponent.h"
#include "framework/widgets/tabs/SxMainTabController.h"
#include "framework/widgets/tabs/SxTabSegmentController.h"

// The main layout: children of the main component, and where they lie. Everything is built before the window has a
// size.

namespace
{
constexpr auto openColumn = "parent.width - 256, 33, left + 256, presetControlComponent.top";
constexpr auto hiddenColumn = "parent.width, 33, left + 256, presetControlComponent.top";

void showArrow (SxImageButton& button, const char* picture)
{
    const auto image = getInterfaceImage (picture);
    button.setImages (false, true, true, image, 1.0f, {}, image, 1.0f, {}, image, 0.7f, {});
}
}

void GenericAppComponent::buildMainLayout()
{
    setOpaque (true);
    setWantsKeyboardFocus (true);

    addTopBar();
    addAdvertisement();

    auto* pan = new SxPanTool ("panTool", getInterfaceImage ("tool_move"), getInterfaceImage ("tool_move"),
                               getInterfaceImage ("tool_move_active"));
    pan->setSize (24, 24);
    panTool = pan;
    tools.insert (tools.begin(), pan);

    addRightColumn();
    addToolStrip();

    documentView->setComponentID ("documentComponent");
    addAndMakeVisible (documentView);

    addPresetBar();

    // The places name one another, so they come when all are there.
    const auto strip = toolStrip != nullptr ? "63" : "33";
    setRelativeBounds (*effectControlPanel, openColumn);
    setRelativeBounds (*documentView,
                       String ("0, ") + strip + ", effectControlComponent.left, presetControlComponent.top");

    if (toolStrip != nullptr)
        setRelativeBounds (*toolStrip, "0, 33, effectControlComponent.left, top + 30");
}

void GenericAppComponent::addTopBar()
{
    auto* bar = new SxImageComponent ("topBarComponent");
    bar->setImage (getInterfaceImage ("ui_bar-gradient"), RectanglePlacement::stretchToFit);
    bar->setInterceptsMouseClicks (false, false);
    addAndMakeVisible (bar);
    setRelativeBounds (*bar, "0, 0, left + parent.width, top + 33");

    const auto add = [this] (SxMainMenuButton*& button, const char* name, const char* picture, const String& left,
                             bool isShown = true)
    {
        button = new SxMainMenuButton (name, getInterfaceImage (picture), {});
        button->setComponentID (name);
        addChildComponent (button);
        button->setVisible (isShown);
        setRelativeBounds (*button, left + ", 2, left + 51, top + 30");
    };

    add (getPhotoButton, "getPhotoButton", "tool_get-photo", "8");
    add (savePhotoButton, "savePhotoButton", "tool_save", "62");
    add (undoButton, "undoButton", "tool_undo", "196");
    add (redoButton, "redoButton", "tool_redo", "248");
    add (zoomOutButton, "zoomOutButton", "tool_zoom-out", "312");
    add (zoomInButton, "zoomInButton", "tool_zoom-in", "364");
    add (cropButton, "cropButton", "tool_crop", "428", showsCropButton());
    add (originalButton, "originalButton", "tool_original", "480", showsOriginalButton());
    add (infoButton, "infoButton", "tool_info", "parent.width - 156", hasProductTipsCommand());
    add (productsButton, "productsButton", "tool_products", "parent.width - 104",
         userSettings != nullptr && userSettings->getValue ("productsAddress").isNotEmpty());

    undoButton->setTooltip ("Undo the last edit");
    originalButton->holdReporting = true;

    for (auto* button :
         { getPhotoButton, savePhotoButton, undoButton, redoButton, cropButton, infoButton, productsButton })
        button->addListener (this);

    for (auto* button : { zoomOutButton, zoomInButton })
        button->addListener (documentView);

    randomizeButton =
        new SxRoundRectangleButton ("randomizeButton", "Randomize", {}, 3, toPixel (Palette::line),
                                    toPixel (Palette::line), toPixel (Palette::panel), toPixel (Palette::raised));
    randomizeButton->setComponentID ("randomizeButton");
    randomizeButton->addListener (this);
    addChildComponent (randomizeButton);
    randomizeButton->setVisible (! isLayeredFrame());
    setRelativeBounds (*randomizeButton, "544, 6, left + 90, top + 22");

    leftArrowButton = new SxImageButton();
    setNameAndID (*leftArrowButton, "leftArrowButton");
    leftArrowButton->addListener (this);
    addAndMakeVisible (leftArrowButton);
    showArrow (*leftArrowButton, "ui_arrow-right");
    setRelativeBounds (*leftArrowButton, "parent.width - 48, 2, left + 41, top + 30");
}

void GenericAppComponent::addRightColumn()
{
    auto* column = new SxColorComponent();
    column->setColour (toPixel (Palette::ground));
    effectControlPanel = column;
    setNameAndID (*effectControlPanel, "effectControlComponent");
    addAndMakeVisible (effectControlPanel);

    if (isLayeredFrame())
    {
        layerController = new LayerController();
        layerController->layerManager = layerManager;
        layerController->layerCallback = this;
        layerController->delegate = this;
        effectControlPanel->addAndMakeVisible (layerController);
        layerController->buildContent();

        columnLayout.setItemLayout (0, -0.25, -0.75, -0.4);
        columnLayout.setItemLayout (1, 8, 8, 8);
        columnLayout.setItemLayout (2, -0.25, -0.75, -0.6);
        columnResizer = std::make_unique<GenericAppComponentStretchableLayoutResizerBar> (&columnLayout, 1, false);
        effectControlPanel->addAndMakeVisible (*columnResizer);
    }

    inspector = new SxComponent ("inspector");
    effectControlPanel->addAndMakeVisible (inspector);

    toolAreaTitle = new Label ("toolAreaTitle");
    toolAreaTitle->setFont (Font (14.0f));
    toolAreaTitle->setColour (Label::backgroundColourId, Colour::greyLevel (77.0f / 255.0f));
    toolAreaTitle->setColour (Label::textColourId, Colour (Palette::text));
    toolAreaTitle->setJustificationType (Justification::centred);
    inspector->addAndMakeVisible (toolAreaTitle);
    setRelativeBounds (*toolAreaTitle, "0, 0, left + 62, top + 30");

    tabRow = new SxTabSegmentController();
    tabRow->centred = false;
    tabRow->backgroundColour = { 255, 77, 77, 77 };
    inspector->addAndMakeVisible (tabRow);
    setRelativeBounds (*tabRow, "62, 0, left + parent.width - 62, 30");

    mainTabController = new SxMainTabController();
    inspector->addAndMakeVisible (mainTabController);
    setRelativeBounds (*mainTabController, "0, 35, left + parent.width, parent.height");

    tabRow->owner = mainTabController;
    mainTabController->tabRow = tabRow;
}

void GenericAppComponent::addToolStrip()
{
    if (! hasToolTab())
        return;

    toolStrip = new SxComponent();
    setNameAndID (*toolStrip, "subToolInsideControlComponent");
    addAndMakeVisible (toolStrip);

    toolTabController = new SxToolTabController (layerManager);
    toolStrip->addAndMakeVisible (toolTabController);
    setRelativeBounds (*toolTabController, "4, 0, left + parent.width, top + parent.height");
}

// The column takes its new size after resized().
void GenericAppComponent::childBoundsChanged (Component* child)
{
    if (child == effectControlPanel)
        layOutRightColumn();
}

void GenericAppComponent::resized()
{
    if (presetManager != nullptr)
        presetManager->bringExpandTabToFront();
}

void GenericAppComponent::layOutRightColumn()
{
    if (inspector == nullptr)
        return;

    const auto width = effectControlPanel->getWidth(), height = effectControlPanel->getHeight();

    if (layerController == nullptr)
        return inspector->setBounds (0, 0, width, height);

    Component* items[] = { layerController, columnResizer.get(), inspector };
    columnLayout.layOutComponents (items, 3, 0, 0, width, height, true, true);
}

void GenericAppComponent::toggleRightColumn()
{
    const bool wasOpen = effectControlPanel->getX() < getWidth();
    setRelativeBounds (*effectControlPanel, wasOpen ? hiddenColumn : openColumn);
    showArrow (*leftArrowButton, wasOpen ? "ui_arrow-left" : "ui_arrow-right");
}

void GenericAppComponent::paint (Graphics& g) { g.fillAll (Colour::greyLevel (0x35 / 255.0f)); }
