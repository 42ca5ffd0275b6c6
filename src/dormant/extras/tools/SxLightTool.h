#pragma once

#include "dormant/extras/tools/SingleInputTool.h"
#include "dormant/extras/tools/ToolCallOut.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"

class SxLight;
class SxShading;
class SxSlider;

/** The owner of a light tool. */
class SxLightToolCallback
{
public:
    virtual ~SxLightToolCallback() = default;

    virtual void lightChanged (SxLight*) = 0;

    /** Null when there is no light. */
    virtual void lightSelected (SxLight*) = 0;
};

/** Shows the lights of a shading as bulbs over the picture: in its middle a light stands straight above, on the ellipse
    through its corners at the horizon. The selected one is dragged, duplicated, deleted, and edited in a call-out or in
    a panel of the owner. The shading owns the lights. */
class SxLightTool : public SingleInputTool,
                    public SxControlChangedCallback,
                    public Slider::Listener,
                    private SxColorPickerCallback
{
public:
    enum ButtonKind
    {
        deleteButton = 0,
        editButton = 1,
        duplicateButton = 3
    };

    SxLightTool (const String& name, const Image& normal, const Image& over, const Image& down, SxLightToolCallback*,
                 SxShading*);
    ~SxLightTool() override;

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;

    /** The parent owns the button. */
    virtual void addResetButton (Component* parent);

    virtual SxLight* getSelectedLight();
    virtual void duplicateSelectedLight();

    /** Never the last one. */
    virtual void deleteSelectedLight();

    virtual void setShading (SxShading*);
    virtual void showEditCallout (SxLight*);
    virtual void buildEditControls (SxLight*);

    /** Not owned. */
    virtual void setEditComponent (SxLayoutComponent*);

    virtual void refreshEditControls();

    // Points and rectangles are those of the view.
    virtual SxRect getButtonRect (const SxPoint& bulb, int kind) const;
    virtual bool showsButtonsFor (const SxLight*) const;
    virtual SxPoint getHandlePosition (const SxLight*) const;
    virtual void setDirectionFromPoint (SxLight*, const SxPoint&) const;

    /** Brings the first light's angles to values that a bulb can show. */
    void syncFirstLightToHandle();

    void controlChanged (Component*) override;
    void buttonClicked (Button*) override;
    void sliderValueChanged (Slider*) override { reportChange(); }

    SxLightToolCallback* lightCallback;
    SxShading* shadingModel;

    bool showEditButton = true;
    bool hideLightButtons = false;
    bool embeddedControls = false;
    bool showLightControls = true, showShadowControls = true, showShadowSoftness = true;
    bool useAlternateBulbPictures = false;
    bool handlesHidden = false;

private:
    enum class Press
    {
        nothing,
        bulb,
        button
    };

    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;
    void inputInterrupted() override { pressMode = Press::nothing; }
    void colourChanged (Component* row, SxRgbaPixel) override { controlChanged (row); }
    using SxTool::colourChanged;

    size_t countLights() const;
    SxRect getPictureRect() const;
    std::vector<ButtonKind> getButtonsOf (const SxLight&) const;
    bool pressButtonOf (const SxLight&);
    bool grab (const SxLight&);
    void selectOnly (const SxLight&);
    void useButton();
    void resetLights();
    void reportChange();
    void reportSelection();
    void paintBulb (Graphics&, const SxLight&) const;

    SxSlider* makeStrengthRow (const String& name, const String& caption, float* strength, SxRgbaPixel* colour,
                               const String& tooltip, const String& chipTooltip);
    SxSlider* makeLengthRow (const String& name, const String& caption, float* length, double maximum,
                             const String& tooltip);
    SxSlider* bindRow (SxSlider*, float* value, const String& tooltip);

    Press pressMode = Press::nothing;
    ButtonKind pressedButton = editButton;
    SxPoint pressPosition, dragPosition;
    SxPoint grabOffset;             // from the press to the bulb
    SxLight* editedLight = nullptr; // only compared

    ToolCallOut editCallout;
    SafePointer<SxLayoutComponent> editComponent;
    std::vector<SafePointer<SxSlider>> editControls;
    std::vector<SafePointer<Button>> resetButtons;
};
