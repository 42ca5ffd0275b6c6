#pragma once

#include "dormant/controls/brushes/SxBrushPreviewBox.h"

/** Shows a round brush as large as it is on the document: its diameter is in image pixels. */
class SxBrushSizeComponent : public SxBrushPreviewBox
{
public:
    using SxBrushPreviewBox::SxBrushPreviewBox;

    void paint (Graphics& g) override
    {
        g.setColour (Colours::white);
        g.fillEllipse (getCircle ((float) brushDiameter * getDocumentZoom() * 0.9f - 2.0f));
    }
};
