#include "framework/widgets/buttons/SxCheckboxImageButton.h"
#include "framework/widgets/tabs/SegmentController.h"
#include "studio/exportdialog/KelvaneBoxPictureDialog.h"
#include "studio/sheets/KelvaneMaterialControls.h"

// The controls in their three columns: the picture and its scene, the lights, the shadows.

namespace
{
constexpr int left = 54, leftWidth = 400, middle = 474, right = 794, columnWidth = 300, indent = 24;
constexpr int listOffset = 122; // from its label
constexpr int rowHeight = 28, checkboxHeight = 31, sliderHeight = 44;

constexpr int plainFrameId = 1, whiteFrameId = 2;

Rectangle<int> underCheckbox (int y, int height) { return { middle + indent, y, columnWidth - indent, height }; }
Rectangle<int> rightSlider (int y) { return { right, y, columnWidth, sliderHeight }; }

void addWoods (ComboBox& list, const StringArray& woodNames, int firstId)
{
    for (int i = 0; i < woodNames.size(); ++i)
        list.addItem (getWoodCaption (woodNames[i]), firstId + i);
}
}

void KelvaneBoxPictureDialog::addSegments (SxLabelSegmentController& row, Rectangle<int> bounds,
                                           std::initializer_list<Segment> segments)
{
    setUpSegments (row, bounds.getWidth(), segments);
    row.changeListener = this;
    row.setBounds (bounds);

    // In line with the other rows of the column, however long the caption is.
    auto& buttons = *row.segmentController;
    buttons.setPositioner (nullptr);
    buttons.setBounds (buttons.getBounds().withLeft (bounds.getX() == left ? listOffset : 66));
    addAndMakeVisible (row);
}

void KelvaneBoxPictureDialog::addCheckbox (SxCheckbox& box, Rectangle<int> bounds, bool checked, const char* tooltip)
{
    box.setChecked (checked);
    box.boxButton->setTooltip (tooltip);
    box.boxButton->addKeyListener (this);
    box.setBounds (bounds);
    addAndMakeVisible (box);
}

void KelvaneBoxPictureDialog::addList (SxComboBox& list, Label& label, int y, int selectedId, const char* tooltip,
                                       std::function<void (int id)> chosen)
{
    list.setSelectedId (selectedId, dontSendNotification);
    list.setTooltip (tooltip);
    list.setTitle (label.getText());
    list.onChange = [this, &list, chosen]
    {
        chosen (list.getSelectedId());
        restartOptionsTick();
    };
    list.addKeyListener (this);
    label.setBounds (left, y, 118, rowHeight);
    list.setBounds (left + listOffset, y, 278, rowHeight);
    addAndMakeVisible (list);
}

void KelvaneBoxPictureDialog::addPercentSlider (KelvaneDimensionSlider& row, Rectangle<int> bounds, double& factor,
                                                double highest, const char* tooltip)
{
    setUpSlider (row, { 0, 100 * highest }, 1, " %", roundToInt (100 * jlimit (0.0, highest, factor)), tooltip);
    row.slider->onValueChange = [this, &row, &factor]
    {
        factor = row.slider->getValue() / 100;
        restartOptionsTick();
    };
    row.setBounds (bounds);
    addAndMakeVisible (row);
}

void KelvaneBoxPictureDialog::addLabels()
{
    setUpLabel (title, "boxPictureTitle", getTitleFor (papercut), Justification::topLeft);
    title.setFont (Font (23.0f));
    setUpLabel (summary, "boxPictureSummary", {}, Justification::topLeft);
    setUpLabel (inBoxLabel, "boxPictureInBoxLabel", pick ("Shadows in the Frame", "Shadows in the Box"),
                Justification::topLeft);
    setUpLabel (inFrontLabel, "boxPictureInFrontLabel", pick ("In Front of the Frame", "In Front of the Box"),
                Justification::topLeft);
    setUpLabel (frameLabel, "boxPictureFrameLabel", pick ("Frame", "Frame Wood"), Justification::centredLeft);
    setUpLabel (tableLabel, "boxPictureTableLabel", "Table Wood", Justification::centredLeft);
    setUpLabel (backdropLabel, "boxPictureBackdropLabel", "Backdrop", Justification::centredLeft);
    title.setBounds (left, 46, leftWidth, 32);
    inBoxLabel.setBounds (right, 96, columnWidth, 20);
    inFrontLabel.setBounds (right, 278, columnWidth, 20);

    for (auto* label : { &title, &summary, &inBoxLabel, &inFrontLabel, &frameLabel, &tableLabel, &backdropLabel })
        addAndMakeVisible (label);
}

void KelvaneBoxPictureDialog::addSceneControls()
{
    preview.setName ("boxPicturePreview");
    preview.setOpaque (true);
    preview.setBounds (left, 90, leftWidth, 280);
    addAndMakeVisible (preview);

    spinner.setName ("boxPictureSpinner");
    spinner.setInterceptsMouseClicks (false, false);
    spinner.setBounds (preview.getBounds().withSizeKeepingCentre (36, 36));
    addChildComponent (spinner);

    backdropBox.addItem ("Studio", studioBackdrop + 1);

    if (! papercut)
        backdropBox.addItem ("Workbench", workbenchBackdrop + 1);

    backdropBox.addItem (pick ("Leftover Paper", "Leftover Wood"), leftoversBackdrop + 1);
    addList (
        backdropBox, backdropLabel, 382, options.backdrop + 1,
        pick ("What lies on the table round the frame: nothing, or leftover paper - some of the pieces that fell out "
              "of each layer's openings when it was cut, in that layer's color, with small snippets among them.",
              "Where the box stands: on a table in a plain studio; on a worn workbench with wood shavings lying about "
              "it and the workshop out of focus behind; or on the studio's table with leftover wood about it - offcuts "
              "of each layer's own material, with the scene's shapes cut out of them. Studio below sets any of them "
              "dark or bright."),
        [this] (int id)
        {
            options.backdrop = id - 1;
            scatterAnew();
        });

    // The list tells of changes only.
    for (PopupMenu::MenuItemIterator items (*backdropBox.getRootMenu()); items.next();)
        items.getItem().action = [self = SafePointer<KelvaneBoxPictureDialog> (this)]
        {
            if (self != nullptr)
                self->scatterAnew();
        };

    addSegments (
        studio, { left, 420, leftWidth, rowHeight },
        { { "Dark", "A dim room, so the box's own light carries the picture." },
          { "Bright", "A brightly lit room that shows the wood itself. An unlit box is always pictured here." } });
    addSegments (view, { left, 458, leftWidth, rowHeight },
                 { { "Front", "Square on to the front of the box." },
                   { "Angled", "From a little to the left, so one side of the box shows." } });
}

void KelvaneBoxPictureDialog::addWoodLists()
{
    const int firstWoodId = (papercut ? whiteFrameId : plainFrameId) + 1;
    frameBox.addItem (pick ("Black", "Same as Front Layer"), plainFrameId);

    if (papercut)
        frameBox.addItem ("White", whiteFrameId);

    addWoods (frameBox, woodNames, firstWoodId);

    const int frameId = options.frameWood.isEmpty() ? plainFrameId
                        : papercut && options.frameWood == options.whiteFrame
                            ? whiteFrameId
                            : firstWoodId + woodNames.indexOf (options.frameWood);
    addList (frameBox, frameLabel, 496, frameId,
             pick ("The shadow box frame round the papercut: black, white or a wood.",
                   "The wood of the box's walls and spacers. The front of the box is the top layer and keeps that "
                   "layer's own wood or color; the back is the Background layer."),
             [this, firstWoodId] (int id)
             {
                 // Before the first wood the list of names gives the empty name of the plain frame.
                 options.frameWood =
                     papercut && id == whiteFrameId ? String (options.whiteFrame) : woodNames[id - firstWoodId];
             });

    addWoods (tableBox, woodNames, 1);
    addList (
        tableBox, tableLabel, 532, woodNames.indexOf (options.tableWood) + 1,
        pick ("The wood of the table the frame stands on.", "The wood of the table or workbench the box stands on."),
        [this] (int id)
        {
            if (isPositiveAndBelow (id - 1, woodNames.size()))
                options.tableWood = woodNames[id - 1];
        });
}

void KelvaneBoxPictureDialog::addLightControls()
{
    addCheckbox (lightsBox, { middle, 90, columnWidth, checkboxHeight }, options.lights,
                 pick ("Switch on an LED strip inside the frame. It sits in the foam gap in front of the Background "
                       "card, lights that card and shines out through the layers' openings.",
                       "Switch on the lights inside the box. They sit in the light space in front of the backdrop (the "
                       "Background layer), which closes the back of the box, and shine out through the layers' "
                       "openings. A layer with no openings over the whole box keeps them hidden."));
    addSegments (lightType, underCheckbox (126, rowHeight),
                 { { "Smooth", "An even glow, as a diffused LED strip gives." },
                   { "Pucks", "Separate puck lights, each throwing its own pool of light that shows on the wood." } });
    addSegments (lightFrom, underCheckbox (164, rowHeight),
                 { { "Above", "Lights along the inside of the top of the box, shining down." },
                   { "Below", "Lights along the inside of the bottom of the box, shining up." },
                   { "All Round", "Lights along all four sides of the box." } });
    addSegments (
        lightCount, underCheckbox (202, rowHeight),
        { { "One", pick ("One strip, in the foam gap in front of the Background card.",
                         "One light, in the light space in front of the backdrop.") },
          { "Each Layer",
            pick ("A strip in every foam gap, so each layer is lit by its own. They sit on the floor of the frame: "
                  "choose Light From Below.",
                  "A light behind every layer, so each is lit by its own. The lights between the layers sit on the "
                  "floor of the box, in the room the spacers leave: choose Light From Below and Include Spacers.") } });
    addPercentSlider (layerLightStrength, underCheckbox (240, sliderHeight), options.layerLightStrength, 2,
                      "How bright the layers' own lights are beside the one in the light space: 100 suits most boxes. "
                      "Only with a light for each layer.");
    addPercentSlider (
        lightBrightness, underCheckbox (288, sliderHeight), options.lightBrightness, 2,
        "How bright the lights inside the box are: 100 suits most boxes. Table Glow sets the light on the table.");
    addPercentSlider (lightSpread, underCheckbox (336, sliderHeight), options.lightSpread, 1,
                      "How far the lights' glow carries across what they light: 0 keeps it beside the lights, 50 is "
                      "how light falls off naturally, and 100 carries it right across the box.");
}

void KelvaneBoxPictureDialog::addSpacerControls (double materialMM)
{
    constexpr int top = 388;

    if (! papercut)
        addCheckbox (spacersBox, { middle, top, columnWidth, checkboxHeight }, options.spacers,
                     "Set the layers apart with a spacer frame between each pair. Off, the layers lie directly on one "
                     "another and the box is shallower.");

    const auto usualMM = papercut ? options.defaultFoamMM : materialMM;
    setUpSlider (spacerThickness, { papercut ? 1 : 0.5, 20 }, papercut ? 0.5 : 0.1, " mm",
                 options.spacerMM > 0 ? options.spacerMM : usualMM,
                 pick ("How deep the foam tape or dots between the layers are. Deeper foam sets the layers farther "
                       "apart, so their shadows fall farther.",
                       "How far apart each spacer sets the layers. Export Project cuts spacers one material thickness "
                       "deep; a deeper one here pictures spacers glued up in layers."));
    spacerThickness.slider->onValueChange = [this]
    {
        options.spacerMM = spacerThickness.slider->getValue();
        restartOptionsTick();
    };
    spacerThickness.setBounds (papercut ? Rectangle (middle, top, columnWidth, sliderHeight)
                                        : underCheckbox (top + 36, sliderHeight));
    addAndMakeVisible (spacerThickness);
}

void KelvaneBoxPictureDialog::addShadowSliders()
{
    addPercentSlider (shadowSoftness, rightSlider (120), options.innerShadowSoftness, 1,
                      "How soft the shadows are that the layers cast on one another: 0 is crisp, 100 as soft as the "
                      "studio's lamp makes them.");
    addPercentSlider (shadowStrength, rightSlider (168), options.shadowStrength, 2,
                      "How dark the shadows are that the layers cast on one another: 0 leaves none, 100 is how they "
                      "fall naturally, and more deepens them, to black at 200.");
    addPercentSlider (shadowDistance, rightSlider (216), options.seenShadowDistance, papercut ? 2 : 1,
                      "How far those shadows show past the layer that casts them: 0 keeps each close behind its layer, "
                      "showing only where layers stand well apart.");
}

void KelvaneBoxPictureDialog::addTableSliders()
{
    addPercentSlider (tableGlow, rightSlider (302), options.tableGlow, 2,
                      "How strongly a lit box glows onto the table in front of it, with the frame's and the layers' "
                      "shadows lying in the glow: 0 turns it off, shadows and all. It is set here alone: the light "
                      "type, where the lights are and Light Spread do not change it.");
    addPercentSlider (tableShadowStrength, rightSlider (350), options.tableShadowStrength, 1,
                      "How dark the shadows in that glow are: 0 leaves them as bright as the table beyond the glow, "
                      "100 takes them nearly to black beside the box.");
    addPercentSlider (tableShadowSoftness, rightSlider (398), options.frontShadowSoftness, 1,
                      "How soft the shadows in that glow are: 0 lays the layers' outlines crisply across the table, "
                      "100 softens them well.");
    addPercentSlider (
        tableReflection, rightSlider (446), options.tableReflection, 1,
        "How much of the box the table mirrors, as a glossy table would: 0 is none. The table itself looks the same.");
}

void KelvaneBoxPictureDialog::addButtons()
{
    cancelButton.onClick = [this] { cancel(); };
    saveButton.onClick = [this] { accept(); };
    addAndMakeVisible (cancelButton);
    addAndMakeVisible (saveButton);
}
