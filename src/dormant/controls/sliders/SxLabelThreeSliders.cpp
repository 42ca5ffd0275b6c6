#include "dormant/controls/sliders/SxLabelThreeSliders.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/sliders/SliderThirds.h"

SxLabelThreeSliders::SxLabelThreeSliders (const String& name, Component* bubbleParent, const String& caption,
                                          const String& secondCaption, const String& thirdCaption)
    : SliderRow (name, bubbleParent)
{
    slider->setComponentID ("firstSlider");
    setLayout ("0, 0, left + parent.width, top + 44", SliderThirds::first);
    secondSlider = addSlider (name, "secondSlider", SliderThirds::second);
    thirdSlider = addSlider (name, "thirdSlider", SliderThirds::third);

    const auto above = [] (const Slider* below)
    { return below->getComponentID() + ".left - 5, 0, left + 190, top + 23"; };
    captionLabel = addRowCaption (*this, "buttonLabel", caption, above (slider));
    secondCaptionLabel = addRowCaption (*this, "secondaryButtonLabel", secondCaption, above (secondSlider));
    thirdCaptionLabel = addRowCaption (*this, "thirdButtonLabel", thirdCaption, above (thirdSlider));
}
