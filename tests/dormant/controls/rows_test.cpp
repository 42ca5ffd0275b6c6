#include "ControlStage.h"

#include "dormant/controls/brushes/SxBrushSizeComponent.h"
#include "dormant/controls/brushes/SxBrushSizeSlider.h"
#include "dormant/controls/brushes/SxBrushTextureSource.h"
#include "dormant/controls/buttons/SxOriginalButton.h"
#include "dormant/controls/buttons/SxTiledButtons.h"
#include "dormant/controls/fields/EditableNumber.h"
#include "dormant/controls/fields/SxLabelComboBox.h"
#include "dormant/controls/fields/SxTextEditSimpleDialog.h"
#include "dormant/controls/lists/CategoryImageListButton.h"
#include "dormant/controls/lists/SxColorChipImageListSlider.h"
#include "dormant/controls/lists/SxLabelDualImageList.h"
#include "dormant/controls/lists/SxLabelImageListSlider.h"
#include "dormant/controls/lists/SxLabelImageListTwoSliders.h"
#include "dormant/controls/lists/SxLabelImageListWithColorPickerInImageList.h"
#include "dormant/controls/sliders/SliderPainters.h"
#include "dormant/controls/sliders/SxBlackAndWhiteButtonSlider.h"
#include "dormant/controls/sliders/SxColorChipDualSelectionSlider.h"
#include "dormant/controls/sliders/SxHueSelectionSlider.h"
#include "dormant/controls/sliders/SxLabelSliderColorPickerRoundSlider.h"
#include "dormant/controls/sliders/SxLabelSliderDualColorPickerRoundSlider.h"
#include "dormant/controls/sliders/SxLabelSliderPro.h"
#include "dormant/controls/sliders/SxLabelThreeSliders.h"
#include "dormant/controls/sliders/SxRGBSlider.h"
#include "dormant/controls/sliders/SxTwoColorChipSelectionSlider.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"
#include "support/TestView.h"

using Rows = ControlStage;

TEST_F (Rows, aProSliderShowsEveryStepAndTellsOncePerGesture)
{
    float value = 0.5f;
    auto* row = add (new SxLabelSliderPro ("opacity", nullptr, "Opacity"));
    const auto shown = [&] { return row->numberBox->label->getText(); };
    const auto type = [&] (const String& text)
    {
        stage.click (*row->numberBox);
        row->numberBox->editor->setText (text);
        stage.pressKey (KeyPress (KeyPress::returnKey));
        runFor (20);
    };

    row->setModelValue (&value);
    row->addSliderListener (this);
    EXPECT_EQ (shown(), "+0");
    row->setRange (0, 1, 0.01);
    EXPECT_EQ (shown(), "50");

    type ("25");
    EXPECT_EQ (value, 0.25f);
    EXPECT_EQ (takeTold(), "opacity");

    row->setRange (0, 255, 1);
    row->setValue (127.6, dontSendNotification);
    EXPECT_EQ (shown(), "127");

    type ("999");
    EXPECT_EQ (shown(), "255");
    EXPECT_EQ (takeTold(), "opacity");

    drag (*row->slider, { 100, 17 }, { { 80, 17 }, { 40, 17 }, { -10, 17 } });
    EXPECT_EQ (shown(), "0");
    EXPECT_EQ (value, 0.0f);
    EXPECT_EQ (takeTold(), "opacity");

    row->slider->grabKeyboardFocus();
    stage.pressKey (KeyPress (KeyPress::rightKey));
    EXPECT_GT (value, 0.0f);
    EXPECT_EQ (takeTold(), "opacity");
}

TEST_F (Rows, theBrushPreviewFollowsTheZoom)
{
    struct Host : AppHost
    {
        DocumentHost* getDocumentHost() override { return &view; }
        TestView view { 0.5f };
    } host;

    AppHost::setInstance (&host);
    SxBrushSizeComponent preview (120); // 120 x 0.5 x 0.9 - 2 = 52 across
    preview.setSize (150, 150);
    EXPECT_GT (paint (preview).getPixelAt (75 + 25, 75).getAlpha(), 200);
    EXPECT_EQ (paint (preview).getPixelAt (75 + 26, 75).getAlpha(), 0);

    preview.setBrushDiameter (0);
    EXPECT_EQ (paint (preview).getPixelAt (75, 75).getAlpha(), 0);
}

TEST_F (Rows, threeSlidersShareTheWidthAndWorkTogether)
{
    float values[] = { 0.1f, 0.2f, 0.3f };
    auto* row = add (new SxLabelThreeSliders ("crease", nullptr, "A", "B", "C"));
    EXPECT_EQ (row->slider->getBounds(), Rectangle<int> (5, 10, 100, 34));
    EXPECT_EQ (row->secondSlider->getBounds(), Rectangle<int> (105, 10, 95, 34));
    EXPECT_EQ (row->thirdSlider->getBounds(), Rectangle<int> (200, 10, 100, 34));
    EXPECT_EQ (row->thirdCaptionLabel->getX(), 195);

    row->setModelValue (values);
    row->setSecondModelValue (values + 1);
    row->setThirdModelValue (values + 2);
    row->addListenerToAllSliders (this);
    row->updateComponent();
    EXPECT_NEAR (row->thirdSlider->getValue(), 0.3, 1e-6);

    drag (*row->secondSlider, { 40, 17 }, { { 60, 17 }, { 120, 17 } });
    EXPECT_EQ (values[1], 1.0f);
    EXPECT_EQ (values[2], 0.3f);
    EXPECT_EQ (takeTold(), "crease");

    row->setSliderEnabled (false);
    EXPECT_FALSE (row->thirdSlider->isEnabled());
}

TEST_F (Rows, eachChipWritesItsOwnColourWhateverTheRowIsCalled)
{
    auto* row =
        add (new SxLabelSliderDualColorPickerRoundSlider ("color2", nullptr, "Bevel", &colours[0], &colours[1], false));
    row->controlOwner = this;
    row->updateComponent();
    EXPECT_EQ (row->secondColorPicker->getX(), 5 + (295 - 163) + 5 + 54 + 5 + 44 + 5);

    stage.click (*row->colorPicker);
    findAll<ColourSelector> (stage.main).at (0)->setCurrentColour (Colour (30, 90, 220));
    runFor (5);
    EXPECT_EQ (colours[0], blue);
    EXPECT_EQ (colours[1], green);
    EXPECT_EQ (takeTold(), "color2Color");
}

TEST_F (Rows, everyRowWithAChipWritesTheColourItWasLastGivenAndTells)
{
    auto* shadow = add (new SxLabelSliderColorPickerRoundSlider ("shadow", nullptr, "A", &colours[0], false));
    auto* dual = add (new SxColorChipDualSelectionSlider ("dual", nullptr, "A", "B", &colours[0], false));
    auto* two = add (new SxTwoColorChipSelectionSlider ("two", nullptr, "A", &colours[0], &colours[0], false));
    auto* list = add (new SxColorChipImageListSlider ("list", nullptr, "A", &colours[0], "Woods", "Woods", false));
    shadow->colourOwner = dual->colourOwner = two->colourOwner = this;
    list->controlOwner = this;

    for (auto* row : std::vector<ChipSliderRow*> { shadow, dual, two, list })
    {
        SxRgbaPixel bound;
        row->setColourModel (&bound);
        row->colourChanged (row->colorPicker, blue);
        EXPECT_EQ (bound, blue);
        row->setColourModel (&colours[0]);
    }

    two->setSecondColourModel (&colours[3]);
    two->colourChanged (two->secondColorPicker, green);
    EXPECT_EQ (std::pair (colours[0], colours[3]), std::pair (red, green));

    const auto ofBlue = "=" + String::toHexString (blue.getPacked());
    EXPECT_EQ (takeTold(), "shadow" + ofBlue + " dual" + ofBlue + " two" + ofBlue
                               + " listColor two=" + String::toHexString (green.getPacked()));
}

TEST_F (Rows, eachFurtherSliderWritesItsOwnValue)
{
    std::array<float, 5> values {};
    auto* rgb = add (new SxRGBSlider ("rgb", nullptr, {}, false));
    auto* dual = add (new SxColorChipDualSelectionSlider ("dual", nullptr, "A", "B", &colours[0], false));
    auto* list = add (new SxLabelImageListTwoSliders ("list", nullptr, "A", "B", "Woods", "Woods", false));
    rgb->setRedModelValue (&values[0]);
    rgb->setGreenModelValue (&values[1]);
    rgb->setBlueModelValue (&values[2]);
    dual->setSecondModelValue (&values[3]);
    list->setSecondModelValue (&values[4]);
    add (new SxLabelImageListTwoSliders ("bare", nullptr, {}, {}, "Woods", {}, false))->setSecondModelValue (nullptr);

    double value = 0;

    for (auto* slider : { rgb->slider, rgb->greenSlider, rgb->blueSlider, dual->secondSlider, list->secondSlider })
        slider->setValue (value += 0.08, sendNotificationSync);

    EXPECT_EQ (values, (std::array { 0.08f, 0.16f, 0.24f, 0.32f, 0.4f }));

    rgb->setSliderEnabled (false);
    EXPECT_TRUE (! rgb->slider->isEnabled() && rgb->greenSlider->isEnabled());
}

TEST_F (Rows, aTexturedBrushShowsItsSourcesPictureOrElseTheCircle)
{
    struct Source : SxBrushTextureSource
    {
        bool renderPreview (Image& picture, int width, int height, bool optionA, bool optionB) override
        {
            picture = plainImage (width, height, Colours::orange);
            return optionA && ! optionB;
        }
    } source;

    SxBrushSizeSlider row ("size");
    row.textureSource = &source;

    for (const bool hasPicture : { true, false })
    {
        row.textureOptionA = hasPicture;
        const std::unique_ptr<Component> box (row.createPreviewBox (40));
        box->setSize (150, 150);
        EXPECT_EQ (paint (*box).getPixelAt (75, 75), hasPicture ? Colours::orange : Colours::white);
    }
}

TEST_F (Rows, theComboBoxPassesAChoiceOn)
{
    struct Owner : ComboBox::Listener
    {
        void comboBoxChanged (ComboBox* box) override { chosen = box->getText(); }
        String chosen;
    } owner;

    SxLabelComboBox row ("blend", "Blend", &owner, 200);
    row.addItem ("Normal", 1);
    row.addItem ("Multiply", 3);
    row.setSelectedId (1); // the first selection is never reported
    row.comboBox->setSelectedId (3, sendNotificationSync);
    EXPECT_EQ (owner.chosen, "Multiply");
    EXPECT_EQ (row.getSelectedId(), 3);
}

TEST_F (Rows, theColourOfAListKeepsItsAlphaOnceThatIsShown)
{
    SxRgbaPixel stain { 0x40, 1, 2, 3 };
    SxLabelImageListWithColorPickerInImageList row ("a", "Wood", "Stain", &stain, "Woods", "Woods", false, false, {});
    row.setPickerAlphaShown (true);
    ASSERT_NE (row.imageList->colourPicker, nullptr);
    EXPECT_EQ (row.imageList->colourPicker->picker->getColour(), SxRgbaPixel (0x40, 1, 2, 3));

    row.selectItemByName ("yew");
    EXPECT_EQ (row.imageList->listButton->getNormalImage().getPixelAt (4, 4), Colours::sienna);
}

TEST_F (Rows, theHueMarkerPointsAtTheHueOfItsValue)
{
    auto* row = add (new SxHueSelectionSlider ("hue", nullptr, "Hue"));
    const auto strip = paint (*row->slider);

    for (double hue : { 0.0, 1.0 / 3, 0.5, 2.0 / 3, 0.99 })
        EXPECT_NEAR (strip.getPixelAt ((int) row->slider->getPositionOfValue (hue), 24).getHue(), hue, 0.01);
}

TEST_F (Rows, theOtherThumbsAndTheTrackLieAtTheValue)
{
    Slider slider (Slider::LinearHorizontal, Slider::NoTextBox);
    const Rectangle<int> area (10, 0, 100, 40);
    const auto painted = [] (const std::function<void (Graphics&)>& draw)
    {
        Image picture (Image::ARGB, 120, 40, true);
        Graphics g (picture);
        draw (g);
        return picture;
    };

    const auto small =
        painted ([&] (Graphics& g) { drawSmallImageThumb (g, area, 60, Slider::LinearHorizontal, slider); });
    EXPECT_GT (small.getPixelAt (60, 20).getAlpha(), 200);
    EXPECT_EQ (small.getPixelAt (66, 20).getAlpha(), 0);

    const auto large = painted ([&] (Graphics& g) { drawLargeImageThumb (g, area, 60, Slider::LinearHorizontal, 9); });
    EXPECT_GT (large.getPixelAt (66, 20).getAlpha(), 200);
    EXPECT_EQ (large.getPixelAt (72, 20).getAlpha(), 0);

    const auto track = painted ([&] (Graphics& g) { drawBevelledTrack (g, area, 60, slider, 10); });
    EXPECT_NEAR (track.getPixelAt (30, 19).getRed(), 200 - 100 * 3.5 / 8, 8);
    EXPECT_NEAR (track.getPixelAt (90, 19).getRed(), 48, 3);

    slider.setSliderStyle (Slider::LinearVertical);
    const auto upright = painted ([&] (Graphics& g) { drawBevelledTrack (g, area, 20, slider, 10); });
    EXPECT_NEAR (upright.getPixelAt (60, 30).getRed(), 48, 3);
    EXPECT_EQ (upright.getPixelAt (66, 30).getAlpha(), 0);
}

TEST_F (Rows, buttonsBesideASliderReachTheOwner)
{
    auto* row = add (new SxBlackAndWhiteButtonSlider ("edge", nullptr, "Edge"));
    stage.click (findNamed (*row, "edgewhite"));
    row->controlOwner = this;
    stage.click (findNamed (*row, "edgeblack"));
    EXPECT_EQ (takeTold(), "edgeblack");
    EXPECT_TRUE (findAll<Button> (*add (new SxBlackAndWhiteButtonSlider ("bare", nullptr, {}))).empty());
}

TEST_F (Rows, listsShowPicturesFromMemoryOrFromThePack)
{
    const MemoryBlock files[] = { toPng (plainImage (8, 8, Colours::red)), toPng (plainImage (8, 8, Colours::blue)) };
    const void* data[] = { files[0].getData(), files[1].getData() };
    const int sizes[] = { (int) files[0].getSize(), (int) files[1].getSize() };
    const char* names[] = { "red", "blue" };
    const ImageListSource inMemory (2, names, data, sizes);
    const auto shownOn = [] (GenericImageList* list) { return list->listButton->getNormalImage().getPixelAt (4, 4); };

    String chosen ("blue");
    auto* row =
        add (new SxLabelImageListSlider ("a", nullptr, "Texture", inMemory, "Title", false, false, {}, true, true));
    row->selectedNameModel = &chosen;
    row->updateComponent();
    EXPECT_EQ (shownOn (row->imageList), Colours::blue);

    auto* bare = add (new SxLabelImageListSlider ("a", nullptr, {}, inMemory, "Title", false, false, {}, true, true));
    bare->selectedNameModel = &chosen;
    bare->updateComponent();
    EXPECT_EQ (bare->imageList, nullptr);

    auto* dual =
        add (new SxLabelDualImageList ("a", "Front", inMemory, "Fronts", "Back", "Woods", "Backs", false, false, {}));
    dual->selectSecondItemByName ("oak");
    EXPECT_EQ (shownOn (dual->imageList), Colours::red);
    EXPECT_EQ (shownOn (dual->secondImageList), Colours::peru);
    EXPECT_EQ (dual->secondImageList->getName(), "Fronts");
}

TEST_F (Rows, buildingASecondTimeLeavesNothingOfTheFirst)
{
    auto* tiles = stage.show (new SxTiledButtons (true), { 400, 20, 300, 30 });
    auto* category = stage.show (new CategoryImageListButton(), { 400, 60, 50, 50 });

    for (int round = 1; round <= 3; ++round)
    {
        tiles->addTile (plainImage (120, 60, Colours::red), {}, {}, "Tile");
        tiles->layoutTiles();
        category->setCategories ({ { "Wood", round == 3 ? "Missing" : "Woods" } });
        EXPECT_EQ (category->imageButton->getNormalImage().isValid(), round != 3);
    }

    EXPECT_EQ (findAll<Label> (*tiles).size(), 3u);
    EXPECT_EQ (tiles->getNumChildComponents(), 1);
    EXPECT_EQ (tiles->getLocalArea (&findNamed (*tiles, "2"), Rectangle<int> (60, 30)),
               Rectangle<int> (180, 0, 60, 30));
    EXPECT_EQ (category->getNumChildComponents(), 3);
}

TEST_F (Rows, segmentsComeFromAText)
{
    SxLabelSegmentController row ("a", "Side", nullptr, false, false);

    for (const auto& [text, segments] :
         std::map<String, String> { { "a,,b", "a,2,b" }, { "a,b,", "a,b" }, { "a", "a, , " }, { "", " , " } })
    {
        row.setSegmentsFromText (text);
        EXPECT_EQ (row.getSegmentsText(), segments);
    }
}

TEST_F (Rows, theOriginalButtonTellsOfPressAndReleaseWhileEnabled)
{
    auto* button = stage.show (new SxOriginalButton ("originalButton"), { 400, 20, 30, 30 });
    stage.pressMouse (*button, { 5, 5 });
    EXPECT_EQ (stage.reports.size(), 1);
    stage.releaseMouse ({ 405, 25 });
    stage.moveMouse (stage.main, { 5, 5 });
    EXPECT_EQ (stage.reports.size(), 2);

    stage.pressMouse (*button, { 5, 5 });
    stage.dragMouse (*button, { 90, 5 });
    EXPECT_FALSE (button->isDown());
    EXPECT_EQ (stage.reports.size(), 4) << "left while it is held";
    stage.releaseMouse ({ 490, 25 });
    EXPECT_EQ (stage.reports.size(), 5);

    button->setEnabled (false);
    stage.click (*button);
    EXPECT_EQ (stage.reports.size(), 5);
}

TEST_F (Rows, theTextDialogTellsAtOkOnceItStandsStill)
{
    struct Owner : SxTextEditSimpleDialogCallback
    {
        void textEditDone (String text, Component*) override { texts.add (text); }
        StringArray texts;
    } owner;

    for (auto* buttonName : { "SxTextEditSimpleDialogDoneButton", "cancelSxTextEditSimpleDialogDoneButton" })
    {
        const Component::SafePointer<SxTextEditSimpleDialog> dialog (
            new SxTextEditSimpleDialog ("edit", &owner, "Hello", Font (18.0f), true));
        auto& button = findNamed<Button> (*dialog, buttonName);
        dialog->buttonClicked (&button); // too early

        runFor (600);
        EXPECT_EQ (dialog->getBounds(), Rectangle<int> (200, -25, 400, 200));
        stage.pressKey (KeyPress (KeyPress::returnKey));
        stage.pressKey (KeyPress ('x', {}, 'x'));
        stage.click (button);
        EXPECT_EQ (owner.texts, StringArray ("Hello\nx"));
        EXPECT_TRUE (dialog == nullptr || ! dialog->isVisible() || dialog->isCurrentlyModal()); // until it has left
        ASSERT_TRUE (waitUntil ([&] { return dialog == nullptr; }));
    }

    delete new SxTextEditSimpleDialog ("edit", &owner, {}, Font (18.0f), false);
    EXPECT_EQ (Component::getNumCurrentlyModalComponents(), 0);
}
