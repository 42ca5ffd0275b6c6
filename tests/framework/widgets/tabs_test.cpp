#include "Stage.h"

#include "framework/widgets/tabs/SxMainTabComponent.h"
#include "framework/widgets/tabs/SxMainTabController.h"
#include "framework/widgets/tabs/SxMainTabControllerCallback.h"
#include "framework/widgets/tabs/SxTabSegmentButton.h"
#include "framework/widgets/tabs/SxTabSegmentController.h"
#include "framework/widgets/tabs/SxTabTextAnimationComponent.h"

#include <gtest/gtest.h>

namespace
{
/** A tab row over the pages of a layer, as the main component lays them out. */
struct TabsTest : testing::Test, SxMainTabControllerCallback
{
    TabsTest()
    {
        row->centred = false;
        row->owner = controller;
        controller->tabRow = row;
        stage.show (row, { 400, 100, 256, 30 });
        stage.show (controller, { 400, 135, 256, 300 });
    }

    void addPages (int count)
    {
        controller->removeAllTabs();
        controller->pageChosen = [this] (int index) { remembered = index; };

        for (int i = 0; i < count; ++i)
        {
            auto* page = pages.add (new SxMainTabComponent (false, true));
            page->setName ("Page " + String (i));
            page->tabCallback = this;
            controller->addTab (page);
        }

        controller->buildTabRow();
    }

    Button* getTab (int index) { return dynamic_cast<Button*> (row->getChildComponent (0)->getChildComponent (index)); }
    void tabSelected (SxMainTabComponent* page) override { selected.add (page->getName()); }

    Stage stage;
    OwnedArray<SxMainTabComponent> pages;
    SxTabSegmentController* row = new SxTabSegmentController;
    SxMainTabController* controller = new SxMainTabController;
    StringArray selected;
    int remembered = -1;
};
}

TEST_F (TabsTest, aClickShowsThePageAndItsTitleForAWhile)
{
    addPages (3);
    EXPECT_EQ (row->getChildComponent (0)->getWidth(), 114);
    EXPECT_EQ (getTab (0)->getX(), 7);
    EXPECT_EQ (getTab (2)->getX(), 83);
    EXPECT_TRUE (pages[0]->isVisible() && ! pages[2]->isVisible());
    EXPECT_EQ (remembered, -1);

    const auto before = stage.main.getNumChildComponents();
    stage.click (*getTab (2));
    EXPECT_TRUE (pages[2]->isVisible() && ! pages[0]->isVisible());
    EXPECT_EQ (remembered, 2);
    EXPECT_EQ (stage.main.getNumChildComponents(), before + 1);

    stage.click (*getTab (2)); // the selected one takes no clicks
    row->selectTab (5, true, true);
    controller->selectTab (2, true);
    controller->selectTabByPage (pages[1]);
    EXPECT_EQ (selected, StringArray ("Page 0", "Page 2", "Page 1"));
    EXPECT_TRUE (waitUntil ([&] { return stage.main.getNumChildComponents() == before; }));
}

TEST_F (TabsTest, aSinglePageNeedsNoRow)
{
    addPages (1);
    EXPECT_FALSE (row->getChildComponent (0)->isVisible());
    EXPECT_TRUE (pages[0]->isVisible());

    addPages (2); // another layer
    EXPECT_EQ (pages[0]->getParentComponent(), nullptr);
    EXPECT_TRUE (pages[1]->isVisible());
}

TEST_F (TabsTest, theTitleStaysInTheWindow)
{
    auto* target = stage.show (new Component, { 790, 100, 10, 20 });
    SxTabTextAnimationComponent message;
    auto* background = stage.main.getChildComponent (stage.main.getNumChildComponents() - 1);
    message.setText ("A rather long title");
    message.placeAbove (*target, -5);
    EXPECT_EQ (background->getRight(), 800);
    EXPECT_EQ (background->getY(), 71);

    target->setTopLeftPosition (0, 100);
    message.placeAbove (*target, -5);
    EXPECT_EQ (background->getX(), 0);
}
