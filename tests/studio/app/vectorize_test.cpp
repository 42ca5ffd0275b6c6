#include "Product.h"

#include "framework/appframe/document/SxUndo.h"
#include "studio/app/KelvaneProjectWizard.h"
#include "studio/vectorpanel/KelvaneVectorizeWizard.h"

// From a picture to a group of coloured pieces.

namespace
{
class VectorizedSheets : public Product
{
protected:
    static Component* find (Component& parent, const String& name)
    {
        for (auto* child : parent.getChildren())
            if (child->getName() == name)
                return child;

        return nullptr;
    }

    KelvaneVectorizeWizard& getPanel() const
    {
        return dynamic_cast<KelvaneVectorizeWizard&> (*find (*app, "Vectorize Image"));
    }

    File writePicture (Colour ground, Colour shape, int width, int height, const String& name) const
    {
        Image picture (Image::RGB, width, height, true);
        picture.clear (picture.getBounds(), ground);
        picture.clear (picture.getBounds().reduced (width / 4, height / 4), shape);
        const auto file = folder.getChildFile (name + ".png");
        file.deleteFile(); // else the stream goes on at its end
        FileOutputStream stream (file);
        PNGImageFormat().writeImageToStream (picture, stream);
        return file;
    }

    /** As soon as the panel has traced its picture. */
    void build()
    {
        auto* button = dynamic_cast<Button*> (find (getPanel(), "traceBuild"));
        ASSERT_NE (button, nullptr);

        ASSERT_TRUE (waitUntil ([&] { return button->isEnabled(); }));
        button->triggerClick();
        runMessages();
    }
};
} // namespace

TEST_F (VectorizedSheets, makesAndReplacesAGroup)
{
    app->openVectorizeWizard (nullptr); // nothing without a document
    EXPECT_EQ (find (*app, "Vectorize Image"), nullptr);

    newProject();
    const auto numSheets = app->getSheets().size();
    const auto position = app->undoHistory->position;
    app->openVectorizeWizard (nullptr);
    EXPECT_TRUE (getPanel().isCurrentlyModal());
    EXPECT_EQ (getPanel().getBounds(), app->getLocalBounds());
    getPanel().loadImageFile (writePicture (Colours::blue, Colours::yellow, 300, 200, "flag"));
    build();

    EXPECT_FALSE (getPanel().isVisible());
    EXPECT_FALSE (getPanel().isCurrentlyModal (false));
    ASSERT_EQ (app->getSheets().size(), numSheets + 1);
    auto* group = app->getSheets().back();
    EXPECT_EQ (group->kind, SheetKind::image);
    EXPECT_EQ (group->name, "flag");
    EXPECT_TRUE (group->isSelected());
    EXPECT_EQ (group->getChildSheets().size(), 2u);
    EXPECT_NEAR (group->sheetItem.scale.y / group->sheetItem.scale.x, 2.0f / 3, 0.01f);
    EXPECT_EQ (app->undoHistory->position, position + 1);

    const auto picture = takePicture();
    const auto middle = picture->pixels[(size_t) (picture->height / 2 * picture->width + picture->width / 2)];
    EXPECT_GT (middle.red, 240);
    EXPECT_LT (middle.blue, 20);

    // Again for the same sheet, which keeps its place.
    app->openVectorizeWizard (group);
    getPanel().loadImageFile (writePicture (Colours::red, Colours::green, 200, 200, "other"));
    build();
    EXPECT_EQ (app->getSheets().size(), numSheets + 1);
    EXPECT_EQ (app->getSheets().back(), group);
    EXPECT_EQ (group->name, "other");
    EXPECT_EQ (app->undoHistory->position, position + 2);

    app->undo();
    EXPECT_EQ (app->getSheets().back()->name, "flag");
}

TEST_F (VectorizedSheets, anotherPictureKeepsTheLongerSideAndItsOwnProportions)
{
    newProject();
    app->openVectorizeWizard (nullptr);
    getPanel().loadImageFile (writePicture (Colours::blue, Colours::yellow, 300, 200, "flag"));
    build();

    const struct
    {
        const char* name;
        int width, height;
        Point<float> size;
    } cases[] = { { "flag", 600, 400, { 90, 120 } }, // traced again: as it was stretched
                  { "flag", 200, 200, { 120, 120 } },
                  { "wide", 400, 200, { 120, 60 } },
                  { "tall", 200, 400, { 60, 120 } } };

    auto* group = app->getSheets().back();
    group->sheetItem.scale = { 90, 120 };
    group->sheetItem.orientation = 0.5;
    group->sheetItem.updateCorners();

    for (auto& c : cases)
    {
        app->openVectorizeWizard (group);
        getPanel().loadImageFile (writePicture (Colours::red, Colours::green, c.width, c.height, c.name));
        build();
        EXPECT_NEAR (group->sheetItem.scale.x, c.size.x, 0.1f) << c.name;
        EXPECT_NEAR (group->sheetItem.scale.y, c.size.y, 0.1f) << c.name;
        EXPECT_EQ (group->sheetItem.orientation, 0.5);
    }

    // What was known of the picture comes back with it.
    app->undo();
    app->undo();
    group = app->getSheets().back();
    EXPECT_NEAR (group->sheetItem.scale.x, 120, 0.1f);
    EXPECT_NEAR (group->tracedRatio, 1, 0.01f);
}

TEST_F (VectorizedSheets, beginAProjectWithAPicture)
{
    const auto file = writePicture (Colours::blue, Colours::yellow, 300, 200, "first");
    app->openImage (file, true);
    auto& wizard = findChild<KelvaneProjectWizard> (*app, "Kelvane Create New");
    wizard.keyPressed (KeyPress (KeyPress::returnKey));
    build();
    ASSERT_EQ (app->getSheets().size(), 2u);
    EXPECT_EQ (app->getSheets().back()->name, "first");

    // The next one belongs on a sheet.
    dialogs->takeShown();
    app->filesDropped ({ file.getFullPathName() }, 0, 0);
    EXPECT_TRUE (dialogs->takeShown()[0].startsWith ("Open File: Drop this file on a sheet."));
    EXPECT_FALSE (app->isProjectWizardShowing());

    // Dropped on the wizard, whatever is open; forgotten with it.
    app->placeNewProjectWizard();
    wizard.filesDropped ({ file.getFullPathName() }, 0, 0);
    wizard.keyPressed (KeyPress (KeyPress::escapeKey));
    app->placeNewProjectWizard();
    wizard.keyPressed (KeyPress (KeyPress::returnKey));
    EXPECT_FALSE (getPanel().isVisible());

    const auto notes = folder.getChildFile ("notes.heic");
    notes.replaceWithText ("x");
    app->placeNewProjectWizard();
    wizard.filesDropped ({ file.getFullPathName() }, 0, 0);
    wizard.filesDropped ({ notes.getFullPathName() }, 0, 0);
    EXPECT_EQ (dialogs->takeShown()[0], "Open File: Unsupported format. Use SVG, PNG, JPEG or GIF.");
    wizard.keyPressed (KeyPress (KeyPress::returnKey));
    EXPECT_TRUE (getPanel().isVisible());
}
