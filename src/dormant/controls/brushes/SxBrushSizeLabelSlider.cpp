#include "dormant/controls/brushes/SxBrushSizeLabelSlider.h"

#include "dormant/controls/RowParts.h"

SxBrushSizeLabelSlider::SxBrushSizeLabelSlider (const String& name, Component*, const String& caption,
                                                bool captionInline)
    : SxBrushSizeSlider (name)
{
    setRelativeBounds (*this,
                       captionInline ? "0, 0, left + parent.width, top + 34" : "0, 0, left + parent.width, top + 44");

    captionLabel = addRowCaption (*this, "SxLabelSliderLabel", caption);
    setCaptionInline (captionInline);
}

void SxBrushSizeLabelSlider::setCaptionInline (bool captionInline)
{
    captionLabel->setTopLeftPosition (0, captionInline ? 5 : 0);
    setRelativeBounds (*slider, captionInline ? String (captionLabel->getRequiredWidth())
                                                    + ", 2, left + parent.width - left, top + 34"
                                              : String ("5, 10, left + parent.width - 5, top + 34"));
}
