#pragma once

#include "dormant/extras/tools/DabbingTool.h"
#include "framework/image/SxImageRgbaBytes.h"

/** Paints into the mask of its owner, or erases from it, as strongly as a pen is pressed. It draws the brush in place
    of the mouse cursor. */
class SxBrushTool : public DabbingTool
{
public:
    SxBrushTool (const String& name, const Image& normal, const Image& over, const Image& down, bool erases);

    void setBrushSize (float) override;
    void refreshToolState() override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;
    void canvasMouseMove (const MouseEvent&) override;
    void canvasMouseEnter (const MouseEvent&) override;
    void canvasMouseExit (const MouseEvent&) override;
    virtual void paintCursor (Graphics&, const SxRect& visibleArea);

    SxBrushToolCallback* brushCallback = nullptr;

    /** The size is then in pixels of the view. */
    bool brushFollowsZoom = false;

    bool maskPreviewHidden = false;

    /** A ring in place of the dab's picture. */
    bool outlineCursor = true;

    // At twice the size that is shown
    SxRef<SxImageRgbaBytes> cursorImage;
    Image cursorToolkitImage;

    /** In the view. */
    SxPoint cursorPosition = outsideView;

protected:
    SxBrushToolCallback* getCallback() const override { return brushCallback; }
    void stamp (const SxPoint&, float pressure) override;
    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;
    void inputInterrupted() override;

    void fitBrushToZoom (float pressure);
    void moveCursor (const SxPoint& viewPoint);

private:
    static constexpr SxPoint outsideView { -1000, -1000 };

    bool hasCursorPosition() const { return cursorPosition.x != outsideView.x && cursorPosition.y != outsideView.y; }
    void repaintCursor();
    void buildOutlineCursor (float zoom);
    void buildDabCursor (float zoom);
    void endStroke();
};
