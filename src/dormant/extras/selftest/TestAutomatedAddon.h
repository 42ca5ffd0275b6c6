#pragma once

#include "framework/core/toolkit.h"

#include <deque>

class Layer;
class SxImageRgbaBytes;

/** Uses the program as a restless user would, one action for each tick, and logs every step (see AutoTestLog.h). The
    owner calls tick from a timer. A derived class may change the script, the weights and the planning, and add kinds
    of action from numKinds up. Message thread only. */
class TestAutomatedAddon
{
public:
    enum Kind : int
    {
        save,
        load,
        preset,
        randomizeGlobal,
        randomizeLocal,
        crop,
        slider,
        undo,
        redo,
        addLayer,
        removeLayer,
        duplicateLayer,
        brushOn,
        brushOff,
        zoomIn,
        zoomOut,
        selectLayer,
        deselectTool,
        brushSize,
        brushScribble,
        numKinds
    };

    struct Weight
    {
        int kind, weight;
    };

    virtual ~TestAutomatedAddon() = default;

    void start() { started = true; }

    /** Does nothing when it is called from inside an action, as from a modal loop. */
    void tick();

    virtual std::vector<int> scriptedActions();
    virtual std::vector<int> extraScriptedActions() { return {}; }
    virtual void runAction (int kind) { performAction (kind); }
    virtual void performAction (int kind);
    virtual void runRandomAction();
    virtual std::vector<Weight> actionWeights();
    virtual String actionName (int kind);

    /** Queues what has to come before random actions make sense: a photo, and a layer with brushes. */
    virtual void planQueue();

    /** On the status label and in the log. */
    void logStatus (const String& text);

    bool started = false, paused = false;
    bool cropPending = false; // the next tick applies the crop
    int waitTicks = 0;
    bool queueMode = false; // the planned queue and random actions, rather than the script again and again
    int actionCount = 0;
    Component::SafePointer<Label> counterLabel, statusLabel;
    std::deque<int> script, planned;

protected:
    /** Makes a tool that paints (on) or erases the active one: of the selected layer if it has one, unless searchAll.
     */
    bool activateBrush (bool on, bool searchAll);

    /** A random tap or scrawl of the mouse on the document view. */
    void performStroke();

private:
    void log (const String& text) const;
    void showStatus (const String& text);
    void logAndRun (const String& verb, int kind);
    void runNextAction();
    void planFirst (int kind, const String& reason);

    void clickPreset();
    void randomizeLayer();
    void selectRandomLayer();
    void addRandomLayer();
    void removeRandomLayer();
    void moveSlider();
    void moveBrushSlider();
    void switchToolOff();
    void scribble();

    std::vector<Layer*> getEffectLayers() const;
    void select (Layer&);

    bool busy = false;
    const SxImageRgbaBytes* lastPhoto = nullptr; // compared, never followed
    int lastPhotoWidth = 0, lastPhotoHeight = 0;
};
