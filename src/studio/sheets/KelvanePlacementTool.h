#pragma once

#include "framework/layers/SxLayerFunStuffPlacementTool.h"
#include "studio/sheets/PlacementOutlineWorker.h"

class KelvaneEffect;

/** Selects, moves and resizes the sheets of the stack.

    A Design sheet stays where it is: its artwork moves within it, and the sheet is built again when the drag ends.
   Since that can take long, nothing on the canvas changes before; an outline follows the pointer, and the builds run on
   other threads. A document without Design sheets is left to the base class, which moves the layers themselves. */
class KelvanePlacementTool : public SxLayerFunStuffPlacementTool, private AsyncUpdater
{
public:
    using OutlineWorker = PlacementOutlineWorker;
    using SxLayerFunStuffPlacementTool::SxLayerFunStuffPlacementTool;
    ~KelvanePlacementTool() override;

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& pictureRect) override;
    bool canvasKeyPressed (const KeyPress&) override;
    void canvasMouseUp (const MouseEvent&) override;
    void canvasMouseMove (const MouseEvent&) override;
    void canvasMouseDown (const MouseEvent&) override;
    void canvasMouseDrag (const MouseEvent&) override;

    /** Ends any drag. With commit, what was moved or resized stays so, and an undo state is recorded; that can show a
        spinner. */
    void finishDrag (bool commit);

    /** Commits what is under way: a drag, or a series of arrow keys that still waits for its next key. */
    void settle();

    void endNudging() override;

    /** A hidden sheet moves along with others, but not by itself, where nobody would see it. */
    std::vector<SxPlacement*> getSelectedItems() override;

protected:
    bool takesHiddenSelection() const override { return hasDesignSheets(); }
    void nudgeBy (const SxPoint& movement) override;

private:
    enum class DragMode
    {
        idle,
        band, // selects what it touches
        move,
        nudge, // a move by arrow keys
        scale,
        pan,
        gesture // of several fingers
    };

    /** What a drag does to the picture: stretch it about the anchor, then shift it. In pixels of the document. */
    struct Change
    {
        bool isNothing() const;
        AffineTransform getTransform() const;
        void applyTo (SxPlacement&) const;

        Point<float> scale { 1.0f, 1.0f }, anchor, offset;
    };

    struct MovedItem
    {
        SxPlacement* item;
        SxPlacement start;
    };

    struct BandCandidate
    {
        Layer* layer;
        Path outline;
    };

    bool hasDesignSheets() const;
    bool isChanging() const;
    SxPlacement* hitTest (Point<float> place);
    std::vector<SxPlacement*> getUnlockedSelection();
    SxPlacement getFrame (const std::vector<SxPlacement*>&) const;
    Point<float> toDocument (Point<float> viewPosition) const;
    void finishWaiting();

    void pressItems (Point<float> place, bool extend);
    bool pressFrame (Point<float> place, bool extend);
    void beginChange (DragMode);
    void beginBand (bool extend);
    void updateBand();
    void selectLayers (const std::vector<Layer*>&);
    void updateScale (Point<float> place, bool freeProportions);

    bool applyChange();
    static KelvaneEffect* asDesignSheet (Layer*);

    void buildPreviewPath();
    void requestOutline (float displayScale);
    AffineTransform getOutlineToDocument() const;
    void paintLiveOutline (Graphics&);
    SxRect getDraggedArea() const;
    void handleAsyncUpdate() override;

    DragMode dragMode = DragMode::idle;
    bool committing = false;           // messages arrive while sheets are built
    Point<float> pressedAt, pointerAt; // in the document
    Point<float> lastPanPosition;      // in the view
    bool hasLeftPress = false;         // the press has become a drag

    Change change;
    std::vector<MovedItem> movedItems;
    SxPlacement frame; // around them at the start

    std::vector<BandCandidate> bandCandidates;
    std::vector<Layer*> selectionAtStart, bandSelection;

    // The outline of what moves, at its start. The worker draws it once for each drag.
    Path previewPath;
    Image previewImage;
    Point<float> rasterOrigin; // of the picture, in the document
    float rasterScale = 1.0f;  // picture pixels for one of the document
    int generation = 0;
    std::unique_ptr<OutlineWorker> outlineWorker;
};
