#pragma once

#include "framework/appframe/GenericAppComponent.h"
#include "framework/services/SxProShareDialogCallback.h"
#include "framework/widgets/fields/SxPopoverComboBoxCallback.h"

class SxCallOutBox;
class SxPopoverComboBox;
class SxProShareController;
class SxProShareSendToAppController;

/** The main component of programs that keep a layer stack and save projects. It adds the call-out of the save button,
   the project dialogs, and the question about unsaved changes before anything replaces or closes the document. */
class GenericAppComponentLayers : public GenericAppComponent,
                                  public SxPopoverComboBoxCallback,
                                  public SxProShareDialogCallback
{
public:
    GenericAppComponentLayers();
    ~GenericAppComponentLayers() override;

    void startUp() override;
    void prepareForShutdown() override;
    void setTopBarTooltips() override;
    void timerCallback (int timerID) override;
    void controlChanged (Component*) override;
    void popoverItemChosen (SxPopoverComboBox*, int index) override;

    /** Whether opening a picture asks about unsaved changes first. */
    virtual bool promptsToSaveBeforeOpen() const { return false; }

    virtual void placeNewProjectWizard() {}
    virtual void createShareController();

    /** Further sections of the save call-out. */
    virtual void addProductSaveEntries (SxProShareController&) {}

    virtual void shareTargetHook() {}

    void showSaveCallout (Component& button);
    void shareToApp (int targetId) override;
    void closeShareDialog() override;

    void openImage (const File&, bool flag) override;
    void showOpenProjectDialog() override;
    void showSaveProjectDialog (bool continueAfterSave) override;
    void projectSaved (const File&, bool succeeded) override;
    void selectAll() override;
    bool isInterestedInFileDrag (const StringArray& files) override;
    void filesDropped (const StringArray& files, int x, int y) override;

protected:
    bool mayCloseDocument() override;

    /** Commits the edits that still wait for their timer, and nothing that takes long. */
    virtual void commitPendingEdits() {}

    /** Waiting edits count, and are committed by asking. */
    bool hasUnsavedChanges();

    /** Asks whether to save. Yes saves and then does what the pending action says, which is a path, "newProject" or
       "quit"; No calls back, and the changes count until something replaces them; Cancel does nothing. */
    void askToSave (const String& pendingAction, std::function<void()> withoutSaving);

    /** After a save that askToSave has begun. */
    virtual void continueWithPendingAction();

    bool isProjectFile (const File&) const;
    void markAsSaved();

    /** Ends what askToSave has begun. No file: the user has cancelled the chooser. */
    void saveProjectAndGoOn (const File&, bool continueAfterSave);

    std::unique_ptr<SxProShareController> shareController;              // null until start-up
    std::unique_ptr<SxProShareSendToAppController> sendToAppController; // likewise

private:
    void appendSendToEntries();

    std::unique_ptr<SxCallOutBox> saveCallout;
    std::unique_ptr<SxPopoverComboBox> openMenu;
    File pendingProjectFile; // chosen, and written from a timer
    bool continueAfterPendingSave = false;
};
