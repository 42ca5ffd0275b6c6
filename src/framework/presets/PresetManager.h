#pragma once

#include "framework/presets/PresetHost.h"
#include "framework/presets/PresetImageListCallback.h"
#include "framework/presets/PresetSegmentControllerCallback.h"
#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/panels/SxScroller.h"

class PresetImageList;
class PresetManagerCallback;
class PresetSegmentController;
class SxExpandTabButton;
class SxImageRgbaBytes;

/** The preset bar at the bottom of the main window: a row of tabs, the thumbnails of the chosen tab's presets, and the
    buttons that save and delete presets. Here a tab is a layer of the frame's current effect entry; where the frame has
    several entries ("applications"), a second row above chooses among them.

    A docked bar follows an invisible dock, which the owner lays out, and can grow upwards over the document to show
    its presets as a grid.

    The owner sets callback and host, adds the bar, may call createDock, and then calls buildContent. */
class PresetManager : public SxComponent,
                      public PresetImageListCallback,
                      public PresetSegmentControllerCallback,
                      public Button::Listener,
                      public MultiTimer,
                      public SxScrollerCallback,
                      public ComponentListener
{
public:
    PresetManager();
    ~PresetManager() override;

    /** Builds the bar, or lists the presets anew when it is built. */
    virtual void buildContent();

    /** For the tabs and buttons. The list stays as it is: it may be the modal panel for which they are disabled. */
    virtual void setEnabled (bool);

    // Folders
    virtual File getPresetRootFolder() const;
    virtual File getCategoryFolder() const;    // where new presets are saved
    virtual File getLayerPresetFolder() const; // none in a frame without layer stack

    // Tabs; selecting one from here tells nobody.
    virtual StringArray getCategoryNames();
    virtual void rebuildCategoryTabs();
    virtual void layoutCategoryTabs();
    virtual void selectCategory (int index);
    virtual void selectCategoryByName (const String& name);
    virtual void selectAppTab (int index);
    bool hasAppChoice() const;

    /** For screen readers; the bar shows no heading. */
    void setCategoryTitle (const String& name) { setTitle (name); }

    // Presets
    virtual void applyPreset (const String& path);
    virtual void setRenderedPreview (const String& presetPath, SxImageRgbaBytes* picture);
    void resetPresetList();
    std::vector<File> listAllPresetFiles() const;

    // Docking and motion

    /** Adds the dock and the tab that expands the bar to the bar's parent. */
    void createDock();

    /** What the owner lays out: the dock, or the bar itself without one. */
    Component* getDockComponent();

    void setExpanded (bool shouldBeExpanded, bool animated);
    bool isExpanded() const { return expanded; }

    /** Gives the place above the bar back before the component comes up. */
    void collapseForComponent (Component*);

    void bringExpandTabToFront();
    void slideOpen();
    void slideClosed();

    void resized() override;
    void paint (Graphics&) override;
    void mouseUpAttemptWhenModal() override { slideClosed(); }
    void presetChosen (const File&) override;
    void presetListChanged (const File&) override;
    void segmentSelected (int index, PresetSegmentController* row, Button*) override;
    void buttonClicked (Button*) override;
    void timerCallback (int timerId) override;
    void scrollerVisibleAreaChanged (SxScroller*) override { updateArrowButtons(); }
    void componentMovedOrResized (Component&, bool wasMoved, bool wasResized) override;
    void componentBeingDeleted (Component&) override;

    PresetManagerCallback* callback = nullptr;
    std::unique_ptr<PresetHost> host = std::make_unique<PresetHost>(); // not to be replaced once the bar is built

    // Parts; null until buildContent, and the application row without a choice.
    PresetImageList* presetList = nullptr;
    PresetSegmentController* categoryRow = nullptr;
    PresetSegmentController* applicationRow = nullptr;
    SxScroller* tabScroller = nullptr;
    ImageButton *leftArrow = nullptr, *rightArrow = nullptr;
    ImageButton *addButton = nullptr, *removeButton = nullptr, *randomizeButton = nullptr;
    SafePointer<SxExpandTabButton> expandTab; // a sibling

protected:
    static constexpr int tabHeight = 28;

    /** Everything but tabs and presets. The bar takes the list over. */
    void buildParts (PresetImageList*, bool arrowsLightUp);
    void replaceCategoryRow (bool fitsToText);
    void ensureBuilt();

    /** From the bar's left edge to the tabs, and from them to its right edge. */
    virtual BorderSize<int> getTabMargins() const;

    /** Animated; false when the tab is there already. */
    static bool scrollToTab (SxScroller&, const PresetSegmentController&, int index);

    /** After a change of the tabs, which may need other rows now. */
    void refreshExpandedLayout();

    Component* mainInside = nullptr;     // everything below the application row
    Component* scrollerParent = nullptr; // the room of the tabs; hidden when there are none to choose from
    Button* changeAppButton = nullptr;
    bool enabled = true;

private:
    enum TimerId
    {
        closedTimer = 200,
        openedTimer = 201,
        categoryTimer = 350,
        applicationTimer = 351,
        expansionTimer = 360,
        layoutTimer = 361,
        applyTimer = 362
    };

    ImageButton* addImageButton (Component& parent, const String& name, const StringArray& pictures,
                                 const String& bounds, const String& tooltip = {});
    void buildButtons();
    void buildApplicationRow();
    void showCategory (int index);
    void showApplicationMenu();
    void pageTabs (int direction);

    int getTabRowCount() const;
    void layoutTabsInRow();
    void layoutTabsAsGrid();
    void layoutPresetList();
    void updateArrowButtons();

    int getExpandedHeight() const;
    void applyExpansion();
    void animateExpansion();
    void finishExpansion();
    void settleLayout();
    void setGridLayout (bool);
    void showExpandTabState();
    void raiseAboveSiblings();
    void restoreZOrder();
    void slide (bool opens);
    void finishSlide (bool isOpen);
    void applyPendingPreset();

    Component* tabStrip = nullptr; // what tabScroller shows
    Component* tabBarBackground = nullptr;
    SxScroller* applicationScroller = nullptr;
    ImageButton* hideButton = nullptr;
    SafePointer<ImageButton> showButton; // the main component's
    int applicationRowHeight = 0;

    EaseComponentAnimator animator;
    SafePointer<Component> dock;
    SafePointer<Component> siblingBelowBar, siblingBelowTab; // before they were raised
    bool expanded = false;                                   // or on the way there
    bool gridLayout = false;                                 // from the start of expanding to the end of collapsing
    bool raised = false;
    float fraction = 0, startFraction = 0; // 0 collapsed, 1 expanded
    double startTimeMs = 0;

    String pendingPresetPath; // chosen in the grid; applied once the bar has collapsed
    int pendingCategory = 0, pendingApplication = 0;
};
