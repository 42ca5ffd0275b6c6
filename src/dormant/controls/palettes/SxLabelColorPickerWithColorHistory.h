#pragma once

#include "dormant/controls/colour/ColourSelectorDelegate.h"
#include "dormant/controls/palettes/ColorHistoryPanel.h"
#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"

class SxColorPicker;
class SxLabel;

/** A colour picker bound to a colour of the owner, above the 27 colours used last, which can be loaded and saved as a
    palette. The owner is told, with this control, when the user has changed the colour or the palette. */
class SxLabelColorPickerWithColorHistory : public ColorHistoryPanel,
                                           public SxColorPickerCallback,
                                           public ColourSelectorDelegate
{
public:
    /** The fifth argument has no effect. */
    SxLabelColorPickerWithColorHistory (const String& name, const String& caption, ColorHistoryAddon*,
                                        SxRgbaPixel* colour, bool, bool panelMode);
    ~SxLabelColorPickerWithColorHistory() override;

    /** False when it could not be written. */
    virtual bool savePalette (String name);

    void updateComponent() override;
    void buttonClicked (Button*) override;
    void colourChanged (Component* source, SxRgbaPixel) override;
    void colorHistoryChanged (std::vector<SxRgbaPixel>, bool edited) override;
    void colorPaletteSelected (String name, std::vector<SxRgbaPixel>) override;
    void nameEntered (String name, SxNamingDialog*) override;
    void colourSelectorFinished() override;

    SxControlChangedCallback* controlCallback = nullptr;
    SxColorPicker* picker; /**< child */
    SxLabel* paletteLabel; /**< with the chips; names the palette */
    Component* chipMarker; /**< child; the frame around the chip that was picked */

private:
    class Picker;

    void addPaletteButtons();
    void chipClicked (SxColorButton&, SxRgbaPixel) override;
    void addClicked() override;
    void removeClicked() override;
    void markChip (const Component* chip);
    void showPaletteName (const String&);
    void askToReset();
    void refreshAndTell();

    SxRgbaPixel& colour;
    Component* chipContainer; /**< child */
    EaseComponentAnimator animator;
    std::unique_ptr<AlertWindow> resetQuestion;
};
