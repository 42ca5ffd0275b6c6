#pragma once

#include "framework/widgets/base/SxComponent.h"

/** Shows a round brush in its size: a white disc. */
class SxBrushPreviewBox : public SxComponent
{
public:
    /** Appears in the main component until it is moved elsewhere. */
    explicit SxBrushPreviewBox (int diameterInPixels);

    virtual void setBrushDiameter (int pixels) { brushDiameter = pixels; }
    void paint (Graphics&) override;

protected:
    /** The circle of that diameter around the middle of the box; empty for a negative one. */
    Rectangle<float> getCircle (float diameter) const;

    /** 1 without a document. */
    static float getDocumentZoom();

    int brushDiameter;
};
