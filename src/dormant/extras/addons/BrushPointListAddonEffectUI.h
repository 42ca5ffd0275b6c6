#pragma once

#include "dormant/extras/addons/BrushPointListAddon.h"
#include "framework/widgets/host/SxToolCallback.h"

class SxLayoutComponent;

/** The same with its tools and sliders on a settings page of the layer. It saves the brush's settings and which tool is
    in use. */
class BrushPointListAddonEffectUI : public BrushPointListAddon,
                                    public Slider::Listener,
                                    public Button::Listener,
                                    public SxToolCallback
{
public:
    using BrushPointListAddon::BrushPointListAddon;

    /** The layer lays the page out afterwards. */
    virtual void buildEffectUI (SxLayoutComponent* page);

    bool keyPressed (int keyCode) override;

    void updateEffectUI() override;
    bool controlChanged (Component*) override;
    void createTools (Layer*) override;
    void attach (Layer*) override;
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void destroyEffectUI() override;

    void sliderValueChanged (Slider* slider) override { controlChanged (slider); }
    void buttonClicked (Button* button) override { controlChanged (button); }
    void toolActivated (Component* tool, bool on) override;

    int selectedTool = 0; // 0 paints, 1 erases

private:
    Component::SafePointer<SxSlider> sizeRow, opacityRow;
    bool uiBuilt = false;
};
