#include "framework/widgets/colour/SxColorChipSelectionSlider.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/fields/Caption.h"

SxColorChipSelectionSlider::SxColorChipSelectionSlider (const String& name, Component* popupParent,
                                                        const String& captionText, SxRgbaPixel* colourModelToUse,
                                                        bool panelMode, bool inlineCaption)
    : SxSlider (name, popupParent)
    , chip (new SxColorPicker (name + "Color", Colours::white, Colours::white, panelMode))
    , colourModel (colourModelToUse)
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 44");
    caption =
        addCaption (*this, "SxLabelSliderLabel", captionText,
                    inlineCaption ? "0, 5, left + 190, top + 23" : "0, 0, left + 190, top + 23", Justification::left);
    setRelativeBounds (*slider, inlineCaption ? "60, 0, parent.width - 5 - 55, top + 34"
                                              : "5, 10, left + parent.width - 5 - 50, top + 34");
    addAndMakeVisible (chip);
    setRelativeBounds (*chip, inlineCaption ? "parent.width - 1 - 44, 6, left + 44, top + 23"
                                            : "parent.width - 1 - 44, 16, left + 44, top + 23");
    chip->callback = this;
    chip->setColour ({ 255, 135, 206, 250 });
}

void SxColorChipSelectionSlider::setColorModel (SxRgbaPixel* newModel) { colourModel = newModel; }

void SxColorChipSelectionSlider::colourChanged (Component*, SxRgbaPixel colour)
{
    takePickedColour (*this, *colourModel, colour, colourListener);
}

void SxColorChipSelectionSlider::updateComponent()
{
    SxSlider::updateComponent();
    chip->setColour (*colourModel);
    chip->repaint();
}
