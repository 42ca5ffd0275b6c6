#include "studio/sheets/KelvaneMaterialControls.h"

#include "engine/design/KelvaneDesign.h"
#include "framework/presets/GenericImageList.h"
#include "framework/presets/SxLabelImageList.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/colour/SxColorChipSelectionSlider.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/fields/SxLabelSlider.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"
#include "studio/sheets/SegmentIcons.h"

namespace
{
const String woodLibrary ("WoodTextures");

SxLabelSegmentController* makeStrip (const String& name, const String& caption, const StringArray& tooltips)
{
    auto* strip = new SxLabelSegmentController (name, caption, nullptr, false, false);
    strip->addSegments (" ", tooltips.size());

    for (const auto& tooltip : tooltips)
        strip->addSegmentTooltip (tooltip);

    strip->rebuildSegments();
    strip->caption->setBorderSize ({});
    setRelativeBounds (*strip->segmentController, "0, 20, left + parent.width, top + 27");
    return strip;
}

void setUpFraction (SxSlider& row, const String& tooltip, Slider::Listener* listener)
{
    row.slider->setRange (0.0, 1.0, 0.01);
    row.slider->setTextValueSuffix (" %");
    row.slider->setTooltip (tooltip);
    row.slider->setChangeNotificationOnlyOnRelease (false);
    row.addSliderListener (listener);
}
} // namespace

String getWoodCaption (const String& name)
{
    const auto words = (name.endsWith ("_t") ? name.dropLastCharacters (2) : name).replaceCharacter ('_', ' ');
    String caption;

    for (const auto& word : StringArray::fromTokens (words, " ", {}))
        caption << (caption.isEmpty() ? "" : " ") << word.substring (0, 1).toUpperCase() << word.substring (1);

    return caption;
}

KelvaneMaterialControls::KelvaneMaterialControls (const String& prefix, KelvaneDesign& designToEdit)
    : SxComponent (prefix + "MaterialControls")
    , design (designToEdit)
    , material (makeStrip (prefix + "Material", "Background Style",
                           { "Color: choose a solid background color.", "Wood: choose a wood from the library." }))
    , grain (makeStrip (
          prefix + "Grain", "Grain",
          { "Vertical: the wood grain runs top to bottom.", "Horizontal: the wood grain runs side to side." }))
    , colour (new SxLabelColorPicker (prefix + "Color", "Color", &colourModel, true, false))
    , woodChooser (new SxLabelImageList (prefix + "WoodChoice", "Wood Choice", "Thumbnail_WoodTextures", "Wood Choice",
                                         false, false, "0, 0, left + parent.width, top + parent.height", false, true))
    , tint (new SxColorChipSelectionSlider (prefix + "PaperTint", nullptr, "Tint", &tintModel, false, false))
    , surface (new SxLabelSlider (prefix + "SurfaceTexture", nullptr, "Surface Texture", false))
{
    material->changeListener = this;
    grain->changeListener = this;
    colour->callback = this;
    tint->colourListener = this;
    woodChooser->imageList->callback = this;

    for (Component* child : std::initializer_list<Component*> { material, grain, colour, woodChooser, tint, surface })
        addAndMakeVisible (child);

    addSegmentIcons (*material->segmentController, materialIcons, { "icon_segment_color2", "icon_segment_paper2" },
                     { "Color", "Wood" });
    addSegmentIcons (*grain->segmentController, grainIcons,
                     { "icon_segment_grain_vertical", "icon_segment_grain_horizontal" }, { "Vertical", "Horizontal" });

    // Picker and chooser show no more than their picture; the strip beside them says what it is.
    colour->caption->setVisible (false);
    colour->picker->setTooltip ("Color: choose the background color.");
    setRelativeBounds (*colour->picker, "0, 0, left + parent.width, top + parent.height");
    setRelativeBounds (*woodChooser->imageList, "0, 0, left + parent.width, top + parent.height");

    if (auto* button = woodChooser->imageList->listButton)
        button->setTooltip ("Wood Choice: open the wood library.");

    tint->caption->setBorderSize ({});
    surface->caption->setBorderSize ({});
    setUpFraction (*tint, "Stain the wood toward the sheet's color, keeping its grain.", this);
    setUpFraction (*surface, "Adjust the depth of the surface texture.", this);
    addWoodNames();
    updateFromDesign();
}

KelvaneMaterialControls::~KelvaneMaterialControls() { closeWoodList(); }

void KelvaneMaterialControls::addWoodNames()
{
    constexpr int height = 14;
    auto& list = *woodChooser->imageList;

    for (size_t i = 0; i < list.itemButtons.size(); ++i)
    {
        auto& button = *list.itemButtons[i];
        const auto text = getWoodCaption (list.itemNames[(int) i]);
        button.setTitle (text);
        button.setTooltip (text);

        auto* strip =
            addCaption (button, "woodName", text,
                        "0, parent.height - " + String (height) + ", left + parent.width, top + " + String (height));
        strip->setFont (Font (10.0f));
        strip->setMinimumHorizontalScale (0.7f);
        strip->setBorderSize ({ 0, 2, 0, 2 });
        strip->setColour (Label::backgroundColourId, Colours::black.withAlpha (0.6f));
    }
}

void KelvaneMaterialControls::closeWoodList() { woodChooser->imageList->closeImageListPopup(); }

void KelvaneMaterialControls::refreshColour()
{
    colourModel = toPixel (design.colour);
    tintModel = toPixel (design.colour.withAlpha (1.0f));
    colour->updateComponent();
    tint->updateComponent();
    tint->repaint();
}

void KelvaneMaterialControls::updateFromDesign (const String* pendingWood)
{
    const bool showedWood =
        std::exchange (woodMode, pendingWood != nullptr ? pendingWood->isNotEmpty() : design.useWood);

    material->setSelectedSegment (woodMode ? 1 : 0);
    grain->setSelectedSegment (design.grainHorizontal ? 1 : 0);
    refreshColour();
    tint->slider->setValue (design.tintStrength, dontSendNotification);
    surface->slider->setValue (design.surfaceStrength, dontSendNotification);

    colour->setVisible (! woodMode);

    for (Component* child : std::initializer_list<Component*> { woodChooser, grain, tint })
        child->setVisible (woodMode);

    auto& list = *woodChooser->imageList;
    const int marked = list.itemNames.indexOf (pendingWood != nullptr ? *pendingWood : design.wood);
    list.selectItem (marked);

    if (list.selectionFrame != nullptr)
        list.selectionFrame->setVisible (marked >= 0);

    if (woodMode != showedWood)
    {
        resized();

        if (onLayoutChanged)
            onLayoutChanged();
    }
}

void KelvaneMaterialControls::resized()
{
    const int width = getWidth();
    const int stripWidth = jmin (160, width >= 167 ? width - 66 : 100);
    const Rectangle<int> swatch (width - 50, 8, 50, 49);

    material->setBounds (0, 0, stripWidth, 60);
    grain->setBounds (0, 64, stripWidth, 60);
    layOutSegmentIcons (*material->segmentController, materialIcons);
    layOutSegmentIcons (*grain->segmentController, grainIcons);

    for (Component* child : std::initializer_list<Component*> { colour, woodChooser, tint, surface })
        child->setPositioner (nullptr);

    colour->setBounds (swatch);
    woodChooser->setBounds (swatch);
    tint->setBounds (0, 128, width, 44);
    surface->setBounds (0, woodMode ? 178 : 64, width, 44);
}

void KelvaneMaterialControls::changed (bool sliding)
{
    if (onChanged)
        onChanged (sliding || isMouseDragging());
}

void KelvaneMaterialControls::materialChosen()
{
    closeWoodList();

    const auto& woods = woodChooser->imageList->itemNames;
    const bool wantsWood = material->selectedIndex == 1;
    const auto wood = ! wantsWood ? String() : design.wood.isNotEmpty() ? design.wood : woods[0];

    if (onWoodChosen && wood.isNotEmpty() == wantsWood)
        onWoodChosen (woodLibrary, wood);
    else
        updateFromDesign();
}

void KelvaneMaterialControls::controlChanged (Component* control)
{
    if (control == material)
    {
        materialChosen();
    }
    else if (control == grain)
    {
        design.grainHorizontal = grain->selectedIndex == 1;
        changed (false);
    }
}

void KelvaneMaterialControls::colourChanged (Component* source, SxRgbaPixel chosen)
{
    design.colour = source == tint ? toColour (chosen).withAlpha (design.colour.getAlpha()) : toColour (chosen);
    refreshColour();
    changed (false);
}

void KelvaneMaterialControls::sliderValueChanged (Slider* slider)
{
    (slider == tint->slider ? design.tintStrength : design.surfaceStrength) = (float) slider->getValue();
    changed (true);
}

void KelvaneMaterialControls::sliderDragStarted (Slider*)
{
    if (onSliderPressed)
        onSliderPressed();
}

void KelvaneMaterialControls::sliderDragEnded (Slider*)
{
    if (onSliderReleased)
        onSliderReleased();
}

void KelvaneMaterialControls::imageListItemSelected (Component*, int index)
{
    auto& list = *woodChooser->imageList;

    if (! isPositiveAndBelow (index, list.itemNames.size()))
        return;

    // stays open only for users who want to try several
    if (! list.isOpen())
        closeWoodList();

    if (onWoodChosen)
        onWoodChosen (woodLibrary, list.itemNames[index]);
}
