#pragma once

#include "dormant/effects/records/SxBrush.h"
#include "dormant/extras/tools/SingleInputTool.h"
#include "dormant/extras/tools/SxBrushToolCallback.h"

/** What the brush tools share: the brush with its settings, and evenly spaced dabs along a drag. */
class DabbingTool : public SingleInputTool
{
public:
    void setActive (bool on) override;

    // Each of them replaces the brush.
    void setBrushOpacity (float);
    virtual void setBrushSize (float);
    void setBrushSoftness (float);

    std::unique_ptr<SxBrush> brush;
    float brushOpacity = 0.5f;
    float brushSize = 40;
    float brushSoftness = 1;
    bool erases;

    // In pixels of the picture
    SxPoint lastPoint;
    SxRect dirtyArea = kUnsetRect; // of the whole stroke

    /** The press has stamped dabs while it was dragged. */
    bool strokePainted = false;

    /** Enabled while the tool is active; not owned. */
    Component *linkedControl1 = nullptr, *linkedControl2 = nullptr;

protected:
    DabbingTool (const String& name, const Image& normal, const Image& over, const Image& down, bool erases);

    virtual SxBrushToolCallback* getCallback() const = 0;
    virtual void stamp (const SxPoint&, float pressure) = 0;

    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;

    /** 1 for a device that measures none. */
    static float pressureOf (const MouseEvent&);

    /** A dab as a white cursor picture, grey where it is no stronger than that. */
    static SxRef<SxImageRgbaBytes> cursorPictureOf (const SxImageAlphaByte& dab, uint8 greyUpTo);

    void replaceBrush (float diameter, float opacity);

    /** Where dabs belong between the last point and this one; none while it is nearer than their spacing. */
    std::vector<SxPoint> dabPlacesUpTo (const SxPoint&) const;

    SxRect dabArea (const SxPoint&) const;

    /** Draws a picture over the document, a pixel on each of its pixels. */
    void drawOverDocument (Graphics&, const SxImageRgbaBytes&) const;

    /** How far the area of a dab reaches beyond it. */
    int areaMargin = 3;

private:
    void applySettings();
    SxPoint brushPointOf (const MouseEvent&) const;
    SxRect stampOnce (const MouseEvent&);
};
