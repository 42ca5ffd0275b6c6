#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class Layer;
class LayerController;
class LayerControllerModel;
class SxCheckbox;
class SxImageButton;
class SxImageComponent;
class SxLabel;
class SxSlider;

/** One row of the layer panel: visibility, name and, where the layer or the panel's model ask for them, operation
   button, opacity slider and the rows of the sub-layers. Without a panel it works on its layer alone. */
class LayerItem : public SxComponent,
                  public SettableTooltipClient,
                  public Button::Listener,
                  public Slider::Listener,
                  public Label::Listener,
                  public SxControlChangedCallback
{
public:
    explicit LayerItem (Layer*);
    ~LayerItem() override;

    /** Without sub-layer rows. */
    virtual int getRowHeight() { return 41; }

    /** Builds the controls, once; the panel is set before. */
    virtual void buildContent();

    void updateComponent() override;
    virtual Image getBackgroundImage();
    virtual void hideVisibilityCheckbox();

    int getSubLayerRowCount() const;

    /** With the sub-layer rows that are shown. */
    int getFullHeight();

    /** The layer, or the sub-layer whose row holds that component. */
    Layer* getLayerOf (Component*) const;

    /** The panel watches the mouse. */
    void mouseDown (const MouseEvent&) override {}

    void buttonClicked (Button*) override;
    void sliderValueChanged (Slider*) override;
    void labelTextChanged (Label*) override;
    void controlChanged (Component*) override;

    static constexpr int subLayerRowHeight = 26;

    Layer* layer;
    LayerController* panel = nullptr;

    // Children; null when the row has none.
    SxImageComponent* backgroundComponent = nullptr;
    SxComponent* centreNameItem = nullptr;
    SxLabel* nameLabel = nullptr;
    SxCheckbox* visibleCheckbox = nullptr;
    SxImageButton* operationButton = nullptr;
    SxSlider* opacitySlider = nullptr;
    SxImageButton* subLayersButton = nullptr;

private:
    class SubLayerRow;

    LayerControllerModel* getModel() const;
    int getOwnHeight(); // without the sub-layer rows
    void buildNameItem();
    void buildOperationButton();
    void buildOpacitySlider();
    void buildSubLayerRows();
    void perform (Layer*, std::function<void()> action);
    void changeVisibility (Layer*, bool visible);
    void rename (Layer*, const String& name);

    std::vector<SubLayerRow*> subLayerRows;
};
