#pragma once

#include "dormant/controls/palettes/ColorHistoryOwner.h"
#include "dormant/controls/palettes/ColorHistoryPanel.h"

/** The 14 colours used last, for an owner that acts on the clicks itself. A subclass that wants palettes overrides
    colorPaletteSelected and savePalette. */
class ColorHistoryComponent : public ColorHistoryPanel
{
public:
    ColorHistoryComponent (const String& name, ColorHistoryAddon*, ColorHistoryOwner*);

    virtual void savePalette (String name) {}
    void nameEntered (String name, SxNamingDialog*) override { savePalette (name); }

private:
    void chipClicked (SxColorButton&, SxRgbaPixel) override;
    void addClicked() override { owner.addCurrentColour(); }
    void removeClicked() override { owner.removeCurrentColour (nullptr); }

    ColorHistoryOwner& owner;
};
