#include "framework/widgets/colour/SxColorSelector.h"

SxColorSelector::SxColorSelector (int flags, int edgeGap, int gapAroundColourSpace)
    : ColourSelector (flags, edgeGap, gapAroundColourSpace)
{
    // The selector prints the names of its sliders as their captions.
    StringArray names ("Red", "Green", "Blue", "Alpha");

    for (auto* child : getChildren())
    {
        if (auto* slider = dynamic_cast<Slider*> (child))
        {
            slider->setName (names[0]);
            slider->setTextBoxStyle (Slider::TextBoxLeft, false, 40, 20);
            names.remove (0);
        }
    }
}
