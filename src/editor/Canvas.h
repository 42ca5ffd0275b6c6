#pragma once

#include "appframe/GenericAppDocument.h"
#include "editor/KelvaneDesignEditor.h"

/** The drawing area of the Sheet Editor. It shows the sheet at a zoom of its own and turns what the mouse does there
    into edits, as the editor's tool has it.

    The placement tool for the items wants a document view with a picture: for it the sheet is a picture whose longer
    side has 2200 pixels. Three more systems of coordinates meet here: fractions of the sheet, in which items and
   bridges are kept, sheet millimetres and view pixels. */
class KelvaneDesignEditor::Canvas : public GenericAppDocument
{
public:
    explicit Canvas (KelvaneDesignEditor&);
    ~Canvas() override;

    /** In view pixels. */
    Rectangle<float> getSheetArea() const;

    /** To fractions of the sheet. */
    Point<float> viewToSheet (Point<float>) const;

    /** From sheet millimetres. */
    AffineTransform sheetToView() const;

    /** Keeps the place under the view point where it is. */
    void zoomAroundPoint (Point<float> viewPoint, double newZoom);
    void stepZoom (int direction);
    void showWholeSheet();

    // Gestures
    bool isPressed() const { return pressed; }

    /** The press changes the design, for as long as it lasts. */
    bool isDragging() const { return pressed && ! panning && ! marqueeActive; }
    bool isBridgeGesture() const;
    bool isDesignUnchangedSincePress() const;
    void resetGesture();
    void updateCursor();

    // The picture of the sheet is kept until what it shows has changed.
    SheetPictureParams captureSheetPictureParams() const;
    void adoptSheetPicture (const SheetPictureParams&, const Image&);
    void dropSheetPicture();
    void clearCaches();

    /** Remembers the edges that a moved item may line up with. */
    void collectSnapTargets();

    ItemPlacementTool& getItemTool() { return *itemTool; }
    KelvaneDesignEditor& getEditor() { return editor; }

    // The sheet as a document picture
    SxRect getImageBounds() const override;
    SxPoint getImageSize() const override;
    float getImageSizeFactor() const override;
    void syncDocumentMapping();
    std::vector<MouseEvent> getActiveMouseEvents() const override { return pressedEvents; }

    std::vector<MouseEvent> pressedEvents; // what the placement tool takes for pressed

    void mouseMove (const MouseEvent&) override;
    void mouseEnter (const MouseEvent&) override;
    void mouseExit (const MouseEvent&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void mouseWheelMove (const MouseEvent&, const MouseWheelDetails&) override;
    void paint (Graphics&) override;
    bool keyPressed (const KeyPress&) override;
    void resized() override;

private:
    struct ItemOutline;
    struct MarqueeCandidate
    {
        String id;
        Rectangle<float> area; // in the view
    };

    // Painting
    void paintSheetPicture (Graphics&);
    void renewLayers (Rectangle<int> visible, float scale, float displayScale, Point<float> fraction);
    void paintItemOutlines (Graphics&);
    void paintItemOutline (Graphics&, const KelvaneDesignItem&, size_t index, bool selected);
    void limitOutlineMemory (size_t indexToKeep);
    void paintNewShape (Graphics&);
    void paintSelection (Graphics&);
    void paintAlignmentGuides (Graphics&);
    void paintBridges (Graphics&);
    void paintMarquee (Graphics&);
    void paintLasso (Graphics&);

    // Pressing, dragging, releasing
    void pressSelect (const MouseEvent&);
    void pressBridge (Point<float> viewPoint);
    void addShape();
    void startMarquee (Point<float>, bool extend);
    void updateMarquee (Point<float>);
    void dragLasso (Point<float> viewPoint);
    void dragShape (Point<float> place, bool equalSides);
    void dragBridge (Point<float> place);
    void releaseItemTool (const MouseEvent&);
    void releaseLasso (const MouseEvent&);
    void releaseShapeOrBridge();
    int findItemAt (Point<float> viewPoint) const;
    int findBridgeAt (Point<float> viewPoint) const;
    const KelvaneBridgeList& editableAutomaticBridges() const;
    Point<float> bridgeEndInView (float x, float y) const;

    KelvaneDesignEditor& editor;
    std::unique_ptr<ItemPlacementTool> itemTool;

    double viewZoom = 1; // 1 shows the whole sheet
    Point<float> panOffset;

    // The gesture under way
    bool pressed = false;
    bool panning = false;
    bool toolOwnsGesture = false;
    bool bridgeEdited = false;
    bool marqueeActive = false;
    Point<float> pressPoint; // in fractions of the sheet
    Point<float> pressPan;
    KelvaneDesign pressDesign;
    int pressGeneration = 0;
    int bridgeHandle = -1; // 0 and 1 the ends, -1 the whole bridge
    std::vector<Point<float>> lassoPoints;
    Point<float> marqueeStart, marqueeEnd;
    std::set<String> marqueeBaseSelection;
    std::vector<MarqueeCandidate> marqueeCandidates;

    // Alignment guides, in sheet millimetres
    std::vector<Rectangle<float>> snapTargets;
    Rectangle<float> dragSelectionBounds;
    Point<float> dragStartCentre;
    String dragItemId;

    Image sheetPicture;
    SheetPictureParams shown;  // what the sheet picture was composed from
    SheetPictureParams layers; // for the area that is kept, with what they were drawn from:
    Image belowSource, aboveSource;
    std::vector<ItemOutline> outlines; // one for each item

    friend class CanvasTest;
};
