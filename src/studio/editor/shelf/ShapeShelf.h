#pragma once

#include "framework/presets/PresetSegmentController.h"
#include "framework/presets/SxExpandTabButton.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "framework/widgets/host/GenericImageListCallback.h"
#include "framework/widgets/panels/SxScroller.h"
#include "studio/editor/KelvaneDesignEditor.h"
#include "studio/editor/shelf/KelvaneStampImageList.h"
#include "studio/editor/shelf/UserShapeList.h"
#include "studio/editor/usershapes/UserShapeLoader.h"

/** The strip along the lower edge of the Sheet Editor with the shapes of the catalogue and the user's own. It grows
    upwards over the canvas when the user wants to see more of them.

    Each category is a tab, the last one holds the user's shapes. Their folder is read in the background; the shelf asks
    for it now and then while it can be seen, since the user may put files there, too. */
class KelvaneDesignEditor::ShapeShelf : public SxColorComponent,
                                        private Timer,
                                        private GenericImageListCallback,
                                        private PresetSegmentControllerCallback,
                                        private SxScrollerCallback,
                                        private SxPopoverComboBoxCallback
{
public:
    explicit ShapeShelf (KelvaneDesignEditor&);
    ~ShapeShelf() override;

    /** Where it lies while it is small, and the highest place that it may grow to. */
    void setDock (Rectangle<int> smallBounds, int topLimit);

    /** For a new edit: nothing selected, small at once. */
    void reset();

    /** Ends the delete mode, or else makes the shelf small; false when there was nothing to end. */
    bool closeOneThing();

    bool isImporting() const { return importing; }

    /** Known before the user puts work into a shape that could not be stored. */
    bool isLibraryFull() const { return library.numFiles >= maximumUserShapes; }

    /** Takes a drawing into the user's shapes; a picture is traced first. */
    void importGraphicFile (const File&);

    /** Makes a traced picture a shape of the user's; nothing while another import is under way. */
    void writeUserShapeSvg (const KelvaneTraceResult&, const String& name);

    /** Stores a drawing under a legal file name. Not while another import is under way. */
    void importDrawing (const String& svg, const String& name);

    /** Stores a file among the user's shapes: its own content, or the one given under its name. Not while another
        import is under way. */
    void queueImport (const File&, MemoryBlock content = {});

    void visibilityChanged() override;
    bool hitTest (int x, int y) override;
    void paint (Graphics&) override;
    void resized() override;

private:
    static void setIcon (SxImageButton&, const char* picture, bool isOn = false);

    // Growing
    void setExpanded (bool, bool animate);
    void collapse();
    void moveExpansion();
    void finishExpansion();
    void applyAnimatedHeight();
    int getExpandedHeight() const;
    Rectangle<int> getTabRowArea() const;

    // Tabs
    struct Category
    {
        String title, groupName; // no group: the user's shapes
    };

    void buildTabs();
    void selectTab (int index, bool remember);
    bool showsUserShapes() const { return categories[(size_t) selectedTab].groupName.isEmpty(); }
    int getTabRowCount (int width) const;
    int getTabSpace (int width) const; // beside the buttons
    void layOutTabs();
    Point<int> getTabPosition() const;
    void updateTabArrows();
    void scrollTabs (int direction);
    void showTabMenu();

    // Lists
    GenericImageList& getShownList();
    void layOutList (GenericImageList&, const std::function<String (int)>& getName);
    void selectShape (GenericImageList&, int index);
    void scrollToSelection();
    void relayOut();

    // The user's shapes
    void refreshUserList();
    void addDeleteButtons();
    void chooseGraphicFile();
    void chooseUserShape (int item);
    void setDeleteMode (bool);
    void deleteUserShape (int item);
    void takeLoaded (UserShapeLoadResult&);
    void showProblems();

    void timerCallback() override;
    void imageListItemSelected (Component* list, int index) override;
    void segmentSelected (int index, PresetSegmentController*, Button*) override;
    void scrollerVisibleAreaChanged (SxScroller*) override;
    void popoverItemChosen (SxPopoverComboBox*, int index) override;

    KelvaneDesignEditor& editor;

    Rectangle<int> dock;
    int topLimit = 0;
    bool expanded = false;         // where it is going
    bool laidOutExpanded = false;  // how its inside is arranged
    int layoutWidth = 0;           // of the lists, when they are arranged in rows
    float progress = 0;            // from small, 0, to high, 1
    float animationStart = 0;      // the progress then
    double animationStartTime = 0; // ms
    double animationMs = 0;

    /** Runs while the shelf grows or shrinks. */
    struct Animation : public Timer
    {
        explicit Animation (ShapeShelf& s)
            : shelf (s)
        {
        }

        void timerCallback() override { shelf.moveExpansion(); }

        ShapeShelf& shelf;
    };

    Animation animation { *this };

    std::vector<Category> categories;
    int selectedTab = 0;

    UserShapeScan library;
    String importError, shownIssues;
    bool scanned = false, importing = false, deleting = false;
    int ticksSinceScan = 0;
    StringArray colourWarnings; // shapes whose loss of colour was told

    SxExpandTabButton expandTab;
    Component tabHost;
    SxScroller tabScroller;
    PresetSegmentController tabs;
    SxImageButton leftArrow, rightArrow, menuButton, deleteToggle;
    Label status;
    std::vector<Label*> itemNames;             // children of the shown list's items
    std::vector<SxImageButton*> deleteButtons; // of the user's shapes, without the tile
    KelvaneStampImageList stamps;
    UserShapeList userShapes;
    std::unique_ptr<SxPopoverComboBox> tabMenu;
    UserShapeLoader loader;
};
