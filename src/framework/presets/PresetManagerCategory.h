#pragma once

#include "framework/presets/PresetManager.h"
#include "framework/widgets/dialogs/SxNamingDialogCallback.h"
#include "framework/widgets/fields/SxPopoverComboBoxCallback.h"

class PresetGroupButton;

/** A preset bar whose tabs are the folders in the presets' folder. Once one of these has folders of its own, all of
    them are groups, chosen with a button, and the tabs are the folders of the chosen group. A folder "Projects" can be
    offered, which saves and opens whole projects. The folder chosen last is shown again at the next start. */
class PresetManagerCategory : public PresetManager, public SxNamingDialogCallback, public SxPopoverComboBoxCallback
{
public:
    PresetManagerCategory();
    ~PresetManagerCategory() override;

    /** Before the bar is built. */
    virtual void setProjectsCategoryEnabled (bool shouldBeOffered) { projectsCategory = shouldBeOffered; }

    /** As if the user had chosen it: a path below the presets' folder, or the mere name of a folder. */
    virtual void selectFolderByName (const String& name);

    void buildContent() override;
    void setEnabled (bool) override;
    File getCategoryFolder() const override;
    StringArray getCategoryNames() override;
    void rebuildCategoryTabs() override { buildContent(); } // folders do not follow the frame's effects
    void selectCategoryByName (const String&) override {}
    void selectCategory (int index) override;
    void applyPreset (const String& path) override;

    void segmentSelected (int index, PresetSegmentController* row, Button*) override;
    void buttonClicked (Button*) override;
    void timerCallback (int timerId) override;
    void nameEntered (String name, SxNamingDialog*) override;
    void popoverItemChosen (SxPopoverComboBox*, int index) override;

    PresetGroupButton* groupButton = nullptr; // visible when there are groups
    std::unique_ptr<SxPopoverComboBox> groupChooser;

private:
    /** Whether a selection is the user's: it is then remembered, and the frame is told. */
    enum class Choice
    {
        byProgram,
        byUser
    };

    BorderSize<int> getTabMargins() const override;
    int getGroupButtonWidth() const;
    void buildFirstContent();
    void showGroupChooser();

    /** True when the folders are others than last time. */
    bool scanPresetFolders();

    /** The folders in a group. What lies beside them in the group itself has the first tab. */
    Array<File> findCategories (const File& group) const;
    File resolveFolderName (const String&) const;
    int findGroupOf (const File& folder) const;
    void rebuildFolderTabs();

    /** Makes the tabs anew and shows the folder, or the first one when it is none of them. */
    void showTabsWith (const File& folder, Choice);
    void selectGroup (int index, const File& folder, Choice);
    void selectCategoryTab (int index, Choice);
    void showFolder (const File&, Choice);

    bool isProjectsFolder (const File&) const;
    void startSavingProject (const File&);

    bool projectsCategory = false;
    Array<File> topLevelFolders, groups, categories;
    int selectedGroup = -1;
    String folderSignature;
    File pendingProject;
};
