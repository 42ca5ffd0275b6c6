#include "engine/export/ProjectExport.h"
#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/services/SxProShareController.h"
#include "framework/appframe/threads/KelvaneActivity.h"
#include "framework/core/Resources.h"
#include "studio/app/KelvaneStudioAppComponent.h"
#include "studio/exportdialog/KelvaneSvgExportDialog.h"
#include "studio/sheets/KelvaneEffect.h"

// Exporting the project as a folder of cut files.

namespace
{
constexpr int exportProjectEntry = 210; // in the save call-out
}

void KelvaneStudioAppComponent::addProductSaveEntries (SxProShareController& list)
{
    list.addShareTarget ("Export Project", getInterfaceImage ("share_save"), exportProjectEntry);
}

void KelvaneStudioAppComponent::shareToApp (int entry)
{
    GenericAppComponentLayers::shareToApp (entry);

    if (entry == exportProjectEntry)
        startExport();
}

KelvaneExportProject KelvaneStudioAppComponent::getExportProject()
{
    KelvaneExportProject project;
    project.document = document;
    project.sheets = getSheets();

    if (workingImage != nullptr)
        project.canvasPixels = { workingImage->width, workingImage->height };

    return project;
}

void KelvaneStudioAppComponent::startExport()
{
    if (originalImage == nullptr || (exportDialog != nullptr && exportDialog->isVisible()))
        return;

    commitPendingSheetEdits();

    if (const auto failure = findFirstSheetBuildFailure (getExportProject()); failure.isNotEmpty())
        return AppDialogs::warn ("Text Sheet", failure);

    openExportDialog (KelvaneSvgExportOptions::load (*getUserSettings()));
}

void KelvaneStudioAppComponent::openExportDialog (const KelvaneSvgExportOptions& options)
{
    exportDialog = std::make_unique<KelvaneSvgExportDialog> (
        options, document, collectExportSheets (getExportProject()),
        [this] (const KelvaneSvgExportOptions& changed) { return planLightbox (getExportProject(), changed); },
        [this] (const KelvaneSvgExportOptions& chosen) { chooseExportFolder (chosen); },
        [this] { closeExportDialog(); });
    addAndMakeVisible (*exportDialog);
    exportDialog->centreOverParent();
    beginModalPanel (exportDialog.get());
    exportDialog->grabKeyboardFocus();
}

void KelvaneStudioAppComponent::closeExportDialog()
{
    endModalPanel (exportDialog.get());
    exportDialog->setVisible (false);
}

void KelvaneStudioAppComponent::chooseExportFolder (const KelvaneSvgExportOptions& options)
{
    closeExportDialog();
    options.save (*getUserSettings());

    AppDialogs::get().chooseFile ("Export Project Folder", getDefaultSaveFile ("Kelvane"), "*", true,
                                  [self = SafePointer<KelvaneStudioAppComponent> (this), options] (const File& chosen)
                                  {
                                      if (self != nullptr && chosen != File())
                                          self->writeExportFolder (chosen, options);
                                  });
}

void KelvaneStudioAppComponent::writeExportFolder (const File& chosen, const KelvaneSvgExportOptions& options)
{
    commitPendingSheetEdits();
    const auto folder = chosen.hasFileExtension ("svg") ? chosen.withFileExtension ("") : chosen;
    Image picture;

    if (const auto rendered = renderHighResolution (false))
        rendered->toJuceImage (picture);

    // The export reads the sheets on its own thread: nothing may be left to draw.
    updatePreviewNow();
    auto project = getExportProject();
    project.renderFullSize = [&] (const auto& job) { return picture.isValid() && job (picture); };

    bool isWritten = false;
    KelvaneActivity::run (
        "Exporting...", [&] { isWritten = exportProject (project, folder, options); }, *documentView);

    if (! isWritten)
        return AppDialogs::warn ("Export Project",
                                 "Could not write the project folder. Choose a writable location and try again.");

    getUserSettings()->setValue ("LastDirectoryForSave", folder.getParentDirectory().getFullPathName());
}
