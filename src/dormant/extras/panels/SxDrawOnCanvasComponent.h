#pragma once

#include "dormant/extras/panels/SxDrawOnCanvasComponentCallback.h"
#include "framework/core/SxRect.h"
#include "framework/widgets/base/SxComponent.h"

class SxBrush;
class SxImageAlphaByte;

/** A pad for freehand drawing. It keeps the strokes as lines and inks them into a mask of its owner, in which 255 is
    blank, and shows that mask stretched over itself. Without a mask it does not draw. */
class SxDrawOnCanvasComponent : public SxComponent
{
public:
    SxDrawOnCanvasComponent (const String& name, SxDrawOnCanvasComponentCallback*);
    ~SxDrawOnCanvasComponent() override;

    virtual void clearDrawing();

    /** The mask stays as it is until redrawStrokes. */
    virtual void setStrokes (PadStrokes);
    const PadStrokes& getStrokes() const { return strokes; }

    /** Borrowed until the next call; may be null. */
    virtual void setMask (SxImageAlphaByte*);

    /** In pixels of the mask. */
    virtual void setBrushDiameter (float);

    // Show what has changed in the mask: under an area of the pad, or anywhere.
    virtual void updateDisplayArea (const SxRect& padArea);
    void refreshDisplay();

    /** Inks the strokes anew and smoothed, as drawn on the dialog's pad of 700 x 250. */
    void redrawStrokes();

    void paint (Graphics&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;

    bool drawingEnabled = true;
    SxDrawOnCanvasComponentCallback* callback;

private:
    bool canDraw() const { return drawingEnabled && mask != nullptr && ! getLocalBounds().isEmpty(); }
    Point<float> getMaskScale() const;
    int getDabWidth() const;
    void blankMask();
    void extendStroke (const SxPoint&);
    void showDirtyArea();

    SxImageAlphaByte* mask = nullptr;
    Image displayImage;
    SxRect dirtyArea = kUnsetRect; // inked and not yet shown
    std::unique_ptr<SxBrush> brush;
    PadStrokes strokes;
    bool strokeOpen = false; // the last one is being drawn
};
