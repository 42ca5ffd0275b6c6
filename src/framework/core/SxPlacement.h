#pragma once

#include "framework/core/SxTransform.h"

/** A quad that can be selected and saved: the base of every placed item. */
class SxPlacement : public SxTransform
{
public:
    SxPlacement (const SxPoint& centre = {}, const SxPoint& scale = { 100.0f, 100.0f }, double orientation = 0);
    SxPlacement (const SxPlacement&) = default;
    SxPlacement& operator= (const SxPlacement&) = default;

    void updateCorners() override;
    void rescale (SxPoint newSize, SxPoint oldSize, int mode) override;

    /** Keeps position, size ratio and angle in relation to a frame that has changed. */
    virtual void remap (SxTransform newFrame, SxTransform oldFrame);

    /** Saved with mode 1 the values stand for a canvas of 1000 x 1000, with any other mode for the canvas given. Load
       with the mode used for saving: the placement is fitted into the canvas given then. A missing key gives a
       placement of size 0 at (0, 0). */
    virtual void save (SxPropertySet& parent, String key, SxPoint canvasSize, int mode) const;
    virtual void load (const SxPropertySet& parent, String key, SxPoint canvasSize, int mode);

    bool isSelected = false;
};
