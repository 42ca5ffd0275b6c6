#include "framework/presets/PresetManager.h"

#include "framework/presets/PresetFolders.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetManagerCallback.h"
#include "framework/presets/PresetSegmentController.h"
#include "framework/presets/SxExpandTabButton.h"
#include "framework/widgets/host/AppHost.h"

// What the bar does; how it is built and how it moves stands in the two files beside this one.

namespace
{
constexpr int tabScrollMs = 400;
constexpr int applyDelayMs = 30;
}

PresetManager::PresetManager() { setOpaque (true); }

PresetManager::~PresetManager()
{
    if (dock != nullptr)
        dock->removeComponentListener (this);

    if (showButton != nullptr)
        showButton->removeListener (this);

    if (tabScroller != nullptr)
        tabScroller->callback = nullptr;

    // The list's edit mode ends with it, and the frame then enables the bar.
    delete std::exchange (presetList, nullptr);
    dock.deleteAndZero();
    expandTab.deleteAndZero();
    deleteAllChildren();
}

void PresetManager::setEnabled (bool shouldBeEnabled)
{
    enabled = shouldBeEnabled;

    for (auto* control : std::initializer_list<Component*> { categoryRow, applicationRow, addButton, removeButton,
                                                             randomizeButton, changeAppButton })
        if (control != nullptr)
            control->setEnabled (enabled);
}

File PresetManager::getPresetRootFolder() const { return getEffectPresetsFolder(); }

File PresetManager::getCategoryFolder() const
{
    return getFileBelow (getPresetRootFolder(), host->isLayeredFrame() ? String() : host->getActiveEffectDefaultName());
}

File PresetManager::getLayerPresetFolder() const { return host->isLayeredFrame() ? getLayerPresetsFolder() : File(); }

// Tabs

bool PresetManager::hasAppChoice() const
{
    auto* frame = AppHost::getInstance();
    const bool isBoundToOne =
        frame != nullptr && (frame->isLaunchKind (2) || frame->isLaunchKind (9) || frame->isLaunchKind (10));
    return ! isBoundToOne && callback->getCategoryNames().size() > 1;
}

StringArray PresetManager::getCategoryNames() { return host->getEffectTypeNames(); }

void PresetManager::ensureBuilt()
{
    if (presetList == nullptr)
        buildContent();
}

void PresetManager::showCategory (int index)
{
    presetList->categoryName = host->getEffectDefaultNames()[index];
    presetList->rebuild();
}

void PresetManager::selectCategory (int index)
{
    ensureBuilt();
    categoryRow->setSelectedSegment (index);
    showCategory (index);
}

void PresetManager::selectCategoryByName (const String& name)
{
    ensureBuilt();

    for (int i = (int) categoryRow->tabs.size(); --i >= 0;)
        if (categoryRow->tabs[(size_t) i].label->getText() == name)
            return selectCategory (i);
}

void PresetManager::selectAppTab (int index)
{
    if (applicationRow == nullptr)
        return;

    applicationRow->setSelectedSegment (index);
    setCategoryTitle (callback->getCategoryNames()[index]);
    rebuildCategoryTabs();
    scrollToTab (*applicationScroller, *applicationRow, index);
}

bool PresetManager::scrollToTab (SxScroller& scroller, const PresetSegmentController& row, int index)
{
    const int middle = row.getSegmentX (index) + row.getSegmentWidth (index) / 2;
    return scroller.scrollToAnimated ({ middle - scroller.getMaximumVisibleWidth() / 2, 0 }, false, false);
}

// Changing the effect takes time, in which the row would stand still.
void PresetManager::segmentSelected (int index, PresetSegmentController* row, Button*)
{
    if (! enabled)
        return;

    const bool isCategory = row == categoryRow;
    const int timer = isCategory ? categoryTimer : applicationTimer;
    (isCategory ? pendingCategory : pendingApplication) = index;

    if (scrollToTab (isCategory ? *tabScroller : *applicationScroller, *row, index))
        startTimer (timer, tabScrollMs);
    else
        timerCallback (timer);
}

void PresetManager::pageTabs (int direction)
{
    const int step = jmax (60, 4 * tabScroller->getMaximumVisibleWidth() / 5);
    tabScroller->scrollToAnimated ({ tabScroller->getViewPositionX() + direction * step, 0 }, false, false);
}

void PresetManager::showApplicationMenu()
{
    PopupMenu menu;
    menu.setLookAndFeel (&getTopLevelComponent()->getLookAndFeel());

    for (auto& name : callback->getCategoryNames())
        menu.addItem (menu.getNumItems() + 1, name);

    menu.showMenuAsync (PopupMenu::Options().withTargetComponent (changeAppButton),
                        [self = SafePointer<PresetManager> (this)] (int id)
                        {
                            if (self != nullptr && id > 0)
                                self->callback->setSelectedCategoryIndex (id - 1, 0, true);
                        });
}

// Presets

void PresetManager::applyPreset (const String& path)
{
    if (host->hasSourceImage())
        callback->applyPreset (path);
    else
        host->offerNewDocument();
}

void PresetManager::presetChosen (const File& file)
{
    pendingPresetPath = file.getFullPathName();

    if (expanded)
        setExpanded (false, true);

    if (! isTimerRunning (expansionTimer))
        applyPendingPreset();
}

void PresetManager::applyPendingPreset()
{
    if (isTimerRunning (expansionTimer))
        startTimer (applyTimer, applyDelayMs);
    else if (const auto path = std::exchange (pendingPresetPath, {}); path.isNotEmpty())
        applyPreset (path);
}

void PresetManager::presetListChanged (const File&) { callback->presetListChanged(); }

void PresetManager::setRenderedPreview (const String& presetPath, SxImageRgbaBytes* picture)
{
    if (presetList != nullptr)
        presetList->setRenderedPreview (File (presetPath), picture);
}

void PresetManager::resetPresetList()
{
    if (presetList != nullptr)
        presetList->resetList();
}

std::vector<File> PresetManager::listAllPresetFiles() const
{
    const auto files = presetList != nullptr ? presetList->listAllPresetFiles() : Array<File>();
    return { files.begin(), files.end() };
}

void PresetManager::buttonClicked (Button* button)
{
    if ((button == addButton || button == removeButton) && ! host->hasSourceImage())
        return host->offerNewDocument();

    if (button == expandTab && pendingPresetPath.isEmpty())
        setExpanded (! expanded, true);
    else if (button == changeAppButton)
        showApplicationMenu();
    else if (button == hideButton || button == showButton)
        button == showButton ? slideOpen() : slideClosed();
    else if (button == leftArrow || button == rightArrow)
        pageTabs (button == leftArrow ? -1 : 1);
    else if (button == addButton)
        host->showSavePresetDialog();
    else if (button == randomizeButton)
        callback->randomizeEffect();

    if (button == removeButton)
    {
        presetList->deleteOnlyMode = true;
        presetList->toggleEditMode();
    }
}

void PresetManager::timerCallback (int timerId)
{
    if (timerId == expansionTimer)
        return animateExpansion();

    stopTimer (timerId);

    if (timerId == openedTimer || timerId == closedTimer)
        finishSlide (timerId == openedTimer);
    else if (timerId == categoryTimer)
        callback->selectCategory (pendingCategory);
    else if (timerId == applicationTimer)
        callback->setSelectedCategoryIndex (pendingApplication, 0, true);
    else if (timerId == layoutTimer)
        settleLayout();
    else if (timerId == applyTimer)
        applyPendingPreset();
}
