#include "framework/presets/GenericImageList.h"

#include "framework/presets/ImageListButton.h"
#include "framework/presets/SxLabelImageList.h"
#include "support/TestPack.h"
#include "framework/widgets/Stage.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxCheckboxImageButton.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/panels/SxScroller.h"

#include <gtest/gtest.h>

namespace
{
struct Choices : GenericImageListCallback
{
    void imageListItemSelected (Component* list, int index) override
    {
        indices.push_back (index);

        if (deletesList)
            delete list;
    }

    std::vector<int> indices;
    bool deletesList = false;
};

/** A window with a content pack of five pictures, each as wide as its number from 10. */
struct Pictures : testing::Test
{
    Pictures()
    {
        PropertiesFile::Options options;
        options.millisecondsBeforeSaving = -1;
        stage.settings = std::make_unique<PropertiesFile> (settingsFile.getFile(), options);
    }

    static std::map<String, MemoryBlock> makeEntries()
    {
        std::map<String, MemoryBlock> entries;

        for (int i = 0; i < 5; ++i)
            entries["wood " + String (i) + ".png"] = toPng (plainImage (10 + i, 10, Colours::brown));

        return entries;
    }

    /** A list that slides its panel in. */
    SxLabelImageList* addRow()
    {
        auto* row =
            stage.show (new SxLabelImageList ("woods", "Wood", "Woods", "Wood Choice", false, false, {}, false, true),
                        { 544, 100, 250, 60 });
        row->imageList->callback = &choices;
        return row;
    }

    static bool isParked (const GenericImageList& list) { return list.panel->getParentComponent() == nullptr; }

    TestPack pack { { { "Woods", makeEntries() } } };
    TemporaryFile settingsFile;
    Choices choices;
    Stage stage;
};
} // namespace

TEST_F (Pictures, FillTheGridInColumns)
{
    auto* list = stage.show (new GenericImageList (false, false, {}, false), { 10, 10, 272, 300 });
    list->callback = &choices;
    list->setItemSource ("Woods", {});
    list->setColumnCount (2);

    // (272 - 16) / 2 - 12 = 116 wide with gaps of (272 - 232) / 3 = 13
    ASSERT_EQ (list->itemButtons.size(), 5u);
    EXPECT_EQ (list->itemButtons[1]->getBounds(), Rectangle<int> (142, 5, 116, 116));
    EXPECT_EQ (list->itemButtons[4]->getBounds(), Rectangle<int> (13, 263, 116, 116));
    EXPECT_EQ (list->scroller->getViewedComponent()->getHeight(), 263 + 116 + 13);

    stage.click (*list->itemButtons[3]);
    runFor (20);
    EXPECT_EQ (choices.indices, std::vector<int> { 3 });
    EXPECT_EQ (list->selectionFrame->getPosition(), list->itemButtons[3]->getPosition() - Point<int> (3, 3));

    // found as a file name too; an unknown one is the first
    list->selectItemByName ("C:\\woods\\wood 2.jpg");
    EXPECT_EQ (list->selectedIndex, 2);
    list->selectItemByName ("stone");
    EXPECT_EQ (list->selectedIndex, 0);
    EXPECT_EQ (choices.indices.size(), 1u);
}

TEST_F (Pictures, SlideInAndOutWithTheChoiceReportedAfterwards)
{
    auto& list = *addRow()->imageList;
    EXPECT_EQ (list.listButton->getNormalImage().getWidth(), 10);

    stage.click (*list.listButton);
    EXPECT_TRUE (list.isOpen());
    list.togglePopOut(); // nothing while it moves
    EXPECT_TRUE (list.isOpen());
    ASSERT_TRUE (waitUntil ([&] { return ! list.animator.isAnimating (list.panel); }));
    runFor (20);
    EXPECT_EQ (list.panel->getBounds(), Rectangle<int> (800 - 256, 0, 306, 500));
    EXPECT_TRUE (list.panel->isCurrentlyModal());

    stage.click (*list.itemButtons[4]);
    EXPECT_FALSE (list.isOpen());
    EXPECT_TRUE (choices.indices.empty());
    ASSERT_TRUE (waitUntil ([&] { return ! choices.indices.empty(); }));
    EXPECT_EQ (choices.indices, std::vector<int> { 4 });
    EXPECT_TRUE (isParked (list));
    EXPECT_EQ (list.listButton->getNormalImage().getWidth(), 14);
    EXPECT_EQ (ModalComponentManager::getInstance()->getNumModalComponents(), 0);

    // by Escape, by a click beside it and by its own button it closes without a choice
    for (int way = 0; way < 3; ++way)
    {
        list.togglePopOut();
        ASSERT_TRUE (waitUntil ([&] { return ! list.animator.isAnimating (list.panel); }));

        if (way == 0)
            stage.pressKey (KeyPress (KeyPress::escapeKey));
        else if (way == 1)
            stage.click (stage.main, { 100, 400 });
        else
            stage.click (*list.cancelButton);

        EXPECT_TRUE (waitUntil ([&] { return isParked (list) && ! list.animator.isAnimating (list.panel); })) << way;
        runFor (20);
    }

    EXPECT_EQ (choices.indices.size(), 1u);
}

TEST_F (Pictures, StayOpenWhenTheUserWantsThat)
{
    auto& list = *addRow()->imageList;
    list.togglePopOut();
    ASSERT_TRUE (waitUntil ([&] { return ! list.animator.isAnimating (list.panel); }));
    stage.click (*list.autoCloseCheckbox->boxButton);
    EXPECT_FALSE (stage.settings->getBoolValue ("shouldCloseImageList", true));

    stage.click (*list.itemButtons[1]);
    runFor (20);
    EXPECT_EQ (choices.indices, std::vector<int> { 1 });
    EXPECT_TRUE (list.isOpen());
    list.closeImageListPopup();
    EXPECT_TRUE (isParked (list));
    EXPECT_EQ (ModalComponentManager::getInstance()->getNumModalComponents(), 0);
}

TEST_F (Pictures, OpenInACallOutBox)
{
    auto* list =
        stage.show (new GenericImageList (false, true, "0, 0, left + 300, top + 200", false), { 300, 20, 50, 50 });
    list->popOut = true;
    list->callback = &choices;
    list->setItemSource ("Woods", {});
    list->setColumnCount (3);

    stage.click (*list->listButton);
    ASSERT_NE (list->callOutBox, nullptr);
    runFor (250); // the toolkit's box does not take the click that opened it
    stage.click (*list->itemButtons[2]);
    runFor (20);
    EXPECT_EQ (list->callOutBox, nullptr);
    EXPECT_EQ (choices.indices, std::vector<int> { 2 });
}

// An owner may build its controls anew, and with them the list, when it hears of a choice.
TEST_F (Pictures, MayBeDeletedInTheReport)
{
    choices.deletesList = true;
    const Component::SafePointer<GenericImageList> list (addRow()->imageList);
    list->togglePopOut();
    ASSERT_TRUE (waitUntil ([&] { return ! list->animator.isAnimating (list->panel); }));
    const Component::SafePointer<Component> panel (list->panel);
    stage.click (*list->itemButtons[1]);
    ASSERT_TRUE (waitUntil ([&] { return list == nullptr; }));
    EXPECT_EQ (panel, nullptr);
    EXPECT_EQ (ModalComponentManager::getInstance()->getNumModalComponents(), 0);
}

TEST_F (Pictures, ShowThemselvesEnlargedOneAtATime)
{
    const auto countBoxes = [&]
    {
        int boxes = 0;

        for (auto* child : stage.main.getChildren())
            boxes += dynamic_cast<SxCallOutBox*> (child) != nullptr;

        return boxes;
    };

    auto* first = stage.show (new ImageListButton ("0"), { 20, 400, 40, 40 });
    auto* second = stage.show (new ImageListButton ("1"), { 60, 400, 40, 40 });
    stage.moveMouse (*first, { 10, 10 });
    EXPECT_EQ (countBoxes(), 1);
    stage.moveMouse (*second, { 10, 10 });
    EXPECT_EQ (countBoxes(), 1);
    stage.click (*second);
    EXPECT_EQ (countBoxes(), 0);
    stage.moveMouse (*first, { 10, 10 });
    delete first;
    EXPECT_EQ (countBoxes(), 0);
}

TEST (FolderPictures, AreFoundAtAnyDepthAndInAnyCase)
{
    const auto folder = File::getSpecialLocation (File::currentExecutableFile).getSiblingFile ("folder pictures");

    for (auto* name : { "a.JPG", "deep/b.jpg", "c.png" })
        folder.getChildFile (name).create();

    EXPECT_EQ (GenericImageList::findFolderPictures ("folder pictures").size(), 2);
    folder.deleteRecursively();
    EXPECT_TRUE (GenericImageList::findFolderPictures ("folder pictures").isEmpty());
}

TEST_F (Pictures, StandInAFrameAndAreReadAgainOnRequest)
{
    auto* list = stage.show (new GenericImageList (false, false, {}, true), { 10, 10, 272, 400 });
    int cancellations = 0;
    list->cancelHandler = [&] (Button*) { ++cancellations; };
    list->setItemSource ("Woods", {});
    list->setColumnCount (2);
    EXPECT_EQ (list->scroller->getBounds(), Rectangle<int> (0, 30, 270, 400 - 73 - 30));

    const TestPack other ({ { "Woods", { { "wood 0.png", toPng (plainImage (33, 10, Colours::brown)) } } } });
    list->reloadItems();
    ASSERT_EQ (list->itemButtons.size(), 1u);
    EXPECT_EQ (list->getItemImage (0).getWidth(), 33);

    const auto numChildren = list->getNumChildComponents();
    list->reloadItems();
    EXPECT_EQ (list->getNumChildComponents(), numChildren);

    stage.click (*list->cancelButton);
    EXPECT_EQ (cancellations, 1);
}
