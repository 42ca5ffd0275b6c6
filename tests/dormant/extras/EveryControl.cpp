#include "EveryControl.h"

#include "dormant/controls/brushes/SxBrushImageSizeSlider.h"
#include "dormant/controls/brushes/SxBrushSizeLabelSlider.h"
#include "dormant/controls/brushes/SxProBrushSizeSlider.h"
#include "dormant/controls/buttons/SxOriginalButton.h"
#include "dormant/controls/buttons/SxRightArrowThreeImageButton.h"
#include "dormant/controls/buttons/SxTiledButtons.h"
#include "dormant/controls/buttons/SxToolHoldingComponent.h"
#include "dormant/controls/colour/SxColorButton.h"
#include "dormant/controls/colour/SxColourSelectorBase.h"
#include "dormant/controls/colour/SxLabelFiveColorPickers.h"
#include "dormant/controls/colour/SxLabelSevenColorButton.h"
#include "dormant/controls/colour/SxLabelSixColorPickers.h"
#include "dormant/controls/colour/SxTransparencyColorButton.h"
#include "dormant/controls/colour/SxTransparentColorPicker.h"
#include "dormant/controls/fields/FilePropertyComponent.h"
#include "dormant/controls/fields/NonEditableNumber.h"
#include "dormant/controls/fields/SxLabelComboBox.h"
#include "dormant/controls/lists/CategoryImageListButton.h"
#include "dormant/controls/lists/SxColorChipImageListSlider.h"
#include "dormant/controls/lists/SxHorizontalMobileImageList.h"
#include "dormant/controls/lists/SxLabelDualImageList.h"
#include "dormant/controls/lists/SxLabelDualImageListSlider.h"
#include "dormant/controls/lists/SxLabelImageListSlider.h"
#include "dormant/controls/lists/SxLabelImageListSliderWithColorPickerInImageList.h"
#include "dormant/controls/lists/SxLabelImageListTwoSliders.h"
#include "dormant/controls/lists/SxLabelImageListWithColorPickerInImageList.h"
#include "dormant/controls/lists/SxLabelMultiSelectionImageListSlider.h"
#include "dormant/controls/lists/SxMobileLabelDualImageListColorPicker.h"
#include "dormant/controls/palettes/ColorHistoryComponent.h"
#include "dormant/controls/palettes/SxColorSelectorPro.h"
#include "dormant/controls/palettes/SxLabelColorPickerWithColorHistory.h"
#include "dormant/controls/sliders/SxBlackAndWhiteButtonSlider.h"
#include "dormant/controls/sliders/SxColorChipDualSelectionSlider.h"
#include "dormant/controls/sliders/SxHueSelectionSlider.h"
#include "dormant/controls/sliders/SxLabelRoundSlider.h"
#include "dormant/controls/sliders/SxLabelSliderButton.h"
#include "dormant/controls/sliders/SxLabelSliderColorPickerRoundSlider.h"
#include "dormant/controls/sliders/SxLabelSliderDualColorPickerRoundSlider.h"
#include "dormant/controls/sliders/SxLabelThreeSliders.h"
#include "dormant/controls/sliders/SxNegativeToOneLabelSlider.h"
#include "dormant/controls/sliders/SxRGBSlider.h"
#include "dormant/controls/sliders/SxTwoColorChipSelectionSlider.h"
#include "framework/core/Resources.h"
#include "framework/presets/SxLabelImageList.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "support/TestPack.h"

namespace
{
template <class Control>
Control* sized (Control* control, int width, int height)
{
    control->setSize (width, height);
    return control;
}

Component* fullWidth (Component* control, int height)
{
    setRelativeBounds (*control, "0, 0, parent.width, " + String (height));
    return control;
}

template <class Row>
Row* inPixels (Row* row)
{
    row->slider->setRange (10, 200, 1);
    return row;
}

SxTool* makeTool (const String& picture)
{
    const auto image = getInterfaceImage (picture);
    return new SxTool (picture, image, image, image);
}

Component* makeTiles()
{
    auto* tiles = new SxTiledButtons (true);

    for (auto colour : { Colours::teal, Colours::slategrey, Colours::indianred })
        tiles->addTile (plainImage (120, 60, colour), {}, {}, "Tile");

    tiles->layoutTiles();
    return fullWidth (tiles, 30);
}

Component* makeCategoryButton()
{
    auto* button = sized (new CategoryImageListButton(), 50, 50);
    button->setCategories ({ { "Wood", "Woods" } });
    return button;
}

Component* makeComboBox()
{
    auto* row = new SxLabelComboBox ("a", "Blend", nullptr, 200);
    row->addItem ("Multiply", 1);
    row->setSelectedId (1);
    return row;
}

Component* makeStrip (bool popsOut, bool modal)
{
    auto* list = sized (new SxHorizontalMobileImageList(), popsOut ? 50 : 250, popsOut ? 50 : 70);
    list->popOut = popsOut;
    list->modal = modal;
    list->title = "Woods";
    list->setItemSource ("Woods", {});
    list->setColumnCount (3);
    return list;
}
}

ControlMakers everyControl (SxRgbaPixel* c, ColorHistoryAddon* history, ColorHistoryOwner* owner)
{
    // clang-format off
    return {
        { "number", [] { return sized (new EditableNumber ("42", nullptr), 36, 18); } },
        { "fixed number", [] { return sized (new NonEditableNumber ("42", nullptr), 36, 18); } },
        { "combo box", makeComboBox },
        { "swatch", [] { return sized (new SxColorButton ("a", Colours::orange, Colours::white, true), 23, 23); } },
        { "no colour", [] { return sized (new SxTransparencyColorButton ("a"), 23, 23); } },
        { "alpha picker", [] { return sized (new SxTransparentColorPicker ("a", {}, Colours::white, false), 44, 23); } },
        { "alpha panel", [] { return sized (new SxTransparentColorPicker ("a", Colour (0x80FF8000), Colours::black,
                                                                          true), 44, 23); } },
        { "five", [=] { return new SxLabelFiveColorPickers ("a", "Five", c, c + 1, c + 2, c + 3, c + 4, false); } },
        { "six", [=] { return new SxLabelSixColorPickers ("a", "Six", c, c + 1, c + 2, c + 3, c + 4, c + 5, true); } },
        { "seven", [=] { return new SxLabelSevenColorButton ("a", "Seven", c); } },
        { "original", [] { auto* button = sized (new SxOriginalButton ("a"), 30, 30);
                           button->setNormalImageFile ("tool_original");
                           button->setDownImageFile ("tool_original");
                           return button; } },
        { "arrow", [] { return sized (new SxRightArrowThreeImageButton ("a", "More Effects"), 140, 23); } },
        { "one tool", [] { return new SxToolHoldingComponent ("a", "Tool", makeTool ("tool_crop"), nullptr); } },
        { "two tools", [] { return new SxToolHoldingComponent ("a", "Tools", makeTool ("tool_crop"),
                                                               makeTool ("tool_zoom-in")); } },
        { "tiles", makeTiles },
        { "brush", [] { return fullWidth (inPixels (new SxBrushSizeSlider ("a")), 20); } },
        { "brush caption", [] { return inPixels (new SxBrushSizeLabelSlider ("a", nullptr, "Brush Size", true)); } },
        { "brush picture", [] { auto* row = inPixels (new SxBrushImageSizeSlider ("a"));
                                row->setBrushSize (120);
                                return fullWidth (row, 20); } },
        { "pro", [] { return new SxLabelSliderPro ("a", nullptr, "Opacity"); } },
        { "pro brush", [] { auto* row = new SxProBrushSizeSlider ("a", nullptr, "Brush Size");
                            row->setRange (5, 250, 0);
                            return row; } },
        { "dial", [] { return new SxLabelRoundSlider ("a", nullptr, "Angle"); } },
        { "offset", [=] { return new SxLabelSliderColorPickerRoundSlider ("a", nullptr, "Shadow", c, false); } },
        { "offset two", [=] { return new SxLabelSliderDualColorPickerRoundSlider ("a", nullptr, "Bevel", c, c + 1,
                                                                                  false); } },
        { "centred", [] { return new SxNegativeToOneLabelSlider ("a", nullptr, "Cool", "Warm"); } },
        { "hue", [] { return new SxHueSelectionSlider ("a", nullptr, "Hue"); } },
        { "chip two sliders", [=] { return new SxColorChipDualSelectionSlider ("a", nullptr, "Size", "Blur", c,
                                                                               false); } },
        { "two chips", [=] { return new SxTwoColorChipSelectionSlider ("a", nullptr, "Tone", c, c + 1, false); } },
        { "three", [] { return new SxLabelThreeSliders ("a", nullptr, "Width", "Depth", "Fade"); } },
        { "rgb", [] { return fullWidth (new SxRGBSlider ("a", nullptr, {}, false), 44); } },
        { "rgb compact", [] { return fullWidth (new SxRGBSlider ("a", nullptr, {}, true), 34); } },
        { "black white", [] { return new SxBlackAndWhiteButtonSlider ("a", nullptr, "Vignette"); } },
        { "button", [] { return new SxLabelSliderButton ("a", nullptr, "Grain", "New"); } },
        { "category", makeCategoryButton },
        { "list", [] { return new SxLabelImageList ("a", "Wood", "Woods", "Woods", false, false, {}, true, true); } },
        { "list colour", [=] { return new SxLabelImageListWithColorPickerInImageList (
                                   "a", "Wood", "Stain", c, "Woods", "Woods", false, false, {}); } },
        { "lists", [] { return new SxLabelDualImageList ("a", "Front", "Woods", "Fronts", "Back", "Woods", "Backs",
                                                         false, true, "0, 0, 300, 300"); } },
        { "lists colour", [=] { return new SxMobileLabelDualImageListColorPicker (
                                    "a", "Front", "Woods", "Fronts", "Back", "Woods", "Backs", "Stain", c, true, false,
                                    {}); } },
        { "list slider", [] { return new SxLabelImageListSlider ("a", nullptr, "Texture", "Woods", "Woods", false,
                                                                 false, {}, true, true); } },
        { "list compact", [] { return new SxLabelImageListSlider ("a", nullptr, "Texture", "Woods", "Woods", false,
                                                                  false, {}, false, false, true); } },
        { "list several", [] { return new SxLabelMultiSelectionImageListSlider (
                                   "a", nullptr, "Shapes", "Woods", "Woods", false, false, {}, true, true); } },
        { "list slider colour", [=] { return new SxLabelImageListSliderWithColorPickerInImageList (
                                          "a", nullptr, "Paper", "Stain", c, "Woods", "Woods", false, false, {}); } },
        { "list two sliders", [] { return new SxLabelImageListTwoSliders ("a", nullptr, "Size", "Strength", "Woods",
                                                                          "Woods", false); } },
        { "lists slider", [] { return new SxLabelDualImageListSlider ("a", nullptr, "Mix", "Woods", "Fronts", "Woods",
                                                                      "Backs", false); } },
        { "list chip", [=] { return new SxColorChipImageListSlider ("a", nullptr, "Border", c, "Woods", "Woods",
                                                                    false); } },
        { "strip", [] { return makeStrip (false, false); } },
        { "strip pop-out", [] { return makeStrip (true, false); } },
        { "strip modal", [] { return makeStrip (true, true); } },
        { "file", [] { return fullWidth (new FilePropertyComponent (Value ("wood.png"), "File", {}), 25); } },
        { "history", [=] { return new ColorHistoryComponent ("a", history, owner); } },
        { "history picker", [=] { return new SxLabelColorPickerWithColorHistory ("a", "Brush Color", history, c, false,
                                                                                 false); } },
        { "selector", [] { auto* selector = new SxColourSelectorBase (15, 4, 7);
                            return fullWidth (selector, 260); } },
        { "selector pro", [=] { return new SxColorSelectorPro ("a", history, nullptr, c, 10, 4, 7); } },
    };
    // clang-format on
}
