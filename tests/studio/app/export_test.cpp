#include "Product.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "framework/widgets/buttons/SxCheckbox.h"

// From the command to the files; what the dialog itself does is tested beside it.

TEST_F (Product, exportsAFolderOfCutFiles)
{
    const auto isActive = [this]
    {
        ApplicationCommandInfo info (exportProjectCommand);
        app->getCommandInfo (exportProjectCommand, info);
        return (info.flags & ApplicationCommandInfo::isDisabled) == 0;
    };
    const auto openDialog = [this]() -> Component&
    {
        app->getCommandManager().invokeDirectly (exportProjectCommand, false);
        return findChild<Component> (*app, "Kelvane Export Project");
    };
    const auto press = [] (Component& dialog, const char* button)
    {
        findChild<Button> (dialog, button).onClick();
        runMessages();
    };

    EXPECT_FALSE (isActive());
    newProject();
    EXPECT_TRUE (isActive());

    addDesignSheet (Colours::red).name = "Hills";
    addDesignSheet (Colours::green, 1).name = "Trees";
    const auto target = folder.getChildFile ("Gift");
    dialogs->file = target;

    auto* dialog = &openDialog();
    EXPECT_FALSE (isActive());
    press (*dialog, "svgExportCancel");
    EXPECT_FALSE (dialog->isVisible());
    EXPECT_TRUE (app->areMainControlsEnabled());
    EXPECT_FALSE (target.exists());

    dialog = &openDialog();
    auto& box = findChild<SxCheckbox> (*dialog, "svgExportBox");
    box.buttonClicked (nullptr);
    press (*dialog, "svgExportApply");
    EXPECT_EQ (dialogs->takeShown(), StringArray ("Export Project Folder"));
    EXPECT_EQ (dialogs->proposed.getFileName(), "Kelvane");

    const auto drawing = target.getChildFile ("SVG Files/Gift.svg").loadFileAsString();
    EXPECT_TRUE (drawing.contains ("Hills") && drawing.contains ("Trees"));

    // Both transforms together make a sheet as wide as the page.
    const auto page = drawing.fromFirstOccurrenceOf ("matrix(", false, false);
    const auto sheet = page.fromFirstOccurrenceOf ("matrix(", false, false);
    EXPECT_NEAR (page.getDoubleValue() * sheet.getDoubleValue(), 120, 0.1);

    EXPECT_TRUE (target.getChildFile ("Gift Preview.png").existsAsFile());
    EXPECT_EQ (app->getUserSettings()->getValue ("LastDirectoryForSave"), folder.getFullPathName());

    dialog = &openDialog();
    findChild<ComboBox> (*dialog, "svgExportStyle").setSelectedId (stickerStyle + 1, sendNotificationSync);
    press (*dialog, "svgExportApply");
    EXPECT_TRUE (target.getChildFile ("Gift Print.png").existsAsFile());
    dialogs->takeShown();

    // What was chosen is there the next time. A folder that cannot be made is told.
    dialog = &openDialog();
    EXPECT_TRUE (findChild<SxCheckbox> (*dialog, "svgExportBox").isChecked());
    dialogs->file = File ("/proc/Gift.svg");
    press (*dialog, "svgExportApply");
    EXPECT_EQ (dialogs->takeShown()[1],
               "Export Project: Could not write the project folder. Choose a writable location "
               "and try again.");
}
