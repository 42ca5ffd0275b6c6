#include "dormant/extras/tools/SxLightTool.h"

#include "dormant/shading/relief/SxShading.h"
#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/colour/SxColorChipSelectionSlider.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/fields/SxLabelSlider.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

// The light tool's controls: the reset button, and the settings of one light.

static const char *const calloutName = "LightEditCalloutBox", *const resetName = "resetLightButton";

// What lies in components of the owner may outlive the tool.
SxLightTool::~SxLightTool()
{
    for (auto& button : resetButtons)
        if (button != nullptr)
            button->removeListener (this);

    if (editComponent != nullptr)
        editComponent->resetContent (0, 0);
}

void SxLightTool::addResetButton (Component* parent)
{
    const Image arrow = getInterfaceImage ("tool_reset");
    auto* button = new SxImageButton (resetName);
    button->setImages (false, true, true, arrow, 0.9f, {}, arrow, 1.0f, {}, getInterfaceImage ("tool_reset-hover"),
                       1.0f, {});
    button->setTooltip ("Add an image from your computer.");
    button->addListener (this);
    parent->addAndMakeVisible (button);
    setRelativeBounds (*button, "0, 3, left + 38, top + 21");
    resetButtons.emplace_back (button);
}

void SxLightTool::buttonClicked (Button* button)
{
    if (button == this)
        SxTool::buttonClicked (button);
    else
        controlChanged (button);
}

void SxLightTool::controlChanged (Component* control)
{
    if (control->getName() == calloutName)
    {
        editCallout.close();
        editControls.clear();
        return;
    }

    if (control->getName() == resetName && shadingModel != nullptr)
        resetLights();

    reportChange();
}

void SxLightTool::setEditComponent (SxLayoutComponent* panel)
{
    editCallout.close();
    editComponent = panel;
    embeddedControls = true;
}

void SxLightTool::showEditCallout (SxLight* light)
{
    if (embeddedControls || documentView == nullptr)
        return buildEditControls (light);

    editComponent = editCallout.createContent (! showLightControls    ? 135
                                               : ! showShadowControls ? 65
                                               : ! showShadowSoftness ? 125
                                                                      : 165);
    buildEditControls (light);

    const SxPoint bulb = getHandlePosition (light);
    editCallout.show (calloutName, this, *documentView, { bulb.x, bulb.y + 25 }, 10, 60);
}

void SxLightTool::refreshEditControls()
{
    for (auto& control : editControls)
        if (control != nullptr)
            control->updateComponent();
}

SxSlider* SxLightTool::bindRow (SxSlider* row, float* value, const String& tooltip)
{
    row->setModelValue (value);
    row->addSliderListener (this);
    row->slider->setTooltip (tooltip);
    return editControls.emplace_back (row);
}

SxSlider* SxLightTool::makeStrengthRow (const String& name, const String& caption, float* strength, SxRgbaPixel* colour,
                                        const String& tooltip, const String& chipTooltip)
{
    auto* row = new SxColorChipSelectionSlider (name, nullptr, caption, colour, false, false);
    row->colourListener = this;
    row->chip->setTooltip (chipTooltip);
    return bindRow (row, strength, tooltip);
}

SxSlider* SxLightTool::makeLengthRow (const String& name, const String& caption, float* length, double maximum,
                                      const String& tooltip)
{
    auto* row = new SxLabelSlider (name, nullptr, caption, false);
    row->slider->setRange (0, maximum, 1);
    return bindRow (row, length, tooltip);
}

void SxLightTool::buildEditControls (SxLight* light)
{
    if (editComponent == nullptr)
        return;

    editedLight = light;
    editControls.clear();
    editComponent->resetContent (embeddedControls ? 5 : -5, embeddedControls ? 5 : 0);

    if (light == nullptr)
        return;

    const bool wide = embeddedControls && editComponent->getWidth() >= 400;

    if (embeddedControls || showLightControls)
        makeStrengthRow ("lightColorSlider", "Light Strength", &light->lightStrength, &light->lightColor,
                         "The overall strength of the light. Moving the slider right will show more details and left "
                         "will show less details.",
                         wide ? "Changes light temperature and colorcast." : "Change light color.");

    if (embeddedControls || showShadowControls)
    {
        makeStrengthRow ("shadowColorStrengthSlider", "Shadow Strength", &light->shadowStrength, &light->shadowColor,
                         wide ? "Adjusts the shadow darkness." : "Controls the overall strength of the shadow.",
                         "Change shadow color.");
        makeLengthRow ("shadowHeightSlider", "Shadow Height", &light->shadowHeight, 15,
                       wide ? "Increases the distance of the shadow off the paper." : "Change how high the shadow is.");
    }

    if (embeddedControls || (showShadowControls && showShadowSoftness))
        makeLengthRow ("shadowRadiusSlider", "Shadow Softness", &light->shadowRadius, 25,
                       wide ? "Softens the edge of the shadow making it translucent."
                            : "Change the softness of the shadow.");

    const bool inPairs = embeddedControls && ! wide;

    for (size_t i = 0; i < editControls.size(); i += inPairs ? 2 : 1)
    {
        if (inPairs)
            editComponent->addControlPair (editControls[i], editControls[i + 1], false);
        else
            editComponent->addSxComponent (editControls[i], false);
    }

    editComponent->layoutControls();
    refreshEditControls();
}
