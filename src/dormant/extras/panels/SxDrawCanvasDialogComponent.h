#pragma once

#include "dormant/extras/panels/SxDrawOnCanvasComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class SxInputCloseComponent;
class SxThreeImageButton;

/** Opens a drawing pad in a modal box over the document. Apply hands the strokes to the owner; Cancel and a click
   beside the box tell nobody. Either way the ink stays in the mask. */
class SxDrawCanvasDialogComponent : public SxComponent,
                                    public Button::Listener,
                                    public SxControlChangedCallback,
                                    public SxDrawOnCanvasComponentCallback
{
public:
    SxDrawCanvasDialogComponent (const String& name, SxDrawOnCanvasComponentCallback* owner);
    ~SxDrawCanvasDialogComponent() override;

    /** Of the open pad. */
    virtual void setBrushDiameter (float);

    /** The mask is borrowed while the box is open. */
    virtual void showDialog (PadStrokes, SxImageAlphaByte* mask, const String& title);

    void paint (Graphics& g) override { g.fillAll (Colours::white); }
    void buttonClicked (Button* button) override { controlChanged (button); }
    void controlChanged (Component*) override;
    void strokesChanged (SxComponent*, PadStrokes) override {}

    SxDrawOnCanvasComponentCallback* owner;

    // Null while no box is open; the overlay owns the others.
    SafePointer<SxInputCloseComponent> overlay;
    SafePointer<SxDrawOnCanvasComponent> pad;
    SafePointer<SxThreeImageButton> applyButton, cancelButton, clearButton;

private:
    SxThreeImageButton* addButton (Component& box, const String& name, const String& caption, int x);
    void closeNow();
};
