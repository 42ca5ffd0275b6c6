#pragma once

#include "dormant/controls/brushes/SxBrushPreviewBox.h"

/** Shows a picture of strokes cut out by the brush circle, both at the document's zoom. */
class SxBrushStrokesPreviewBox : public SxBrushPreviewBox
{
public:
    SxBrushStrokesPreviewBox (int diameterInPixels, int size)
        : SxBrushPreviewBox (diameterInPixels)
        , imageSize (size)
    {
    }

    virtual void setImageSize (int size) { imageSize = size; }
    void paint (Graphics&) override;

private:
    int imageSize;
};
