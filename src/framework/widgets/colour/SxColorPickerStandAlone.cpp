#include "framework/widgets/colour/SxColorPickerStandAlone.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/SxColorPicker.h"

SxColorPickerStandAlone::SxColorPickerStandAlone (const String& name, const String&, SxRgbaPixel* modelToUse,
                                                  bool panelMode)
    : picker (new SxColorPicker (name + "Color", Colours::white, Colours::white, panelMode))
    , model (modelToUse)
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + parent.height");
    addAndMakeVisible (picker);
    setRelativeBounds (*picker, "0, 0, left + parent.width, top + parent.height");
    picker->callback = this;
    picker->setColour (*model);
}

SxColorPickerStandAlone::~SxColorPickerStandAlone() { deleteAllChildren(); }

void SxColorPickerStandAlone::setModelValue (SxRgbaPixel* newModel) { model = newModel; }

void SxColorPickerStandAlone::updateComponent()
{
    picker->setColour (*model);
    picker->repaint();
}

void SxColorPickerStandAlone::colourChanged (Component*, SxRgbaPixel colour)
{
    takePickedColour (*this, *model, colour, callback);
}
