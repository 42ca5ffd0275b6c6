#include "ControlStage.h"

#include "dormant/controls/colour/SxColorButton.h"
#include "dormant/controls/colour/SxColourSelectorBase.h"
#include "dormant/controls/colour/SxLabelFiveColorPickers.h"
#include "dormant/controls/colour/SxLabelSevenColorButton.h"
#include "dormant/controls/colour/SxTransparentColorPicker.h"
#include "dormant/controls/palettes/ColorHistoryComponent.h"
#include "dormant/controls/palettes/ColorHistoryOwner.h"
#include "dormant/controls/palettes/PaletteFiles.h"
#include "dormant/controls/palettes/SxColorPaletteList.h"
#include "dormant/controls/palettes/SxColorSelectorPro.h"
#include "dormant/controls/palettes/SxLabelColorPickerWithColorHistory.h"
#include "dormant/controls/sliders/SxLabelSliderPro.h"
#include "framework/image/ImageDecoder.h"
#include "framework/widgets/dialogs/SxNamingDialog.h"
#include "framework/widgets/fields/SxLabel.h"
#include "support/FullDisk.h"

using Swatches = ControlStage;

TEST_F (Swatches, changeTheirShadeAndEdgeUnderTheMouse)
{
    SxColorButton button ("a", Colour (200, 30, 120), Colours::black, true);
    button.setSize (20, 20);

    for (const auto& [state, fill, edge] : { std::tuple (Button::buttonNormal, Colour (200, 30, 120), Colours::black),
                                             std::tuple (Button::buttonOver, Colour (160, 120, 170), Colours::white),
                                             std::tuple (Button::buttonDown, Colour (110, 120, 120), Colours::white) })
    {
        button.setState (state);
        EXPECT_EQ (paint (button).getPixelAt (10, 10), fill);
        EXPECT_EQ (paint (button).getPixelAt (0, 10), edge);
    }

    button.edgeColour = {};
    EXPECT_TRUE (paint (button).getPixelAt (10, 10).isTransparent());
}

TEST_F (Swatches, spreadOverTheirRowAndTellOfChangesOnly)
{
    auto* c = colours.data();
    auto* five = add (new SxLabelFiveColorPickers ("ink", "Inks", c, c + 1, c + 2, c + 3, c + 4, false));
    five->setName ("five");
    five->owner = this;
    EXPECT_EQ (five->swatches[4]->getX(), 11 + 4 * (22 + (290 - 125) / 4));

    five->colourChanged (five->swatches[1], green);
    five->colourChanged (five->swatches[3], blue);
    EXPECT_EQ (colours[3], blue);
    EXPECT_EQ (takeTold(), "five");

    auto* seven = add (new SxLabelSevenColorButton ("ink", "Inks", c));
    seven->owner = this;
    stage.click (*seven->swatches[3]);
    EXPECT_EQ (takeTold(), "ink3");
}

TEST_F (Swatches, aTransparentPickerKeepsItsAlphaWhenItCloses)
{
    for (bool panelMode : { false, true })
    {
        auto* picker = stage.show (new SxTransparentColorPicker ("p", Colours::red, Colours::white, panelMode),
                                   { 400, panelMode ? 20 : 60, 40, 20 });
        picker->callback = this;
        stage.click (*picker);
        findNamed<Slider> (stage.main, "Alpha").setValue (0x40, sendNotificationSync);
        runFor (5);
        EXPECT_EQ (takeTold(), "p=ff40");

        stage.pressKey (KeyPress (KeyPress::escapeKey));
        EXPECT_EQ (takeTold(), "p=ff40");
        EXPECT_TRUE (findAll<ColourSelector> (stage.main).empty());

        // The same when the picker itself has the keyboard.
        stage.click (*picker);
        ASSERT_FALSE (findAll<ColourSelector> (stage.main).empty());
        EXPECT_TRUE (static_cast<Component*> (picker)->keyPressed (KeyPress (KeyPress::escapeKey)));
        EXPECT_EQ (takeTold(), "p=ff40");
        EXPECT_TRUE (findAll<ColourSelector> (stage.main).empty());

        EXPECT_FALSE (static_cast<Component*> (picker)->keyPressed (KeyPress (KeyPress::escapeKey)));
        EXPECT_TRUE (findAll<ColourSelector> (stage.main).empty()) << "Escape never opens it";
    }
}

TEST_F (Swatches, theSelectorTellsAtTheEndOfAGestureUnlessItAlwaysDoes)
{
    struct Counter : ChangeListener
    {
        void changeListenerCallback (ChangeBroadcaster*) override { ++count; }
        int count = 0;
    } messages;

    auto* selector = stage.show (new SxColourSelectorBase (14, 4, 7), { 400, 20, 256, 260 });
    selector->addChangeListener (&messages);
    selector->setCurrentColour (Colour (0x80102030), false);
    EXPECT_EQ (selector->getCurrentColour(), Colour (0xFF102030));

    auto& redSlider = findNamed<Slider> (*selector, "red");
    EXPECT_EQ (redSlider.getTextFromValue (redSlider.getValue()), "16");
    EXPECT_EQ (redSlider.getValueFromText (" +128"), 128.0);

    drag (*selector, { 236, 20 }, { { 236, 7 + 144 / 3 } }); // the hue strip
    drag (*selector, { 80, 80 }, { { 100, 60 }, { 120, 40 }, { 300, -10 } });
    EXPECT_EQ (selector->getCurrentColour(), Colour (0xFF00FF00));
    EXPECT_EQ (messages.count, 2);

    selector->alwaysNotify = true;
    selector->setCurrentColour (Colour (0xFF00FF00), true);
    runFor (5);
    EXPECT_EQ (messages.count, 2);
    drag (*selector, { 80, 80 }, { { 100, 60 }, { 120, 40 } });
    EXPECT_EQ (messages.count, 5);
    selector->removeChangeListener (&messages);
}

TEST_F (Swatches, ofTheSelectorTakeAndGiveColoursThroughTheirMenu)
{
    struct Selector : SxColourSelectorBase
    {
        using SxColourSelectorBase::SxColourSelectorBase;
        int getNumSwatches() const override { return (int) swatches.size(); }
        Colour getSwatchColour (int index) const override { return swatches[(size_t) index]; }
        void setSwatchColour (int index, const Colour& newColour) override { swatches[(size_t) index] = newColour; }
        std::vector<Colour> swatches { 9, Colours::teal };
    };

    auto* selector = stage.show (new Selector (0, 4, 7), { 400, 20, 256, 100 });
    const auto choose = [&] (int swatch, int item)
    {
        stage.click (*selector->getChildComponent (swatch));
        Component::getCurrentlyModalComponent()->exitModalState (item);
        runFor (20);
    };

    EXPECT_EQ (selector->getChildComponent (8)->getBounds(), Rectangle<int> (10, 4 + 4 + 22 + 2, 26, 18));
    choose (8, 2);
    EXPECT_EQ (selector->swatches[8], Colours::white);
    choose (0, 1);
    EXPECT_EQ (selector->getCurrentColour(), Colours::teal);
}

TEST_F (Swatches, theProSelectorKeepsChipsRowsAndColourTogether)
{
    history.setColours ({ green, blue });
    auto* pro = add (new SxColorSelectorPro ("pro", &history, this, &colours[0], 10, 4, 7));
    stage.click (*pro->chipButtons[5]); // empty
    runFor (5);
    EXPECT_EQ (takeTold(), "");

    stage.click (*pro->chipButtons[1]);
    runFor (5);
    EXPECT_EQ (colours[0], blue);
    EXPECT_EQ (pro->blueSlider->slider->getValue(), 220.0);
    EXPECT_EQ (takeTold(), "pro pro");
    EXPECT_TRUE (pro->removeColorButton->isEnabled());

    drag (*pro->redSlider->slider, { 60, 15 }, { { 100, 15 }, { 250, 15 } });
    EXPECT_EQ (colours[0], SxRgbaPixel (255, 255, 90, 220));
    EXPECT_EQ (takeTold(), "pro");
    EXPECT_FALSE (pro->removeColorButton->isEnabled());

    stage.click (*pro->addColorButton);
    EXPECT_EQ (pro->chipButtons[0]->colour, Colour (255, 90, 220));
    stage.click (*pro->removeColorButton);
    EXPECT_EQ (pro->chipButtons[0]->colour, Colour (40, 160, 70));
}

TEST_F (Swatches, theHistoryLeavesItsButtonsToTheOwnerAndItsMenuOpensListAndDialog)
{
    struct Owner : ColorHistoryOwner
    {
        void addCurrentColour() override { heard << "add;"; }
        void removeCurrentColour (Component*) override { heard << "remove;"; }
        void colourChosen (SxRgbaPixel colour) override { heard << (int) colour.red << ";"; }
        String heard;
    } owner;

    history.setColours ({ green, blue });
    auto* row = add (new ColorHistoryComponent ("history", &history, &owner));

    for (auto* button : std::vector<Button*> { row->addColorButton, row->chipButtons[1], row->removeColorButton })
        row->buttonClicked (button);

    EXPECT_EQ (owner.heard, "add;30;remove;");

    for (const int item : { 0, 1, 0, 1 })
        row->popoverItemChosen (nullptr, item);

    EXPECT_EQ (findAll<SxColorPaletteList> (stage.main).size(), 1u);
    EXPECT_EQ (findAll<SxNamingDialog> (stage.main).size(), 1u);
    delete row;
    EXPECT_EQ (Component::getNumCurrentlyModalComponents(), 0);
}

namespace
{
struct Palettes : ControlStage
{
    Palettes() { picker->controlCallback = this; }

    void save (const String& name, std::vector<SxRgbaPixel> entries)
    {
        history.setColours (std::move (entries));
        ASSERT_TRUE (picker->savePalette (name));
    }

    Component::SafePointer<SxColorPaletteList> openList()
    {
        stage.click (findNamed (*picker, "loadButton"));
        auto* list = findAll<SxColorPaletteList> (stage.main).at (0);
        runFor (500);
        return list;
    }

    static String listFolder()
    {
        StringArray names;

        for (const auto& file : getPaletteFolder().findChildFiles (File::findFilesAndDirectories, true))
            names.add (file.getFileName());

        names.sort (false);
        return names.joinIntoString (" ");
    }

    SxLabelColorPickerWithColorHistory* picker =
        add (new SxLabelColorPickerWithColorHistory ("ink", "Ink", &history, &colours[0], false, false));
};
} // namespace

TEST_F (Palettes, coloursAreAddedPickedRemovedAndReset)
{
    stage.click (*picker->addColorButton);
    picker->colourChanged (nullptr, red); // the same
    picker->colourChanged (nullptr, green);
    EXPECT_FALSE (picker->removeColorButton->isEnabled());
    stage.click (*picker->addColorButton);
    stage.click (*picker->chipButtons[2]); // empty
    EXPECT_EQ (takeTold(), "ink ink ink");

    stage.click (*picker->chipButtons[1]);
    stage.click (*picker->addColorButton); // there already
    EXPECT_EQ (colours[0], red);
    EXPECT_EQ (picker->chipMarker->getBounds(), Rectangle<int> (33, 89, 22, 22));

    stage.click (*picker->removeColorButton);
    EXPECT_EQ (history.getColours()[1].alpha, 0);
    EXPECT_EQ (picker->chipMarker->getAlpha(), 0.0f);

    for (int confirmed : { 0, 1 })
    {
        stage.click (findNamed (*picker, "resetToolButton"));
        Component::getCurrentlyModalComponent()->exitModalState (confirmed);
        runFor (20);
        EXPECT_EQ (picker->paletteLabel->isVisible(), confirmed == 0);
        EXPECT_EQ (picker->chipButtons[0]->edgeColour.isOpaque(), confirmed == 0);
    }
}

TEST_F (Palettes, aFinishedSelectorClosesThePickersPopUp)
{
    stage.click (*picker->picker);
    ASSERT_FALSE (findAll<ColourSelector> (stage.main).empty());
    picker->colourSelectorFinished();
    EXPECT_TRUE (waitUntil ([&] { return findAll<ColourSelector> (stage.main).empty(); }));
}

TEST_F (Palettes, areSavedByNameAndLoadedFromTheList)
{
    save ("Hidden", { blue });
    getPaletteFolder().getChildFile ("Hidden.jpg").deleteFile();
    history.setColours ({ red, green });

    stage.click (findNamed (*picker, "saveButton"));
    findNamed<TextEditor> (stage.main, "presetNameBox").setText ("Meadow");
    stage.pressKey (KeyPress (KeyPress::returnKey));
    ASSERT_TRUE (waitUntil ([&] { return takeTold() == "ink"; }));

    const auto picture = decodeImage (getPaletteFolder().getChildFile ("Meadow.jpg"));
    EXPECT_EQ (picture.getBounds(), Rectangle<int> (200, 200));
    EXPECT_NEAR (picture.getPixelAt (60, 15).getGreen(), green.green, 6);

    history.clear();
    takeTold();
    const auto list = openList();
    ASSERT_EQ (list->pictureButtons.size(), 1u);
    stage.click (*list->pictureButtons[0]);
    EXPECT_EQ (takeTold(), "ink");
    EXPECT_EQ (picker->paletteLabel->getText(), "Color Palette : Meadow");
    EXPECT_EQ (history.getColours()[1], green);
    EXPECT_TRUE (waitUntil ([&] { return list == nullptr; }));
}

TEST_F (Palettes, deletingTakesThoseThatWereClicked)
{
    for (auto* name : { "b", "c", "d" })
        save (name, { red });

    const auto list = openList();
    save ("a", { red });
    list->buttonClicked (list->deleteButtons[0]);
    list->buttonClicked (list->deleteButtons[1]);
    EXPECT_EQ (listFolder(), "a.jpg a.vnzk d.jpg d.vnzk");
    EXPECT_TRUE (waitUntil ([&] { return list->pictureButtons.size() == 2; }));

    stage.click (stage.main, { 10, 480 });
    EXPECT_TRUE (waitUntil ([&] { return list == nullptr; }));

    const auto openedAgain = openList();
    stage.pressKey (KeyPress (KeyPress::escapeKey));
    EXPECT_TRUE (waitUntil ([&] { return openedAgain == nullptr; }));
}

TEST_F (Palettes, stayInTheirFolderWhateverTheName)
{
    for (auto* name : { "one", "one.vnzk", "one.txt", "../one", "/one", "~", "" })
        save (name, { red });

    EXPECT_EQ (listFolder(), "Untitled.jpg Untitled.vnzk one.jpg one.vnzk ~.jpg ~.vnzk");
}

TEST_F (Palettes, savedOnAFullDiskLeaveTheOldOne)
{
    save ("one", { red });
    const auto file = listPaletteFiles()[0];
    MemoryBlock oldPicture;
    getPalettePicture (file).loadFileAsData (oldPicture);
    ASSERT_LT (oldPicture.getSize() * 2, (size_t) file.getSize());
    history.setColours ({ blue });

    // Room for nothing, and for the picture only.
    for (auto room : { (int64) 0, file.getSize() - 100 })
    {
        {
            const FullDisk disk ((rlim_t) room);
            picker->nameEntered ("one", nullptr);
        }

        MemoryBlock picture;
        getPalettePicture (file).loadFileAsData (picture);
        EXPECT_EQ (picture, oldPicture);
        EXPECT_EQ (readPaletteColours (file).at (0), red);
        EXPECT_EQ (listFolder(), "one.jpg one.vnzk");
        EXPECT_EQ (takeTold(), "");
    }
}

TEST_F (Palettes, fromDamagedFilesDoNoHarm)
{
    const auto read = [&] (const String& text)
    {
        const auto file = folder.getChildFile ("test.vnzk");
        file.create();
        file.replaceWithText (text);
        return readPaletteColours (file);
    };
    const auto with = [&] (const String& key, const String& value)
    { return read ("<plist><dict><key>" + key + "</key><string>" + value + "</string></dict></plist>"); };

    EXPECT_TRUE (read ("<plist><dict><key>tot").empty());
    EXPECT_TRUE (with ("totalColors", "-5").empty());
    EXPECT_EQ (with ("totalColors", "2000000000").size(), 1024u);
    EXPECT_EQ (with ("ColorRed0", "300").size(), 27u);
    EXPECT_EQ (with ("ColorRed0", "300")[0], SxRgbaPixel (255, 44, 255, 255));
}
