#include "Gallery.h"

#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/colour/SxColorChipSelectionSlider.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/dialogs/SxHorizontalCallOutBox.h"
#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/fields/SxLabelSlider.h"
#include "framework/widgets/fields/SxLabelTwoSliders.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxLayoutComponent.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/SxCustomImageComponent.h"
#include "framework/widgets/tabs/SegmentController.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"

namespace
{
SxRgbaPixel blue { 255, 135, 206, 250 }, clearBlue { 0, 135, 206, 250 };

SxComboBox* makeComboBox (int items = 3)
{
    auto* box = new SxComboBox ("a", 380, false);

    for (int i = 1; i <= items; ++i)
        box->addItem (i == 1 ? "Normal" : i == 2 ? "Multiply" : "Soft Light " + String (i), i);

    box->setSelectedId (1, dontSendNotification);
    return box;
}

SxLabelSegmentController* makeSegments (const String& caption, const StringArray& labels, bool captionInline,
                                        bool compact)
{
    auto* row = new SxLabelSegmentController ("a", caption, nullptr, captionInline, compact);

    for (auto& label : labels)
        row->addSegments (label, 1);

    row->rebuildSegments();
    row->setSelectedSegment (1);
    return row;
}

/** A settings page as a layer fills it. */
void showSettings (Stage& stage)
{
    auto* column = stage.show (new SxLayoutComponent (false, true), stage.main.getLocalBounds());
    auto* size = new SxLabelSlider ("size", nullptr, "Size", false);
    auto* angle = new SxLabelSlider ("angle", nullptr, "Angle", true);
    auto* image = new SxCustomImageComponent ("image", "Background Picture");
    auto* mode = makeComboBox();
    mode->setSize (100, 22);

    column->addSxComponent (size, false);
    column->addSxComponent (angle, false);
    column->addSxComponent (new SxLabelTwoSliders ("pair", nullptr, "Width", "Height"), false);
    column->addSxComponent (makeSegments ("Edge", { "None", "Soft", "Hard" }, false, false), false);
    column->addSxComponent (makeSegments ("Grain", { "Horizontal", "Vertical" }, true, true), false);
    column->addSxComponent (new SxColorChipSelectionSlider ("tint", nullptr, "Tint", &blue, false, false), false);
    column->addSxComponent (new SxLabelColorPicker ("colour", "Paper Color", &blue, false, false), false);
    column->addControl (mode, false);
    column->addSxComponent (image, false);
    column->layoutControls();

    SxImageRgbaBytes picture (300, 150);

    for (int y = 0; y < 150; ++y)
        for (int x = 0; x < 300; ++x)
            picture.setPixel ({ 255, (uint8) (x * 255 / 300), (uint8) (y * 255 / 150), 140 }, x, y);

    image->setImage (&picture);
}
}

void addRowControls (Gallery& gallery)
{
    gallery.addControl ("SxLabelSlider", 200, 44, [] { return new SxLabelSlider ("a", nullptr, "Spacing", false); });
    gallery.addControl ("inline", 200, 34, [] { return new SxLabelSlider ("a", nullptr, "Spacing", true); });
    gallery.addControl ("SxLabelTwoSliders", 220, 44,
                        [] { return new SxLabelTwoSliders ("a", nullptr, "Width", "Height"); });
    gallery.addControl ("SxSliderBase with a box", 200, 24,
                        []
                        {
                            auto* slider = new SxSliderBase ("a");
                            slider->setRange (0.0, 100.0, 1.0);
                            slider->setTextBoxStyle (Slider::TextBoxLeft, false, 44, 20);
                            slider->setTextValueSuffix (" %");
                            slider->setValue (40.0);
                            return slider;
                        });
    gallery.addControl ("SxComboBox", 140, 22, [] { return makeComboBox(); });
    gallery.addControl ("SxLabelSegment-Controller", 220, 47,
                        [] {
                            return makeSegments ("Edge", { "None", "Soft", "Hard" }, false, false);
                        });
    gallery.addControl ("inline, compact", 220, 22,
                        [] {
                            return makeSegments ("Grain", { "Horizontal", "Vertical" }, true, true);
                        });
    gallery.addControl ("SxColorPicker", 44, 23,
                        []
                        {
                            auto* picker = new SxColorPicker ("a", Colours::white, Colours::white, false);
                            picker->setColour (blue);
                            return picker;
                        });
    gallery.addControl ("transparent", 44, 23,
                        []
                        {
                            auto* picker = new SxColorPicker ("a", Colours::white, Colours::black, false);
                            picker->setShowAlpha (true);
                            picker->setColour (clearBlue);
                            return picker;
                        });
    gallery.addControl ("SxLabelColorPicker", 200, 35,
                        [] { return new SxLabelColorPicker ("a", "Paper Color", &blue, false, false); });
    gallery.addControl ("SxColorChip-SelectionSlider", 200, 44,
                        [] { return new SxColorChipSelectionSlider ("a", nullptr, "Tint", &blue, false, false); });
    gallery.addControl ("SxCustomImage-Component", 220, 60,
                        [] { return new SxCustomImageComponent ("a", "Background Picture"); });

    gallery.addScene ("SxLayoutComponent", 256, 420, [] (Stage& stage) { showSettings (stage); });
    gallery.addScene ("the menu of a combo box", 300, 300,
                      [] (Stage& stage) {
                          stage.show (makeComboBox (40), { 20, 20, 160, 22 })->showPopup();
                      });
    gallery.addScene (
        "a slider while dragged", 256, 100,
        [] (Stage& stage)
        {
            auto* row = stage.show (new SxLabelSlider ("a", nullptr, "Spacing", false), { 10, 40, 230, 44 });
            row->slider->setTextValueSuffix (" %");
            stage.pressMouse (*row->slider, row->slider->getLocalBounds().getCentre());
            stage.dragMouse (*row->slider, row->slider->getLocalBounds().getCentre().translated (30, 0));
        });
    gallery.addScene ("SxColorPicker open", 420, 400,
                      [] (Stage& stage)
                      {
                          auto* picker = new SxColorPicker ("a", Colours::white, Colours::white, false);
                          stage.show (picker, { 30, 180, 44, 23 });
                          picker->setColour (blue);
                          stage.click (*picker);
                      });
    gallery.addScene ("with a panel", 420, 480,
                      [] (Stage& stage)
                      {
                          auto* picker = new SxColorPicker ("a", Colours::white, Colours::white, true);
                          stage.show (picker, { 30, 10, 44, 23 });
                          picker->setColour (blue);
                          stage.click (*picker);
                      });
    gallery.addScene ("in a narrow window", 300, 420,
                      [] (Stage& stage)
                      {
                          auto* picker = new SxColorPicker ("a", Colours::white, Colours::white, true);
                          stage.show (picker, { 30, 10, 44, 23 });
                          picker->setColour (blue);
                          stage.click (*picker);
                      });
    gallery.addScene ("SxPopoverComboBox", 300, 220,
                      [] (Stage& stage)
                      {
                          auto* target = stage.show (new TextButton ("Open"), { 110, 10, 80, 24 });
                          auto* list = new SxPopoverComboBox ("a", 190, 300, true);
                          stage.show (list, {});
                          list->addUndimmedItem ("Open", 14.0f, Colour (Palette::text));
                          list->addItem ("Open Photo...", 14.0f, Colour (Palette::text));
                          list->addItem ("Open Project...", 14.0f, Colour (Palette::text));
                          list->addItem ("Open Recent", 14.0f, Colour (Palette::text));
                          list->setItemEnabled ("Open Recent", false);
                          list->showPopover (target);
                          stage.moveMouse (stage.main, { 150, 120 });
                      });
}
