#include "dormant/controls/colour/SxLabelSevenColorButton.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/colour/SxColorButton.h"
#include "framework/widgets/looks/Palette.h"

SxLabelSevenColorButton::SxLabelSevenColorButton (const String& name, const String& caption, SxRgbaPixel* colours)
    : SwatchRow ("SxLabelSevenColorButtonsLabel", caption, 10, { 11, 34, 57, 80, 103, 126, 149 }, 171)
{
    for (size_t i = 0; i < models.size(); ++i)
    {
        models[i] = colours + i;

        auto* swatch =
            new SxColorButton (name + String (i), toColour (colours[i]).withAlpha (1.0f), Colours::black, true);
        swatch->addListener (this);
        addAndMakeVisible (swatch);
        swatches.push_back (swatch);
    }
}

void SxLabelSevenColorButton::buttonClicked (Button* swatch) { tellControlChanged (owner, swatch); }
