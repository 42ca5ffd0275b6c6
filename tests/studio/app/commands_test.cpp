#include "Product.h"

#include "framework/appframe/document/SxUndo.h"
#include "framework/layers/LayerController.h"
#include "framework/widgets/buttons/SxMainMenuButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "studio/editor/canvas/Canvas.h"

// Menus, keys and the small dialogs of the main window.

namespace
{
class Commands : public Product
{
protected:
    bool invoke (CommandID id) { return app->getCommandManager().invokeDirectly (id, false); }

    /** An entry of what has just opened, by its number. */
    void choose (int entry)
    {
        auto* menu = Component::getCurrentlyModalComponent();
        ASSERT_NE (menu, nullptr);
        findChild<Button> (*menu, String (entry)).triggerClick();
        runMessages (100);
    }

    void chooseFromProjectMenu (int entry)
    {
        app->controlChanged (app->getPhotoButton);
        choose (entry);
    }
};
} // namespace

TEST_F (Commands, theCanvasDialogTakesOnlyPossibleSizes)
{
    newProject();
    auto& button = findChild<SxThreeImageButton> (*app, "kelvaneCanvasSize");
    const auto enter = [&] (const String& width, const KeyPress& key)
    {
        auto& dialog = findChild<Component> (*app, "Kelvane Canvas Size");
        auto& field = findChild<TextEditor> (dialog, "Canvas width");
        field.selectAll();
        field.insertTextAtCaret (width);

        // The way of a key from the field to the window.
        for (Component* target = &field; target != nullptr && ! target->keyPressed (key);)
            target = target->getParentComponent();

        runMessages();
        return dialog.isVisible();
    };

    app->buttonClicked (&button);
    EXPECT_TRUE (enter ("0,5", KeyPress (KeyPress::returnKey)));
    EXPECT_FALSE (enter ("90", KeyPress (KeyPress::escapeKey)));
    EXPECT_EQ (app->getPageWidthMM(), 120);
    EXPECT_TRUE (isClean() && app->areMainControlsEnabled());

    app->buttonClicked (&button);
    EXPECT_FALSE (enter ("90,5 mm", KeyPress (KeyPress::returnKey)));
    EXPECT_EQ (button.getCaptionLabel()->getText(), "Canvas: 90.50 x 80.00 mm");
    app->undo();
    EXPECT_EQ (app->getPageWidthMM(), 120);
}

TEST_F (Commands, sizesInPixelsMakeAPageOfThreeHundredToTheInch)
{
    SxNewProjectChoice choice;
    choice.kind = SxNewProjectChoice::blankCanvas;
    choice.width = 600;
    choice.height = 300;
    app->projectChosen (choice);
    EXPECT_NEAR (app->getPageWidthMM(), 50.8, 1e-9);

    // Other pixels for the same page.
    for (auto [width, taken] : { std::pair (63, 600), { 6001, 600 }, { 900, 900 } })
    {
        app->documentSizeEntered ((float) width, 450);
        EXPECT_EQ (app->originalImage->width, taken);
    }

    // As the picture of a host.
    app->hostPictureOpened();
    EXPECT_NEAR (app->getPageWidthMM(), 76.2, 1e-9);
    EXPECT_TRUE (isClean());
    app->undo();
    EXPECT_EQ (app->originalImage->width, 900);
}

TEST_F (Commands, theProjectMenuSwitchesTheGridOpensAndStartsProjects)
{
    newProject();
    dialogs->file = folder.getChildFile ("with grid.tkv");
    app->showSaveProjectDialog (false);
    dialogs->takeShown();

    chooseFromProjectMenu (2);
    EXPECT_FALSE (app->getDocument().showGridAndRulers || isClean());

    // A photograph has come from a folder of its own since.
    const auto pictures = folder.getChildFile ("pictures");
    pictures.createDirectory();
    app->getUserSettings()->setValue ("LastDirectoryForOpen", pictures.getFullPathName());

    dialogs->answer = 2; // do not save
    chooseFromProjectMenu (1);
    EXPECT_EQ (dialogs->takeShown(), StringArray ("Open Kelvane Project",
                                                  "Save Project?: You have unsaved changes. Would you like to save?"));
    EXPECT_EQ (dialogs->proposed, folder);
    EXPECT_TRUE (app->getDocument().showGridAndRulers);

    chooseFromProjectMenu (0);
    EXPECT_TRUE (app->isProjectWizardShowing());
}

TEST_F (Commands, withoutAPageTheButtonsLeadToTheWelcomePage)
{
    for (auto* name : { "kelvaneLaser", "addLayerButton", "savePhotoButton" })
    {
        findChild<Component> (*app, "Kelvane Create New").keyPressed (KeyPress (KeyPress::escapeKey));
        EXPECT_FALSE (app->isProjectWizardShowing()) << name;
        auto& button = findChild<Button> (*app, name);
        EXPECT_TRUE (button.isEnabled()) << name;
        button.triggerClick();
        EXPECT_TRUE (waitUntil ([this] { return app->isProjectWizardShowing(); })) << name;
    }
}

TEST_F (Commands, theSaveListLeadsToTheExportsAndPictures)
{
    newProject();
    addDesignSheet (Colours::orange);

    for (auto [entry, title] :
         { std::pair (210, "Export Project"), { 211, "Save As Digital Box" }, { 212, "Save As Papercut Lightbox" } })
    {
        app->controlChanged (app->savePhotoButton);
        choose (entry);
        auto* dialog = Component::getCurrentlyModalComponent();
        ASSERT_NE (dialog, nullptr) << title;
        EXPECT_EQ (dialog->getName(), "Kelvane " + String (title));
        dialog->keyPressed (KeyPress (KeyPress::escapeKey));
        EXPECT_TRUE (waitUntil ([this] { return app->areMainControlsEnabled(); })) << title;
    }
}

TEST_F (Commands, deleteTakesTheSelectedSheetButNeverTheBackground)
{
    const KeyPress remove (KeyPress::deleteKey);
    newProject();
    addDesignSheet (Colours::orange);

    app->showCanvasDialog();
    EXPECT_FALSE (app->keyPressed (remove));
    findChild<Button> (*app, "canvasCancel").triggerClick();
    runMessages();
    EXPECT_EQ (app->getSheets().size(), 2u);

    EXPECT_TRUE (app->keyPressed (remove));
    runMessages();
    ASSERT_EQ (app->getSheets().size(), 1u);

    app->layerController->selectLayer (app->getBackgroundSheet(), false);
    app->keyPressed (KeyPress (KeyPress::backspaceKey));
    runMessages();
    EXPECT_NE (app->getBackgroundSheet(), nullptr);

    app->undo();
    EXPECT_EQ (app->getSheets().size(), 2u);
}

TEST_F (Commands, zoomAndKeysBelongToTheOpenEditor)
{
    newProject();
    app->openDesignEditor (&addDesignSheet (Colours::orange));
    auto& editor = *app->getOpenEditor();
    auto& canvas = findChild<KelvaneDesignEditor::Canvas> (editor, "designCanvas");
    const float whole = canvas.getSheetArea().getWidth();

    for (auto [command, zoom] :
         { std::pair (zoomInCommand, 1.5f), { fitInWindowCommand, 1.0f }, { zoomOutCommand, 2.0f / 3 } })
    {
        EXPECT_TRUE (invoke (command));
        EXPECT_NEAR (canvas.getSheetArea().getWidth(), whole * zoom, 0.01f);
    }

    editor.selectItem (0);
    app->keyPressed (KeyPress (KeyPress::deleteKey));
    EXPECT_TRUE (editor.getDesign().items.empty());
    EXPECT_EQ (app->getDesignSheets().size(), 1u);
}
