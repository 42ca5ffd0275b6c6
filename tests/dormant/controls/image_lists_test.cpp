#include "dormant/controls/lists/MultiSelectionImageList.h"
#include "dormant/controls/lists/SxColorPickerImageList.h"
#include "dormant/controls/lists/SxHorizontalMobileImageList.h"
#include "framework/widgets/Stage.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/panels/SxPanelComponent.h"
#include "framework/widgets/panels/SxScroller.h"
#include "support/TestPack.h"

#include <gtest/gtest.h>

namespace
{
struct ImageLists : testing::Test, GenericImageListCallback
{
    template <class List>
    List* open (List* list)
    {
        stage.show (list, { 300, 20, 50, 50 });
        list->popOut = true;
        list->callback = this;
        list->setItemSource ("Timbers", {});
        list->setColumnCount (3);
        stage.click (*list->listButton);
        waitUntil ([=] { return ! list->animator.isAnyAnimating(); });
        return list;
    }

    void imageListItemSelected (Component*, int index) override { reported.push_back (index); }

    // Lists cache their pictures by name, beyond the life of a pack: no other test may use this group's name.
    const MemoryBlock picture = toPng (plainImage (10, 10, Colours::brown));
    TestPack pack { { { "Timbers", { { "ash.png", picture }, { "elm.png", picture }, { "oak.png", picture } } } } };
    std::vector<int> reported;
    SxRgbaPixel colour { 255, 1, 2, 3 };
    Stage stage;
};
}

TEST_F (ImageLists, ASecondClickTakesAnItemOutOfTheSelection)
{
    auto* list = open (new MultiSelectionImageList ({}, false, false, {}));

    for (size_t item : { 2, 0, 1, 0 })
        stage.click (*list->itemButtons[item]);

    runFor (20);
    EXPECT_EQ (list->selectedNames, StringArray ("oak", "elm"));

    const auto isMarked = [&] (size_t item)
    {
        const auto& button = *list->itemButtons[item];
        const auto& around = button.getParentComponent()->getChildren();
        return std::any_of (around.begin(), around.end(),
                            [&] (auto* c)
                            { return c->isVisible() && c->getBounds() == button.getBounds().expanded (3); });
    };

    EXPECT_TRUE (! isMarked (0) && isMarked (1) && isMarked (2));

    list->close();
    waitUntil ([=] { return ! list->animator.isAnyAnimating() && ! list->panel->isCurrentlyModal (false); });
    list->selectedNames = { "ash" }; // as an owner restores it
    stage.click (*list->listButton);
    EXPECT_TRUE (isMarked (0) && ! isMarked (1) && ! isMarked (2));
    EXPECT_TRUE (list->isOpen());
    EXPECT_TRUE (reported.empty());
    EXPECT_EQ (list->autoCloseCheckbox, nullptr);
}

TEST_F (ImageLists, AListWithAColourReportsEveryClosing)
{
    for (bool modal : { false, true })
    {
        auto* list = open (new SxColorPickerImageList ({}, "Tint", &colour, false, modal, "0, 0, 300, 300"));
        list->selectItem (1);
        EXPECT_TRUE (list->colourPicker->isShowing());
        EXPECT_LE (list->colourPicker->getY() + 27, list->scroller->getY());

        reported.clear();
        stage.click (stage.main, { 5, 490 });
        EXPECT_TRUE (waitUntil ([&] { return reported == std::vector<int> { 1 }; }));
        EXPECT_FALSE (list->isOpen());
        delete list;
    }
}

TEST_F (ImageLists, TheStripOpensAlongTheBottomAndClosesOnAChoice)
{
    auto* list = open (new SxHorizontalMobileImageList());
    EXPECT_EQ (list->panel->getBounds(), Rectangle<int> (0, 370, 800, 120));

    // 120 - 32 - 20 = 68 and a shadow of 8, with gaps of 15
    EXPECT_EQ (list->itemButtons[2]->getBounds(), Rectangle<int> (181, 5, 76, 76));

    stage.click (*list->itemButtons[2]);
    EXPECT_FALSE (list->panel->isShowing() || list->panel->isCurrentlyModal());
    EXPECT_TRUE (waitUntil ([&] { return reported == std::vector<int> { 2 }; }));

    stage.click (*list->listButton);
    EXPECT_TRUE (list->panel->isShowing());
    stage.click (*list->cancelButton);
    EXPECT_FALSE (list->isOpen());

    stage.click (*list->listButton);
    stage.pressKey (KeyPress (KeyPress::escapeKey));
    EXPECT_FALSE (list->isOpen());
}

TEST_F (ImageLists, AStripOfTwoRowsShowsAllItsPictures)
{
    for (const bool modal : { false, true })
    {
        auto* strip = new SxHorizontalMobileImageList();
        strip->rowCount = 2;
        strip->modal = modal;
        auto* list = open (strip);
        ASSERT_EQ (list->itemButtons.size(), 3u);
        Component* const scroller = list->scroller;

        for (auto* button : list->itemButtons)
            for (const Component* around : { scroller, scroller->getParentComponent() })
                EXPECT_TRUE (around->getScreenBounds().contains (button->getScreenBounds())) << modal;

        EXPECT_EQ (list->itemButtons[1]->getY(), list->itemButtons[0]->getY()) << "two and one";
        delete list;
    }
}

TEST_F (ImageLists, TheModalStripFillsTheWindowButForItsCallOut)
{
    auto* list = new SxHorizontalMobileImageList();
    list->modal = true;
    open (list);
    EXPECT_EQ (list->modalContainer->getLocalBounds(), Rectangle<int> (800 - 60, 500 - 60));
    EXPECT_TRUE (list->itemButtons.at (0)->isShowing());
}
