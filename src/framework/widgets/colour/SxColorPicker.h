#pragma once

#include "framework/widgets/base/SxUpdateComponent.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "framework/widgets/colour/SxColorSelector.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/dialogs/SxDialogPanelComponent.h"
#include "framework/widgets/host/GenericAppDocumentMouseInterceptCallback.h"

/** A swatch that opens a colour selector.

    The selector opens in a call-out box beside it, and a click on the document then picks the colour there. In panel
   mode it opens in a panel titled "Select Color" with a "Done" button, for narrow windows.
*/
class SxColorPicker : public GenericAppDocumentMouseInterceptCallback,
                      public Button,
                      public SxUpdateComponent,
                      public ChangeListener,
                      public Button::Listener,
                      public SxControlChangedCallback,
                      public KeyListener
{
public:
    SxColorPicker (const String& name, Colour colour, Colour borderColour, bool panelMode);
    ~SxColorPicker() override;

    /** Shows a colour and tells nobody. Ignored while the picker is not active. */
    void setColour (SxRgbaPixel);
    using Button::setColour;
    SxRgbaPixel getColour() const;

    /** An inactive picker is grey and does not react. */
    void setActive (bool);
    /** Reports every change in the open selector at once; on at construction. */
    void setLiveUpdates (bool);
    /** Lets the user edit the alpha channel too; otherwise colours are opaque. */
    virtual void setShowAlpha (bool);

    /** Shows the bound colour. */
    void updateComponent() override;

    SxColorPickerCallback* callback = nullptr;
    SxRgbaPixel* model = nullptr; /**< written at every change; not owned */
    bool reportOnOpen = false;

    void documentMouseUp (const MouseEvent&) override;
    void paintButton (Graphics&, bool mouseOver, bool mouseDown) override;
    void changeListenerCallback (ChangeBroadcaster*) override;
    void buttonClicked (Button*) override;
    void controlChanged (Component*) override;
    using Button::keyPressed;
    bool keyPressed (const KeyPress&, Component*) override;

protected:
    /** Makes the selector anew with these options and the present colour. */
    void createSelector (int flags);
    void report();

    bool active = true, panelMode, live = true, showsAlpha = false;
    SxRgbaPixel colour;
    Colour borderColour;

    // While open these lie in the window, which may be deleted before the picker.
    SafePointer<SxColorSelector> selector;
    SafePointer<SxCallOutBox> callOutBox;      /**< while open, except as a full-window panel */
    SafePointer<SxDialogPanelComponent> panel; /**< while open in panel mode */
    SafePointer<Button> doneButton;            /**< child of the panel */

private:
    void open();
    void openPanel();
    void openBox (Component& content, Component* parent);
    void close();

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxColorPicker)
};

/** For a row that holds a picker and is told of its colour: keeps that in the row's model and tells the listener, which
    may delete the row. A picker tells its colour once more when it closes, and that is passed on to nobody. */
void takePickedColour (SxComponent& row, SxRgbaPixel& model, SxRgbaPixel colour, SxColorPickerCallback* listener);
