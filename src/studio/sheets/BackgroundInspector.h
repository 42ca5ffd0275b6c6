#pragma once

#include "framework/widgets/base/SxComponent.h"

class KelvaneBridgeWidthRow;
class KelvaneBridgesRow;
class KelvaneDimensionSlider;
class KelvaneEffect;
class KelvaneMaterialControls;
class KelvaneShadowRow;
class SxLabelTwoSliders;
class SxSliderBase;

/** The controls of the board at the back: its material, the shape to which everything is cut, and the bridges and drop
    shadow of all Design sheets. */
class BackgroundInspector : public SxComponent
{
public:
    explicit BackgroundInspector (KelvaneEffect&);

    /** Follows the column as high as it is and stays where the user scrolled it, also in the next inspector. */
    void parentHierarchyChanged() override;

    void updateComponent() override;
    void resized() override;

private:
    void addMaterial();
    void addBridges();
    void addShadow();
    void setUpLength (SxSliderBase&, const String& name, double& lengthMM);
    void chooseWood (const String& library, const String& name);
    int getContentHeight() const;

    KelvaneEffect& sheet;

    // children
    KelvaneMaterialControls* material;
    Button* cutoutButton;
    Label* bridgesLabel;
    KelvaneBridgesRow* bridges;
    ImageComponent* divider;
    KelvaneBridgeWidthRow* bridgeWidth;
    Label* shadowLabel;
    KelvaneShadowRow* shadow;
    KelvaneDimensionSlider* shadowOpacity;
    SxLabelTwoSliders* shadowLengths;
};
