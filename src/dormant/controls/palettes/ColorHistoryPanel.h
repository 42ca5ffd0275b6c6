#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/colour/ColorHistoryChangedCallback.h"
#include "framework/widgets/colour/SxColorPaletteListCallback.h"
#include "framework/widgets/dialogs/SxNamingDialogCallback.h"
#include "framework/widgets/fields/SxPopoverComboBoxCallback.h"

class ColorHistoryAddon;
class SxColorButton;
class SxImageButton;

/** What the controls that show the colour history have in common: its entries as chips, buttons that add and remove a
    colour, and the ways to the saved palettes. The history must outlive the control; what the control has opened goes
    with it. */
class ColorHistoryPanel : public SxComponent,
                          public Button::Listener,
                          public ColorHistoryChangedCallback,
                          public SxPopoverComboBoxCallback,
                          public SxNamingDialogCallback,
                          public SxColorPaletteListCallback
{
public:
    ~ColorHistoryPanel() override;

    /** Replaces the history and shows it. */
    virtual void applyPaletteColours (std::vector<SxRgbaPixel>);

    /** The choice arrives in colorPaletteSelected. */
    virtual void showPaletteList();

    /** Shows the history as it is now. */
    void updateComponent() override;
    void buttonClicked (Button*) override;
    void popoverItemChosen (SxPopoverComboBox*, int index) override;

    std::vector<SxColorButton*> chipButtons;
    Button* addColorButton = nullptr;    /**< child */
    Button* removeColorButton = nullptr; /**< child; enabled while the colour in hand is one of the history */
    Button* loadColorButton = nullptr;   /**< child; opens the palette menu, in controls that have one */

protected:
    ColorHistoryPanel (const String& name, const String& bounds, ColorHistoryAddon&);

    /** Rows of chips from the first one on, pitch pixels from one to the next. */
    void addChips (Component& parent, int rows, int columns, Rectangle<int> first, int pitch);

    /** Its pressed picture has the same name with "_down". */
    SxImageButton* addPictureButton (const String& name, const String& picture, const String& bounds);
    void addHistoryButtons (const String& pictureEnding, const String& addBounds, const String& removeBounds);
    void addPaletteMenuButton (const String& bounds);

    /** The name arrives in nameEntered. */
    void askForPaletteName();

    // The user's clicks; a chip of an empty entry takes none. The control may be deleted in them.
    virtual void chipClicked (SxColorButton&, SxRgbaPixel) = 0;
    virtual void addClicked() = 0;
    virtual void removeClicked() = 0;

    ColorHistoryAddon& history;

private:
    SxRgbaPixel getEntry (size_t index) const;
    void showPaletteMenu();

    std::unique_ptr<SxPopoverComboBox> paletteMenu;
    SafePointer<Component> paletteList, namingDialog; // they delete themselves when they close
};
