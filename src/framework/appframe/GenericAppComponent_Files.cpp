#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/appframe/document/SxUndo.h"
#include "framework/appframe/files/DocumentContainer.h"
#include "framework/appframe/files/OpenFolder.h"
#include "framework/appframe/files/PictureFile.h"
#include "framework/appframe/files/PluginExchange.h"
#include "framework/appframe/files/SaveWindows.h"
#include "framework/appframe/threads/KelvaneActivity.h"
#include "framework/core/Attempt.h"
#include "framework/core/Numbers.h"
#include "framework/image/ResampleMode.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerSaveOptions.h"
#include "framework/widgets/host/BrowseForImage.h"

// Pictures, projects and the plain history of the document.

namespace
{
constexpr int spinnerDelayMs = 50;
constexpr auto pictureSaveFilter = "*.png;*.jpg;*.jpeg;*.tif;*.tiff";

double readDpi (const SxPropertySet& set, const char* key)
{
    const auto dpi = finiteNumber (set.getValue (key), 72.0);
    return dpi > 0 ? dpi : 72.0;
}
}

// Pictures

void GenericAppComponent::openImage (const File& file, bool)
{
    PictureInfo info;
    auto picture = readPictureFile (file, info);

    if (picture == nullptr)
    {
        if (! oneShotProcessing)
            AppDialogs::warn ("Open Photo", "This file could not be opened as a picture.");
        return;
    }

    originalImage = picture;
    dpiX = info.dpiX;
    dpiY = info.dpiY;
    *pictureInfo = std::move (info);

    // The file would be that of an instance which runs beside this one.
    if (! oneShot)
        originalImage->saveRawToAppDataFile (rawOriginalName);

    userSettings->setValue ("ImagePath", file.getFullPathName());
    userSettings->setValue ("freshProject", true);
    setWindowTitle (file.getFileName());

    {
        // The first layer of a layered product is an opaque board, which would hide the photo.
        const ScopedValueSetter<bool> scope (keepsStackEmpty, isLayeredFrame());
        prepareWorkingImage();
    }

    renderPreview();
}

void GenericAppComponent::chooseFile (const String& title, const String& patterns,
                                      std::function<void (const File&)> chosen)
{
    AppDialogs::get().chooseFile (title, getOpenFolder (File::userHomeDirectory), patterns, false, std::move (chosen));
}

void GenericAppComponent::runWithSpinner (const String& message, std::function<void()> job)
{
    KelvaneActivity::run (message, std::move (job), *this, spinnerDelayMs);
}

void GenericAppComponent::chooseAndOpenImage()
{
    browseForImageFile (
        [this] (const File& file)
        {
            if (file == File())
                return;

            rememberOpenFolder (file);
            openImage (file, true);
        });
}

void GenericAppComponent::saveImage() { saveImageThen ({}); }

void GenericAppComponent::saveImageThen (std::function<void()> written)
{
    if (originalImage == nullptr)
        return;

    if (hostRequest != nullptr)
        return replyToHost();

    const auto start = getDefaultSaveFile (getCurrentPictureFile().getFileNameWithoutExtension() + ".png");

    AppDialogs::get().chooseFile (
        "Save Photo", start, pictureSaveFilter, true,
        [this, written] (const File& file)
        {
            if (file == File())
                return;

            if (! renderIntoFile (file, true))
                return AppDialogs::warnAfterWork (
                    "Save Photo", "The picture could not be saved. Choose a writable location and try again.");

            userSettings->setValue ("LastDirectoryForSave", file.getParentDirectory().getFullPathName());
            userSettings->setValue ("currentSaveCount_v2", userSettings->getIntValue ("currentSaveCount_v2") + 1);
            userSettings->saveIfNeeded();

            if (written != nullptr)
                written();
        });
}

bool GenericAppComponent::renderIntoFile (const File& file, bool inWindow)
{
    bool written = false;
    auto info = *pictureInfo;
    info.dpiX = dpiX;
    info.dpiY = dpiY;

    // On the thread that renders, so that the window goes on turning while the picture is packed.
    const auto write = [&] (SxImageRgbaBytes* picture)
    { written = picture != nullptr && writePictureFile (*picture, info, file); };
    const ScopedValueSetter<decltype (afterRenderHook)> hook (afterRenderHook, write, nullptr);

    attempt (nothingSaved, [&] { inWindow ? renderHighResolution (false) : renderFullSize (false, originalImage); });
    return written;
}

void GenericAppComponent::processStartupImageAndSave()
{
    oneShotProcessing = true;

    // The frame's own version: a product's would ask what to do with the picture.
    GenericAppComponent::openImage (File (oneShotInput), true);

    const auto fail = [] (const String& reason)
    {
        std::cerr << reason << std::endl;
        JUCEApplicationBase::getInstance()->setApplicationReturnValue (1);
    };

    if (originalImage == nullptr)
        fail ("This file could not be opened as a picture: " + oneShotInput);
    else if (! File::isAbsolutePath (oneShotOutput) || ! renderIntoFile (File (oneShotOutput), false))
        fail ("The picture could not be saved: " + (oneShotOutput.isEmpty() ? "no file was named." : oneShotOutput));

    // What this run did is none of the user's settings.
    userSettings->setNeedsToBeSaved (false);
    JUCEApplicationBase::quit();
}

// Projects

void GenericAppComponent::saveDocumentProperties (SxPropertySet& set)
{
    // Packed later, on the worker that writes the file.
    set.addImage (originalImage.get(), DocumentContainer::originalImageKey);
    set.setFloatValue ("doc_WidthDPI", (float) dpiX);
    set.setFloatValue ("doc_HeightDPI", (float) dpiY);
}

void GenericAppComponent::loadDocumentProperties (SxPropertySet& set)
{
    dpiX = readDpi (set, "doc_WidthDPI");
    dpiY = readDpi (set, "doc_HeightDPI");
}

Image GenericAppComponent::makeThumbnail (int side)
{
    if (previewImage == nullptr || previewPending)
        renderWorkingImageNow();

    if (previewImage == nullptr)
        return {};

    SxImageRgbaBytes copy (*previewImage);
    copy.flattenOntoColour ({ 255, 255, 255, 255 });
    copy.resizeToCover ({ 0, 0, (float) side - 1, (float) side - 1 }, ResampleMode::automatic);

    Image image;
    copy.toJuceImage (image);
    return image;
}

bool GenericAppComponent::saveLayersInWindow (LayerSaveOptions options, int thumbnailSide,
                                              const std::function<bool()>& write)
{
    bool written = false;

    const auto save = [&]
    {
        settleDocument();

        // Kept only when it is whole: a failure on the way must not block the next save.
        auto container = std::make_unique<DocumentContainer>();
        options.packedLater = true;
        container->compressed = usesCompressedPresetFormat();
        layerManager->saveToPropertySet (container->properties, options);

        if (! options.presetFile)
            saveDocumentProperties (container->properties);

        container->thumbnail = makeThumbnail (thumbnailSide);

        const ScopeGuard forget { [this] { preparedContainer = nullptr; } };
        preparedContainer = std::move (container);
        written = write();
    };

    return attempt (nothingSaved, save) && written;
}

void GenericAppComponent::saveProjectInWindow (const File& file)
{
    if (originalImage == nullptr || preparedContainer != nullptr)
        return;

    const auto write = [&]
    {
        SaveProjectActivityWindow window (*this, file);
        window.runThread (5, shortSaveMs);
        return window.succeeded;
    };

    projectSaved (file, saveLayersInWindow ({}, 400, write));
}

bool GenericAppComponent::saveProject (const File& file)
{
    return preparedContainer != nullptr && writeContainerFile (file, *preparedContainer);
}

void GenericAppComponent::loadProject (const File& file)
{
    SxPropertySet set;

    if (readContainerFile (file, set))
        restoreProject (file, set);
}

bool GenericAppComponent::restoreProject (const File& file, SxPropertySet& set, SxRef<SxImageRgbaBytes> original)
{
    if (original == nullptr)
        original = SxImageRgbaBytes::createFromProperty (set, DocumentContainer::originalImageKey, false);

    if (original == nullptr)
        return false;

    const auto keepRaw = [&] { original->saveRawToAppDataFile (rawOriginalName); };
    runWithSpinner ("Opening Project...", keepRaw);

    stopPresetThumbnails();
    const ScopedValueSetter<bool> suspended (renderSuspended, true, false); // also when a layer throws
    clearCanvas();

    // While the old document is still whole: an edit that waits records its last state now.
    layerManager->clearLayers();
    undoHistory->clear();

    originalImage = original;
    loadDocumentProperties (set);
    *pictureInfo = {};

    {
        const ScopedValueSetter<bool> scope (keepsStackEmpty, true);
        prepareWorkingImage();
    }

    // Now, because layers fit themselves to the working image.
    layerManager->loadFromPropertySet (set, this, {}, false);

    userSettings->setValue ("ImagePath", file.getFullPathName());
    userSettings->setValue ("freshProject", true);
    setWindowTitle (file.getFileName());
    renderSuspended = false;
    refreshLayerPanel();
    renderPreview();
    return true;
}

// History

void GenericAppComponent::pushUndoState()
{
    if (workingImage == nullptr)
        return;

    LayerSaveOptions options;
    options.undoSnapshot = true;
    SxPropertySet snapshot;
    layerManager->saveToPropertySet (snapshot, options);
    undoHistory->pushState (std::move (snapshot));

    userSettings->setValue ("freshProject", "");
    userSettings->setValue ("freshProjectUndoCount", userSettings->getIntValue ("freshProjectUndoCount") + 1);
}

void GenericAppComponent::undo() { restoreStack (undoHistory->stepBack()); }
void GenericAppComponent::redo() { restoreStack (undoHistory->stepForward()); }

void GenericAppComponent::restoreStack (SxPropertySet* snapshot)
{
    if (snapshot == nullptr || snapshot->getAllProperties().size() == 0)
        return;

    clearCanvas();
    LayerSaveOptions options;
    options.undoSnapshot = true;
    layerManager->loadFromPropertySet (*snapshot, this, options, false);
    refreshLayerPanel();
    showLayerControls (layerManager->getSelectedLayer());
    renderPreview();
}
