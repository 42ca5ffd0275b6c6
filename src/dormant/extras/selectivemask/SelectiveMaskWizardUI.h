#pragma once

#include "framework/widgets/base/SxUIComponent.h"

class SxBrushSizeLabelSlider;
class SxImageButton;
class SxImageComponent;
class SxScroller;

/** The controls of the selective-mask wizard, which adds its two brushes to the scroll content. Every use of a control
    goes to uiCallback. */
class SelectiveMaskWizardUI : public SxUIComponent, public Slider::Listener, public Button::Listener
{
public:
    SelectiveMaskWizardUI();

    void updateComponent() override;
    void resized() override;
    void sliderValueChanged (Slider*) override;
    void buttonClicked (Button*) override;

    // Children, at various depths
    SxComponent *mainHolder, *scrollContent;
    SxScroller* scroller;
    SxImageComponent *toolHolder, *toolHolder2;
    SxBrushSizeLabelSlider* brushSizeSlider;
    SxImageButton *resetButton, *infoButton, *invertButton, *randomizeButton, *autoSelectButton;

private:
    SxImageComponent* addToolHolder (const String& name, const String& picture, int top);
    SxImageButton* addButton (const String& name, Rectangle<int> bounds, const String& picture,
                              const String& downPicture, const String& tooltip = {});
};
