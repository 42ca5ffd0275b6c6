#include "dormant/controls/SxBrushSizeLabelSlider.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/looks/Palette.h"

SxBrushSizeLabelSlider::SxBrushSizeLabelSlider (const String& name, Component*, const String& caption,
                                                bool captionInline)
    : SxBrushSizeSlider (name)
{
    setRelativeBounds (*this,
                       captionInline ? "0, 0, left + parent.width, top + 34" : "0, 0, left + parent.width, top + 44");

    captionLabel = new SxLabel ("SxLabelSliderLabel", caption);
    captionLabel->setFont (Font (12.0f));
    captionLabel->setColour (Label::textColourId, Colour (Palette::text));
    captionLabel->setJustificationType (Justification::centredLeft);
    captionLabel->setInterceptsMouseClicks (false, false);
    captionLabel->setSize (190, 23);
    addAndMakeVisible (captionLabel);

    setCaptionInline (captionInline);
}

void SxBrushSizeLabelSlider::setCaptionInline (bool captionInline)
{
    captionLabel->setTopLeftPosition (0, captionInline ? 5 : 0);
    setRelativeBounds (*slider, captionInline ? String (captionLabel->getRequiredWidth())
                                                    + ", 2, left + parent.width - left, top + 34"
                                              : String ("5, 10, left + parent.width - 5, top + 34"));
}
