#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"

class SxCheckbox;

/** The content of the preferences dialog. Every change is stored and takes effect at once. */
class SxPreferenceComponent : public SxComponent,
                              public Button::Listener,
                              public SxControlChangedCallback,
                              public SxColorPickerCallback
{
public:
    SxPreferenceComponent();
    ~SxPreferenceComponent() override;

    bool keyPressed (const KeyPress&) override;
    void buttonClicked (Button*) override;
    void controlChanged (Component*) override;
    void colourChanged (Component* source, SxRgbaPixel) override { controlChanged (source); }

private:
    SxRgbaPixel backgroundColour;
    SxCheckbox *imageLocationBox, *saveLocationBox, *tooltipsBox; /**< children */
    Button* doneButton;                                           /**< child */
};
