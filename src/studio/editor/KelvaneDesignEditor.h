#pragma once

#include "engine/design/KelvaneDesign.h"
#include "framework/widgets/panels/SxRoundedComponent.h"
#include "studio/editor/DesignHistory.h"
#include "studio/editor/SheetBuildWorker.h"

class KelvaneMaterialControls;
class KelvaneVectorizeWizard;
class SxScroller;
struct KelvaneTraceResult;
struct UserShapeEntry;

/** The Sheet Editor: a panel over the whole window in which the user draws one sheet of material, or the outline that
    every sheet of the document is cut to.

    It works on a copy of the design. Whatever changes that copy goes through change, or ends in scheduleBuild while the
    mouse moves: a worker builds the sheet, and the poll shows what came back unless the design has changed meanwhile.
    Nothing reaches the document before Apply.

    The window's areas are classes of their own, nested here because they share the edit: the canvas, the tool bar, the
    inspector, the layers panel and the shape shelf. Message thread only. */
class KelvaneDesignEditor : public SxRoundedComponent, public FileDragAndDropTarget, private Timer, private AsyncUpdater
{
public:
    class Canvas;
    class CaptureDialog;
    class Inspector;
    class ItemPlacementTool;
    class LayersPanel;
    class ShapeShelf;
    class ToolBar;

    using Worker = SheetBuildWorker;
    using BuildRequest = SheetBuildRequest;
    using BuildResponse = SheetBuildResponse;

    /** The numbers are part of the buttons' ids. Every switch over the tools names them all, so that the compiler knows
        what a new one lacks. */
    enum Tool : int
    {
        selectTool = 1,
        textTool = 2,
        ellipseTool = 3,
        addBridgeTool = 4,
        editBridgesTool = 5,
        squareTool = 8,
        lassoTool = 9,
        captureTool = 10,
        simplifyTool = 11
    };

    /** What an edit makes of the automatic bridges. */
    enum class AutomaticBridges
    {
        keep,  // they stay, as long as they hold the sheet together
        pause, // they are left out until the user asks for them
        renew  // they are planned again at once
    };

    static constexpr int maximumBridges = 512; // drawn by hand

    using ApplyCallback = std::function<void (const KelvaneDesign&, const KelvaneSheetResult&)>;

    KelvaneDesignEditor (ApplyCallback, std::function<void()> closeCallback);
    ~KelvaneDesignEditor() override;

    /** Begins an edit; the one before is forgotten.
        @param units         1 for inches
        @param below, above  the document behind and in front of the sheet; null images for none
        @param pageSizeMM    the sheet's size on the page, 0 for the design's own
        @param lastResult    of the sheet's last build, or null
        @param aboveBridges  of the sheets in front, in fractions of this sheet
        @param resultWasApplied  the last result still holds, so its bridges may stay */
    void open (const KelvaneDesign&, int units, const Image& below, Point<double> pageSizeMM,
               const KelvaneSheetResult* lastResult, const Image& above, const KelvaneBridgeList& aboveBridges,
               bool resultWasApplied);

    /** Ends the edit; with apply the sheet is handed over first. */
    void close (bool apply);
    void cancel() { close (false); }

    const KelvaneDesign& getDesign() const { return design; }
    const KelvaneSheetResult& getResult() const { return result; }

    // Commands of the main window while the editor is open

    /** 1 zooms in, -1 out, 0 shows the whole sheet. */
    void zoomStep (int direction);

    /** -1 undoes, 1 does again. */
    void stepHistory (int delta);

    // Tools and selection. The primary item is the one selected last.
    void setTool (Tool);
    Tool getTool() const { return tool; }

    /** New shapes are drawn like this item. */
    void setTemplateItem (const KelvaneDesignItem&);

    /** The basic shape whose options are shown: the selected one, or the template while a shape tool is on. */
    KelvaneDesignItem* editedShapeItem();

    /** Selects that item alone; -1 selects nothing. */
    void selectItem (int index);
    void setSelection (const std::set<String>& itemIds);

    /** As a click on the canvas or in the layers panel. */
    void clickItem (int index, bool toggle);
    bool isItemSelected (int index) const;
    void selectAllItems();

    // Items. What goes wrong is said in the status line, and the design is then as it was.
    void addItem (int type);
    void addTextAt (Point<float> place); // in fractions of the sheet

    /** Has the worker load a shape of the catalogue, which is then added. */
    void addStamp (const String& asset);
    void addUserShape (const UserShapeEntry&);

    /** Adds a finished item in the middle of the sheet. */
    void addPreparedItem (KelvaneDesignItem);

    /** Takes a drawing in as a new item, or as the new outline of the selected Clip Art item. */
    void importSvg (const File&, bool asNewItem);
    void importShapeFile (const File&);
    void duplicateSelection();

    /** Without a selected item, deletes the selected bridge. */
    void deleteSelection();
    bool isMergeable (int index) const;
    size_t getMergeEnd() const;
    bool canMergeDown() const;
    bool canMergeVisible() const;
    void mergeDown();
    void mergeVisible();
    void moveItem (int from, int to);

    /** 0 adds material, 1 cuts it away, 2 engraves. */
    void setItemOperation (int index, int operation);
    void setItemVisible (int index, bool visible);

    // Settings of the sheet
    void setSupportMode (int choiceId);
    void setBridgeWidth (double pageMM);
    void setFullSheet (bool);
    void resetBridges();

    // The document in front of the sheet, on the canvas
    void setShowLayersAbove (bool);
    void setAboveOpacity (float);

    // Loops drawn on the canvas, in fractions of the sheet
    void addLassoShape (const std::vector<Point<float>>&);
    void captureShape (const std::vector<Point<float>>&);
    void simplifyLoop (const std::vector<Point<float>>&);

    /** The artwork inside a loop in sheet millimetres, of all visible items or of the selected ones. False, with a
     * sentence for the user, when there is none. */
    bool captureGeometry (const Path& loop, bool allLayers, Path& outline, Path& engrave, String& message) const;

    // Editing

    /** One edit: the design is recorded and changed, and the sheet and all controls follow. */
    void change (AutomaticBridges, const std::function<void()>& edit);

    /** After each step of an edit in many small ones, which are undone together. */
    void changeGoesOn (AutomaticBridges);

    /** Has the sheet built that the design now stands for. */
    void scheduleBuild (bool recordHistory, AutomaticBridges);

    /** Ends the pause; with applyAfter the sheet is applied when it came out well. */
    void generateBridges (bool applyAfter);

    /** While a bridge is dragged nothing is built. */
    void holdBuildForBridgeDrag();

    /** Records the design unless it is as recorded last. */
    void pushHistory();

    /** Brings every control in line with the edit. */
    void refreshSupportsControls();
    void showStatus (const String&);

    bool keyPressed (const KeyPress&) override;
    bool keyStateChanged (bool isKeyDown) override;
    void mouseDown (const MouseEvent&) override; // of its children, too
    void paint (Graphics&) override;
    void resized() override;
    void parentSizeChanged() override;
    bool isInterestedInFileDrag (const StringArray&) override { return true; }
    void filesDropped (const StringArray&, int x, int y) override;

private:
    void timerCallback() override { poll(); }
    void handleAsyncUpdate() override { poll(); }

    static PropertiesFile* getSettings(); // null without a main component
    void readViewSettings();
    String getSettingKey (const char* sheetKey, const char* cutoutKey) const
    {
        return design.isCutout ? cutoutKey : sheetKey;
    }
    void storeSetting (const String& key, const var&);
    void placeRightColumn();
    bool isShapeTool() const { return getShapeOf (tool) > 0; }
    static int getShapeOf (Tool);
    static bool isForBridges (Tool);
    bool isBridgeTool() const { return isForBridges (tool); }
    void scrollInspectorToTop();
    void updateHistoryButtons();
    int findItem (const String& id) const;
    KelvaneDesignItem* getPrimaryItem();
    KelvaneDesignItem* getChangeableItem(); // the primary one unless it is a placeholder
    bool hasRoomForItem();
    void appendItem (KelvaneDesignItem);
    void changeItems (const std::function<void()>& edit,
                      AutomaticBridges = AutomaticBridges::pause); // the list of them
    void deleteSelectedBridge();
    void merge (const std::function<void()>& work);
    String describeTool() const;

    // Keys
    bool zoomByKey (const KeyPress&);
    bool performShortcut (const KeyPress&);
    void escape();
    void closeOrAsk();
    bool nudgeByKey (const KeyPress&);
    void nudgeSelection (Point<float> viewStep);

    void applyOrAsk();
    void askToGenerateBridges();
    double getPageScale() const; // page millimetres for one of the design
    double getPageWidthMM() const { return pageSizeMM.x > 0 ? pageSizeMM.x : design.widthMM; }
    double getPageHeightMM() const { return pageSizeMM.y > 0 ? pageSizeMM.y : design.heightMM; }

    // Building
    void poll();
    void takeResponse (BuildResponse&);
    void takeLoaded (BuildResponse&);
    void postRequest();
    void waitForBridges();
    void dropBuild();
    void decideOnBridges (AutomaticBridges);
    void keepBridges();
    std::optional<KelvaneSheetSolution> getKnownBridges() const;
    bool areBridgesPaused() const { return bridgesPaused && ! design.isCutout && design.textSheet.autoSupports; }

    /** The worker loads one thing at a time. While it does, the status line says what has to wait. */
    bool isFreeToLoad (const char* purpose);
    bool isLoading (SheetLoad::Kind kind) const { return load.has_value() && load->kind == kind; }
    bool isResultUpToDate() const;
    bool isApplyAllowed() const;

    /** The result is that of the design as it is, and good enough to be applied. */
    bool hasCurrentResult() const { return isResultUpToDate() && isApplyAllowed(); }
    void updateApplyButton();
    bool hasBridgesToReset() const;
    void updateGenerateBridgesButton();
    bool applyIfAsked();
    bool hasThinBridges() const;
    String describeContent() const;

    // The status line tells of a drawing that is being saved among the user's shapes, until it is there.
    void importStarted (const String& name);
    void importEnded (bool stored);
    bool isBridgeEditable (int index) const;
    void makeBridgeEditable (int index);

    // Pictures are traced into shapes of the design or into a shape of the user's own.
    bool isLoadingTrace() const;
    bool isFreeToTrace();
    void traceImageFile (const File&);
    void traceImageToUserShape (const File&);
    void ensureTraceWizard();
    void showTraceWizard();
    void traceImageLoaded();
    void traceFinished (const KelvaneTraceResult&, const String& sourceName);
    void applyTraceToDesign (const KelvaneTraceResult&, const String& sourceName, bool cut);

    // The picture tracer and the capture dialog cover the editor while they are open.
    void hideTraceWizard();
    void showCaptureDialog();
    void closeCaptureDialog();
    Path lassoToPath (const std::vector<Point<float>>&); // in sheet millimetres
    std::vector<const KelvaneDesignItem*> getItemsToCapture (bool allLayers) const;
    String suggestCaptureName (const Path& loop, bool allLayers) const;
    Component* getOpenDialog() const;

    /** What comes up by itself, or ends what the user sees, waits for the end of a press and of a question, and for a
        pause in typing. */
    bool mayInterrupt() const;

    /** Whether the keys go to a field, or will again when the user comes back from another window. What arrives takes
        neither them nor the selection then: the next Backspace would delete it, and one more another item. */
    bool isUserWriting() const;

    /** Controls may go meanwhile. One that vanishes passes its keys on, maybe to the words of a text or to the button
        that deletes, which Return would press: the editor takes them. */
    void keepKeysDuring (const std::function<void()>& change);

    const ApplyCallback applyCallback;
    const std::function<void()> closeCallback;

    // The edit
    KelvaneDesign design, openedDesign;
    KelvaneSheetResult result; // the last one shown
    bool inches = false;
    Point<double> pageSizeMM;
    KelvaneBridgeList aboveBridges;
    DesignHistory history;
    double snapshotDue = 0; // ms; 0 for none
    double lastStep = 0;    // ms; when typing or dragging last changed something

    std::set<String> selection; // item ids
    int primaryIndex = -1;
    int selectedBridge = -1; // drawn bridges first, then the automatic ones
    Tool tool = selectTool;
    bool lassoCuts = true;
    KelvaneDesignItem templateItem;

    // The canvas
    Image belowImage, aboveImage;
    bool showLayersAbove = false;
    float aboveOpacity = 1;

    // Building
    std::unique_ptr<Worker> worker;
    int buildGeneration = 0;   // grows with every change
    int resultGeneration = -1; // that the result was built from
    bool buildPending = false;
    double earliestBuild = 0; // ms
    bool lastWasPreview = false;
    bool bridgesPaused = false;
    bool applyAfterGenerate = false;
    std::optional<KelvaneSheetSolution> keptBridges; // of the last complete build, while edits keep them
    double spinnerDue = 0;                           // ms; 0 for none

    std::optional<SheetLoad> load; // until the worker has put it into the design; not under a gesture

    bool layersChanged = false;    // the layers panel needs new rows
    bool fullSheetChanged = false; // the inspector shows it by moving its rows
    bool statusIsOfImport = false;
    std::function<void (bool stored)> importedCallback; // of the panel that holds the work until it is stored

    // Children
    Canvas* canvas;
    ToolBar* toolBar;
    std::unique_ptr<Inspector> inspector; // inside its scroller
    SxScroller* inspectorScroller;
    LayersPanel* layers;
    ShapeShelf* shelf;
    Component* panelResizer;
    Label *title, *status, *help;
    Button *applyButton, *cancelButton, *generateButton, *undoButton, *redoButton, *fitButton;
    StretchableLayoutManager columnLayout;

    // Null until needed
    std::unique_ptr<KelvaneVectorizeWizard> traceWizard;
    std::unique_ptr<Component> captureDialog;
};
