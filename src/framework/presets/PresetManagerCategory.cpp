#include "framework/presets/PresetManagerCategory.h"

#include "framework/presets/PanelParts.h"
#include "framework/presets/PresetFolders.h"
#include "framework/presets/PresetGroupButton.h"
#include "framework/presets/PresetImageListCategory.h"
#include "framework/presets/PresetManagerCallback.h"
#include "framework/presets/PresetSegmentController.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/dialogs/SxNamingDialog.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"

namespace
{
constexpr auto lastFolderSetting = "LastPresetFolder", lastCategorySetting = "LastPresetCategory";
constexpr int saveProjectTimer = 1000, openProjectTimer = 1001;
constexpr int overlayMs = 100; // for the overlay to be seen before the work starts

String getLastFolderName()
{
    auto* settings = findUserSettings();
    return settings != nullptr ? settings->getValue (lastFolderSetting) : String();
}

int getWidestName (const Array<File>& folders, const Font& font)
{
    int widest = 0;

    for (auto& folder : folders)
        widest = jmax (widest, font.getStringWidth (folder.getFileName()));

    return widest;
}
}

PresetManagerCategory::PresetManagerCategory() = default;
PresetManagerCategory::~PresetManagerCategory() = default;

void PresetManagerCategory::setEnabled (bool shouldBeEnabled)
{
    PresetManager::setEnabled (shouldBeEnabled);

    if (groupButton != nullptr)
        groupButton->setEnabled (shouldBeEnabled);
}

// Folders

File PresetManagerCategory::getCategoryFolder() const
{
    return presetList != nullptr ? presetList->getPresetFolder ({}) : getPresetRootFolder();
}

StringArray PresetManagerCategory::getCategoryNames()
{
    if (folderSignature.isEmpty())
        scanPresetFolders();

    StringArray names;

    for (auto& folder : categories)
        names.add (folder.getFileName());

    return names;
}

bool PresetManagerCategory::scanPresetFolders()
{
    topLevelFolders = findVisibleFolders (getPresetRootFolder());

    if (projectsCategory)
    {
        const auto projects = getPresetRootFolder().getChildFile (PresetImageListCategory::projectsFolderName);
        projects.createDirectory();
        topLevelFolders.removeAllInstancesOf (projects);
        topLevelFolders.insert (0, projects);
    }

    String signature ("|");
    groups.clear();

    for (auto& folder : topLevelFolders)
    {
        signature << folder.getFileName() << "/";

        for (auto& child : findCategories (folder))
        {
            signature << child.getFileName() << ":";
            groups = topLevelFolders;
        }

        signature << "|";
    }

    selectedGroup = groups.isEmpty() ? -1 : jlimit (0, groups.size() - 1, selectedGroup);
    categories = groups.isEmpty() ? topLevelFolders : findCategories (groups[selectedGroup]);
    return std::exchange (folderSignature, signature) != signature;
}

Array<File> PresetManagerCategory::findCategories (const File& group) const
{
    auto folders = findVisibleFolders (group);

    if (! folders.isEmpty() && (! findPresetFiles (group).isEmpty() || isProjectsFolder (group)))
        folders.insert (0, group);

    return folders;
}

File PresetManagerCategory::resolveFolderName (const String& text) const
{
    const auto root = getPresetRootFolder();
    auto name = text.trim();

    if (name.startsWith (root.getFileName() + "/"))
        name = name.fromFirstOccurrenceOf ("/", false, false);

    if (const auto folder = getFileBelow (root, name); folder.isDirectory() && folder.isAChildOf (root))
        return folder;

    auto candidates = categories;

    for (auto& group : groups)
        candidates.addArray (findVisibleFolders (group));

    candidates.addArray (topLevelFolders);

    for (auto& folder : candidates)
        if (folder.getFileName() == name)
            return folder;

    return {};
}

int PresetManagerCategory::findGroupOf (const File& folder) const
{
    for (int i = 0; i < groups.size(); ++i)
        if (folder == groups[i] || folder.isAChildOf (groups[i]))
            return i;

    return -1;
}

// Building

void PresetManagerCategory::buildContent()
{
    const bool foldersChanged = scanPresetFolders();

    if (presetList == nullptr)
        buildFirstContent();
    else if (foldersChanged)
        showTabsWith (getCategoryFolder(), Choice::byProgram);
    else
        presetList->rebuild();
}

void PresetManagerCategory::buildFirstContent()
{
    buildParts (new PresetImageListCategory ("presetImageList", false, *host), true);

    groupButton = new PresetGroupButton (hasAppChoice() ? Colour (230, 230, 230) : Colour (67, 67, 67));
    groupButton->addListener (this);
    mainInside->addChildComponent (groupButton);

    if (hasAppChoice())
    {
        changeAppButton = new SxRoundRectangleButton (
            "changeAppButton", "Change App", "Choose which application you would like to use.", 4,
            { 255, 212, 195, 79 }, { 255, 129, 129, 129 }, { 255, 49, 49, 49 }, { 255, 59, 59, 59 });
        changeAppButton->addListener (this);
        changeAppButton->setEnabled (enabled);
        addAndMakeVisible (changeAppButton);
        setRelativeBounds (*changeAppButton, "50, 3, left + 120, top + 22");
    }

    auto folder = host->isLayeredFrame() || ! groups.isEmpty() ? resolveFolderName (getLastFolderName()) : File();

    if (auto* settings = findUserSettings();
        settings != nullptr && folder == File() && groups.isEmpty() && host->isLayeredFrame())
        folder = categories[settings->getIntValue (lastCategorySetting)];

    showTabsWith (folder, Choice::byProgram);
}

void PresetManagerCategory::rebuildFolderTabs()
{
    groupButton->setVisible (! groups.isEmpty());
    groupButton->setBounds (0, 0, getGroupButtonWidth(), tabHeight);
    scrollerParent->setVisible (! categories.isEmpty());
    replaceCategoryRow (true);
}

int PresetManagerCategory::getGroupButtonWidth() const
{
    return jlimit (80, 200, getWidestName (groups, PresetGroupButton::getFont()) + 46);
}

// Room for the arrows and, unless they have a row of their own, for the buttons.
BorderSize<int> PresetManagerCategory::getTabMargins() const
{
    const int left = ! groups.isEmpty() ? getGroupButtonWidth() + 30 : hasAppChoice() ? 30 : 60;
    return { 0, left, 0, hasAppChoice() ? 30 : 30 + 103 };
}

// Selecting

void PresetManagerCategory::showTabsWith (const File& folder, Choice choice)
{
    if (! groups.isEmpty())
        return selectGroup (findGroupOf (folder), folder, choice);

    rebuildFolderTabs();

    if (categories.isEmpty())
        showFolder (getPresetRootFolder(), choice);
    else
        selectCategoryTab (jmax (0, categories.indexOf (folder)), choice);
}

void PresetManagerCategory::selectGroup (int index, const File& folder, Choice choice)
{
    selectedGroup = jlimit (0, groups.size() - 1, index);
    const auto group = groups[selectedGroup];
    categories = findCategories (group);
    groupButton->setButtonText (group.getFileName());
    groupButton->setTooltip ("Preset group: " + group.getFileName() + ". Click to choose another group.");
    rebuildFolderTabs();

    if (categories.isEmpty())
        return showFolder (group, choice);

    const auto target = folder != File() ? folder : getFileBelow (getPresetRootFolder(), getLastFolderName());
    selectCategoryTab (jmax (0, categories.indexOf (target)), choice);
}

void PresetManagerCategory::selectCategoryTab (int index, Choice choice)
{
    if (! isPositiveAndBelow (index, jmin (categories.size(), (int) categoryRow->tabs.size())))
        return;

    categoryRow->setSelectedSegment (index);
    scrollToTab (*tabScroller, *categoryRow, index);

    if (auto* settings = findUserSettings(); settings != nullptr && choice == Choice::byUser)
        settings->setValue (lastCategorySetting, index);

    showFolder (categories[index], choice);
}

void PresetManagerCategory::showFolder (const File& folder, Choice choice)
{
    const auto root = getPresetRootFolder();
    presetList->categoryName = folder.isAChildOf (root) ? folder.getRelativePathFrom (root) : String();
    presetList->rebuild();

    if (choice != Choice::byUser)
        return;

    if (auto* settings = findUserSettings())
    {
        settings->setValue (lastFolderSetting, presetList->categoryName);
        settings->saveIfNeeded();
    }

    callback->previewsInvalidated();
}

void PresetManagerCategory::selectCategory (int index)
{
    ensureBuilt();
    selectCategoryTab (index, Choice::byProgram);
}

void PresetManagerCategory::selectFolderByName (const String& name)
{
    ensureBuilt();
    const auto folder = resolveFolderName (name);
    const int group = findGroupOf (folder);

    if (group >= 0 && (group != selectedGroup || categories.isEmpty()))
        selectGroup (group, folder, Choice::byUser);
    else
        selectCategoryTab (categories.indexOf (folder), Choice::byUser);
}

void PresetManagerCategory::segmentSelected (int index, PresetSegmentController*, Button*)
{
    if (enabled)
        selectCategoryTab (index, Choice::byUser);
}

void PresetManagerCategory::showGroupChooser()
{
    if (groups.isEmpty() || ! enabled)
        return;

    // The rows get lower where the larger side of the button has little room.
    auto* window = getTopLevelComponent();
    const auto button = window->getLocalArea (groupButton, groupButton->getLocalBounds());
    const int room = jmax (button.getY(), window->getHeight() - button.getBottom()) - 48;
    const int itemHeight = jlimit (22, 26, room / groups.size() - 3);
    const int width = jlimit (110, 240, getWidestName (groups, Font (14.0f)) + 40);

    groupChooser = std::make_unique<SxPopoverComboBox> ("presetGroupList", width,
                                                        jmin (groups.size() * (itemHeight + 3), jmax (room, 50)), true);
    groupChooser->setItemHeight (itemHeight);
    groupChooser->callback = this;

    for (int i = 0; i < groups.size(); ++i)
        groupChooser->addItem (groups[i].getFileName(), 14,
                               i == selectedGroup ? Colour (0, 186, 202) : Colour (250, 250, 250));

    groupChooser->showPopover (groupButton);
}

void PresetManagerCategory::popoverItemChosen (SxPopoverComboBox* chooser, int index)
{
    if (chooser == groupChooser.get() && isPositiveAndBelow (index, groups.size()) && index != selectedGroup)
        selectGroup (index, {}, Choice::byUser);
}

void PresetManagerCategory::buttonClicked (Button* button)
{
    if (button == addButton && isTimerRunning (saveProjectTimer))
        return;

    if (button == groupButton)
        showGroupChooser();
    else if (button == addButton && isProjectsFolder (getCategoryFolder()))
        new SxNamingDialog ("PresetSaveDialog", this, "Save Project"); // shows and deletes itself
    else
        PresetManager::buttonClicked (button);
}

// Projects

bool PresetManagerCategory::isProjectsFolder (const File& folder) const
{
    return projectsCategory && folder.getFileName() == PresetImageListCategory::projectsFolderName;
}

void PresetManagerCategory::applyPreset (const String& path)
{
    const File file (path);

    // The folder shows presets, too, and those are no projects.
    if (! isProjectsFolder (file.getParentDirectory()) || file.hasFileExtension ("pre;prel"))
        return PresetManager::applyPreset (path);

    // The project that is about to be saved keeps its name.
    if (isTimerRunning (saveProjectTimer))
        return;

    pendingProject = file;

    if (! isTimerRunning (openProjectTimer))
    {
        host->showActivityContainer ("Laoding Project...");
        startTimer (openProjectTimer, overlayMs);
    }
}

void PresetManagerCategory::nameEntered (String name, SxNamingDialog*)
{
    name = File::createLegalFileName (name.trim());

    if (name.isEmpty())
        return;

    const auto file = getFileBelow (getCategoryFolder(), name + "." + host->getProjectFileExtension());

    if (! file.exists())
        return startSavingProject (file);

    host->confirm ("Replace Project?",
                   "You already have a project named \"" + name + "\". Would you like to replace it?",
                   [self = SafePointer<PresetManagerCategory> (this), file]
                   {
                       if (self != nullptr)
                           self->startSavingProject (file);
                   });
}

void PresetManagerCategory::startSavingProject (const File& file)
{
    pendingProject = file;
    host->showActivityContainer ("Saving Project...");
    startTimer (saveProjectTimer, overlayMs);
}

void PresetManagerCategory::timerCallback (int timerId)
{
    if (timerId != saveProjectTimer && timerId != openProjectTimer)
        return PresetManager::timerCallback (timerId);

    // The frame has an overlay of its own for the work, and a question that is cancelled leaves none behind.
    stopTimer (timerId);
    host->removeActivityContainer();
    const auto project = pendingProject;

    if (timerId == openProjectTimer)
        return host->openProjectWithPrompt (project);

    host->saveProject (project);
    buildContent();
}
