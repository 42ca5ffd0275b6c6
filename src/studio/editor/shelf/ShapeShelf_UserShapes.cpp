#include "engine/design/KelvaneTraceResult.h"
#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/files/OpenFolder.h"
#include "framework/core/Resources.h"
#include "framework/platform/Trash.h"
#include "framework/widgets/buttons/SingleClickButton.h"
#include "framework/widgets/dialogs/SxAlertComponent.h"
#include "framework/widgets/host/AppHost.h"
#include "studio/editor/shelf/ShapeShelf.h"
#include "studio/editor/usershapes/UserShapeSvg.h"

// The user's own shapes: where they come from, how they are chosen and deleted.

static void showAlert (const String& name, const String& title, const String& text)
{
    if (auto* host = AppHost::getInstance(); host != nullptr && host->getMainComponent() != nullptr)
        new SxAlertComponent (name, title, text, nullptr); // deletes itself
}

/** A light cross on a dark disc, to be seen on any shape. */
static Image makeDeletePicture()
{
    Image picture (Image::ARGB, 58, 58, true);
    Graphics g (picture);
    const auto area = picture.getBounds().toFloat();
    g.setColour (Colour (0xcc202020));
    g.fillEllipse (area.reduced (4));
    g.setOpacity (1.0f);
    g.drawImage (getInterfaceImage ("butn_close"), area.reduced (9));
    return picture;
}

void KelvaneDesignEditor::ShapeShelf::refreshUserList()
{
    userShapes.selectedIndex = -1;
    userShapes.setShapes (library.entries);
    layOutList (userShapes,
                [this] (int item)
                {
                    const auto* shape = userShapes.getShape (item);
                    return shape != nullptr ? shape->file.getFileNameWithoutExtension()
                           : importing      ? String ("Importing...")
                                            : String ("Import Graphic");
                });

    userShapes.itemButtons[0]->setTooltip ("Import an image to trace, or an SVG, into User Shapes");
    addDeleteButtons();

    if (userShapes.isEmpty())
        setDeleteMode (false);

    status.setVisible (userShapes.isEmpty());
    status.setText (scanned ? "No user shapes yet. Import an SVG, PNG, JPEG or GIF." : "Scanning User Shapes...",
                    dontSendNotification);
}

void KelvaneDesignEditor::ShapeShelf::addDeleteButtons()
{
    const auto picture = makeDeletePicture();

    for (int i = 1; i < (int) userShapes.itemButtons.size(); ++i)
    {
        const auto& shape = *userShapes.getShape (i);
        auto* item = userShapes.itemButtons[(size_t) i];
        item->setTooltip (shape.name);

        auto* button = new SingleClickButton<SxImageButton> ("designUserShapeDelete" + String (i));
        button->setImages (false, true, true, picture, 1.0f, {}, picture, 1.0f, {}, picture, 0.7f, {});
        button->setTooltip ("Move " + shape.file.getFileName() + " to the Trash");
        button->setBounds (jmax (roundToInt (0.05 * item->getWidth()), 2), 2, 29, 29);
        button->onClick = [this, i] { deleteUserShape (i); };
        item->addChildComponent (button);
        button->setVisible (deleting);
        deleteButtons.push_back (button);
    }
}

// Choosing

void KelvaneDesignEditor::ShapeShelf::chooseUserShape (int item)
{
    const auto* shape = userShapes.getShape (item);

    if (deleting || shape == nullptr)
        selectShape (userShapes, -1);

    if (deleting)
        return setDeleteMode (false);

    setExpanded (false, true);

    if (shape == nullptr)
        return chooseGraphicFile();

    selectShape (userShapes, item);

    if (shape->hadColour && colourWarnings.addIfNotAlreadyThere (shape->name))
        showAlert ("designUserShapeColorAlert", "Color Shape",
                   shape->file.getFileName()
                       + " contains color. It has been converted to a single shape. Black-and-white artwork gives the "
                         "most predictable edges.");

    editor.addUserShape (*shape);
}

// Deleting

void KelvaneDesignEditor::ShapeShelf::setDeleteMode (bool on)
{
    if (on == deleting)
        return;

    deleting = on;

    for (auto* button : deleteButtons)
        button->setVisible (on);

    setIcon (deleteToggle, "tool_delete-preset", on);
    deleteToggle.setToggleState (on, dontSendNotification);
}

void KelvaneDesignEditor::ShapeShelf::deleteUserShape (int item)
{
    const auto file = userShapes.getShape (item)->file;

    if (file.exists() && ! moveToTrash (file))
        return showAlert (
            "designUserShapeDeleteAlert", "User Shapes",
            file.getFileName()
                + " could not be deleted. Check the permissions of User Shapes and of the Trash, and free "
                  "disk space.");

    // The shape leaves the list with the next scan.
    selectShape (userShapes, -1);
    deleteButtons[(size_t) item - 1]->setVisible (false);
    userShapes.itemButtons[(size_t) item]->setEnabled (false);
    loader.requestRescan();
}

// Importing

void KelvaneDesignEditor::ShapeShelf::chooseGraphicFile()
{
    if (importing)
        return;

    AppDialogs::get().chooseFile ("Import Graphic", getOpenFolder (File::userPicturesDirectory),
                                  "*.png;*.jpg;*.jpeg;*.gif;*.svg", false,
                                  [self = SafePointer<ShapeShelf> (this)] (const File& file)
                                  {
                                      if (self != nullptr && file != File())
                                          self->importGraphicFile (file);
                                  });
}

void KelvaneDesignEditor::ShapeShelf::importGraphicFile (const File& file)
{
    if (importing)
        return editor.showStatus ("Wait for the current import to finish before importing another shape.");

    rememberOpenFolder (file);

    if (file.hasFileExtension ("svg"))
        queueImport (file);
    else if (isLibraryFull())
        importError = file.getFileName() + ": " + libraryIsFullMessage;
    else
        editor.traceImageToUserShape (file);
}

void KelvaneDesignEditor::ShapeShelf::writeUserShapeSvg (const KelvaneTraceResult& trace, const String& name)
{
    if (importing || ! trace.hasPieces() || trace.width <= 0 || trace.height <= 0)
        return;

    const auto legalName = File::createLegalFileName (name.trim()).trim();
    importDrawing (makeUserShapeSvg (trace.pieces, trace.width, trace.height, false),
                   legalName.isEmpty() ? "Traced Shape" : legalName);
}

void KelvaneDesignEditor::ShapeShelf::importDrawing (const String& svg, const String& name)
{
    // The file only lends its name.
    queueImport (loader.folder.getChildFile (name + ".svg"), { svg.toRawUTF8(), svg.getNumBytesAsUTF8() });
}

void KelvaneDesignEditor::ShapeShelf::queueImport (const File& file, MemoryBlock content)
{
    importing = true;

    if (showsUserShapes() && ! itemNames.empty())
        itemNames[0]->setText ("Importing...", dontSendNotification);

    loader.requestImport (file, std::move (content));
}

// What the loader found

void KelvaneDesignEditor::ShapeShelf::takeLoaded (UserShapeLoadResult& result)
{
    const bool hasChanged = ! scanned || result.library.signature != library.signature;
    scanned = true;

    if (result.importRequested)
    {
        importing = false;
        importError = result.importError;
        editor.importEnded (importError.isEmpty());
    }

    if (hasChanged)
        library = std::move (result.library);

    if (result.importedName.isNotEmpty() && ! showsUserShapes())
    {
        selectTab ((int) categories.size() - 1, true);
    }
    else if (showsUserShapes() && (hasChanged || result.importRequested))
    {
        const auto place = userShapes.scroller->getViewPosition();
        refreshUserList();
        resized();
        userShapes.scroller->setViewPosition (place);
    }

    if (result.importedName.isNotEmpty())
    {
        selectShape (userShapes, userShapes.findShape (result.importedName));
        scrollToSelection();
    }
}

void KelvaneDesignEditor::ShapeShelf::showProblems()
{
    if (importError.isNotEmpty())
        return showAlert ("designImportGraphicAlert", "Import Graphic", std::exchange (importError, {}));

    const auto issues = library.issues.joinIntoString ("\n");

    if (issues == shownIssues)
        return;

    shownIssues = issues;

    if (issues.isEmpty())
        return;

    constexpr int numTold = 2;
    String text ("Some shapes could not be used. ");

    for (int i = 0; i < jmin (numTold, library.issues.size()); ++i)
        text << library.issues[i] << " ";

    if (library.issues.size() > numTold)
        text << "And " << library.issues.size() - numTold << " more. ";

    showAlert ("designUserShapesIssuesAlert", "User Shapes",
               text + "Correct them in User Shapes; the library refreshes automatically.");
}
