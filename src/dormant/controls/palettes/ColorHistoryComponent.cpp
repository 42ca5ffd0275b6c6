#include "dormant/controls/palettes/ColorHistoryComponent.h"

#include "framework/tools/ColorHistoryAddon.h"

ColorHistoryComponent::ColorHistoryComponent (const String& name, ColorHistoryAddon* historyToShow,
                                              ColorHistoryOwner* ownerToTell)
    : ColorHistoryPanel (name, "0, 0, parent.width, top + 198", *historyToShow)
    , owner (*ownerToTell)
{
    history.setChangedCallback (this);
    addChips (*this, 2, 7, { 23, 23 }, 26);
    addHistoryButtons ({}, "parent.width - 55, -10, left + 35, top + 44",
                       "parent.width - 27, -10, left + 35, top + 44");
    addPaletteMenuButton ("parent.width - 37, 19, left + 35, top + 44");
    updateComponent();
}

void ColorHistoryComponent::chipClicked (SxColorButton&, SxRgbaPixel colour)
{
    updateComponent();
    owner.colourChosen (colour);
}
