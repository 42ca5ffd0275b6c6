#include "framework/widgets/colour/SxLabelColorPicker.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/fields/Caption.h"

SxLabelColorPicker::SxLabelColorPicker (const String& name, const String& captionText, SxRgbaPixel* modelToUse,
                                        bool large, bool panelMode)
    : SxColorPickerStandAlone (name, captionText, modelToUse, panelMode)
{
    setName (name);
    setRelativeBounds (*this, large ? "0, 0, left + parent.width, top + 60" : "0, 0, left + parent.width, top + 35");
    caption = addCaption (*this, "SxLabelColorPickerLabel", captionText,
                          large ? "parent.width - 50 - 10 - 150, (parent.height / 2) - 5, left + 150, top + 23"
                                : "parent.width - (23  - 1) - 5 - 190, 0, left + 190, top + 23",
                          Justification::right);
    setRelativeBounds (*picker, large ? "parent.width - 50 - 1, 10, left + 50, top + 50"
                                      : "parent.width - 23 - 1, 0, left + 23, top + 23");
}
