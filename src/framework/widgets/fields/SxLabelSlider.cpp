#include "framework/widgets/fields/SxLabelSlider.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/looks/Palette.h"

SxLabelSlider::SxLabelSlider (const String& name, Component* popupParent, const String& captionText,
                              bool inlineCaptionToUse)
    : SxSlider (name, popupParent)
    , caption (new SxLabel ("SxLabelSliderLabel", captionText))
{
    setRelativeBounds (*this, inlineCaptionToUse ? "0, 0, left + parent.width, top + 34"
                                                 : "0, 0, left + parent.width, top + 44");
    caption->setFont (Font (12.0f));
    caption->setColour (Label::textColourId, Colour (Palette::text));
    caption->setJustificationType (Justification::left);
    caption->setInterceptsMouseClicks (false, false);
    caption->setSize (190, 23);
    addAndMakeVisible (caption);
    setCaptionInline (inlineCaptionToUse);
}

void SxLabelSlider::setCaptionInline (bool shouldBeInline)
{
    inlineCaption = shouldBeInline;
    caption->setTopLeftPosition (0, inlineCaption ? 5 : 0);
    setRelativeBounds (*slider, inlineCaption
                                    ? String (caption->getRequiredWidth()) + ", 2, left + parent.width - left, top + 34"
                                    : String ("5, 10, left + parent.width - 5, top + 34"));
}
