#pragma once

#include "engine/sheetbuild/SupportModes.h"
#include "framework/image/SxImageRgbaBytes.h"

class KelvaneEffect;
struct KelvaneTextSheet;

/** How the Design sheets hold together, all taken as one. */
enum class CommonBridges
{
    noSheets,
    automatic,
    drawn,
    none,
    different
};

/** What sheet layers, their inspector and the canvas tool that moves them ask of the product's main component. */
class SheetHost
{
public:
    virtual ~SheetHost() = default;

    /** The main component, or null when there is none that knows sheets. */
    static SheetHost* getInstance();

    // The page on which the sheets lie
    virtual double getPageWidthMM() const = 0;
    virtual double getPageHeightMM() const = 0;
    virtual bool showsInches() const = 0;

    /** Undo states name the sheets' source pictures; the history keeps each picture once, under that name. */
    virtual SxRef<SxImageRgbaBytes> getUndoImageAsset (const String& name) = 0;

    /** Does nothing when the name is held already. */
    virtual void addUndoImageAsset (const String& name, SxRef<SxImageRgbaBytes>) = 0;

    virtual void recordSelectionInCurrentState() = 0;

    /** Draws what has changed without waiting for the next round of messages. */
    virtual void updatePreviewNow() {}

    /** Runs the job on another thread and returns when it has ended. When that takes long, a spinner asks the user to
        wait; messages, timers and painting go on meanwhile. */
    virtual void runBehindSpinner (const String& title, std::function<void()> job);

    /** Does what still waits, and draws the result, before something is done to a sheet or opened for it, or with null
        for a new one. False when that has deleted the sheet, or brought up a message that has to be read first. */
    virtual bool finishEditsBefore (KelvaneEffect* sheetOrNull) { return true; }

    virtual void openDesignEditor (KelvaneEffect*) = 0;
    virtual void openCutoutEditor() = 0;

    /** The trace replaces that sheet, or with null makes a new one. */
    virtual void openVectorizeWizard (KelvaneEffect* sheetOrNull) = 0;

    // Bridges of all Design sheets together; widths are millimetres on the page.
    virtual CommonBridges getCommonBridgesMode (KelvaneTextSheet* settingsOfFirstSheet = nullptr) = 0;
    virtual double getCommonBridgeWidth() = 0; // 0 when the sheets differ
    virtual bool generateBridgesForAllSheets (int mode) = 0;
    virtual bool resizeBridgesForAllSheets (double widthMM) = 0;
};

/** Width and height in millimetres; of a new project when there is no page yet. */
Point<double> getPageSizeMM();
