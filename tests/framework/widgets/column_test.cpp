#include "Stage.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxSlider.h"
#include "framework/widgets/panels/SxLayoutComponent.h"
#include "framework/widgets/panels/SxLayoutController.h"
#include "framework/widgets/panels/SxScroller.h"

#include <gtest/gtest.h>

namespace
{
/** A control that counts its refreshes. */
class Probe : public SxComponent
{
public:
    explicit Probe (int height) { setSize (50, height); }
    void updateComponent() override { ++refreshes; }

    int refreshes = 0;
};

/** A scroller of 200 x 100 over content of 180 x 500 that holds one button. */
struct ScrollerTest : testing::Test
{
    ScrollerTest()
    {
        stage.show (scroller, { 10, 10, 200, 100 });
        scroller->setViewedComponent (content, true);
        content->setSize (180, 500);
        content->addAndMakeVisible (button);
        button->setBounds (0, 0, 100, 60);
        content->addMouseListener (scroller, true);
        scroller->dragScrollsHorizontally = false;
    }

    void drag (Component& target, int distance)
    {
        const auto start = stage.main.getLocalPoint (&target, Point<int> (20, 50));
        stage.pressMouse (stage.main, start);
        stage.dragMouse (stage.main, start.translated (0, distance));
        stage.releaseMouse (start.translated (0, distance));
        runFor (10);
    }

    Stage stage;
    SxScroller* scroller = new SxScroller ("scroller");
    SxComponent* content = new SxComponent;
    TextButton* button = new TextButton;
};
}

TEST_F (ScrollerTest, aDragOfMoreThanEightPixelsScrolls)
{
    drag (*button, -8);
    EXPECT_FALSE (scroller->dragged);
    EXPECT_EQ (scroller->getViewPositionY(), 0);

    drag (*button, -9);
    EXPECT_TRUE (scroller->dragged);
    EXPECT_EQ (scroller->getViewPositionY(), 9);

    // Held inside the content, and reset by the next press.
    drag (*button, 40);
    EXPECT_EQ (scroller->getViewPositionY(), 0);
    drag (*button, 0);
    EXPECT_FALSE (scroller->dragged);

    scroller->dragScrollEnabled = false;
    drag (*button, -30);
    EXPECT_EQ (scroller->getViewPositionY(), 0);
}

TEST_F (ScrollerTest, slidersKeepTheirDrags)
{
    auto* slider = new Slider (Slider::LinearVertical, Slider::NoTextBox);
    content->addAndMakeVisible (slider);
    slider->setBounds (0, 0, 60, 90);
    drag (*slider, -30);
    EXPECT_FALSE (scroller->dragged);
    EXPECT_EQ (scroller->getViewPositionY(), 0);
}

TEST_F (ScrollerTest, scrollsAnimatedToExactlyTheTarget)
{
    struct Listener : SxScrollerCallback
    {
        void scrollerVisibleAreaChanged (SxScroller*) override { ++calls; }
        int calls = 0;
    } listener;
    scroller->callback = &listener;

    EXPECT_FALSE (scroller->scrollToAnimated ({ 50, 0 }, false, false));
    EXPECT_FALSE (scroller->scrollToAnimated ({ 0, 200 }, false, true));
    EXPECT_EQ (listener.calls, 0);

    EXPECT_TRUE (scroller->scrollToAnimated ({ 0, 9999 }, false, false));
    EXPECT_EQ (scroller->getViewPositionY(), 0);
    EXPECT_TRUE (waitUntil ([&] { return scroller->getViewPositionY() == 400; }));
    EXPECT_GT (listener.calls, 0);

    EXPECT_TRUE (scroller->scrollToAnimated ({ 0, 0 }, false, false));
    runFor (50);
    delete scroller; // in the middle of the movement
    runFor (60);
}

TEST (LayoutController, placesPanelsWithSpacingMarginAndTheirOwnSpaces)
{
    SxLayoutController controller (10);
    controller.topMargin = 5;
    controller.setSize (300, 400);
    auto *a = new Probe (20), *b = new Probe (20), *c = new Probe (20);
    setRelativeBounds (*c, "12, 0, left + 100, top + 20");

    controller.addPanel (c);
    controller.insertPanelAtTop (a, false);
    controller.insertPanelAfter (b, a, false);
    controller.removePanel (c);
    controller.appendPanel (c, true);
    controller.layoutPanels();

    EXPECT_EQ (a->getBounds(), Rectangle<int> (0, 5, 300, 20));
    EXPECT_EQ (b->getBounds(), Rectangle<int> (0, 35, 300, 20));
    EXPECT_EQ (c->getBounds(), Rectangle<int> (12, 65, 100, 20));
    EXPECT_EQ (controller.contentHeight, 85);

    controller.setPanelTopSpace (b, 7);
    controller.setPanelBottomSpace (b, -4);
    EXPECT_EQ (controller.computeContentHeight (true), 88);
    EXPECT_EQ (b->getY(), 35);

    controller.hiddenPanels = { b };
    controller.applyPanelVisibility (0, true);
    EXPECT_FALSE (b->isVisible());
    EXPECT_EQ (c->getY(), 35);
    EXPECT_EQ (controller.computeContentHeight (true), 55);
    EXPECT_EQ (controller.computeContentHeight (false), 88);

    delete a; // a panel that goes away by itself
    controller.layoutPanels();
    EXPECT_EQ (c->getY(), 5);
}

TEST (LayoutController, combinesPanelsInOneRow)
{
    SxLayoutController controller (10);
    controller.setSize (200, 400);
    auto *left = new Probe (20), *right = new Probe (30);
    controller.combinePanels (left, right, false);
    auto *first = new Probe (20), *second = new Probe (20), *third = new Probe (20);
    controller.combineThreePanels (first, second, third, false);
    controller.layoutPanels();

    EXPECT_EQ (left->getBounds(), Rectangle<int> (0, 0, 95, 20));
    EXPECT_EQ (right->getBounds(), Rectangle<int> (105, 0, 95, 30));
    EXPECT_EQ (first->getRight() + 10, second->getX());
    EXPECT_EQ (third->getRight(), 200);
    EXPECT_EQ (controller.contentHeight, 60);
}

TEST (LayoutColumn, refreshesControlsAsOftenAsTheyAreRegistered)
{
    SxLayoutComponent column (false, true);
    column.setSize (256, 200);
    auto *twice = new Probe (20), *removed = new Probe (20), *deleted = new Probe (20);
    column.addControl (twice, false);
    column.addAndMakeVisible (twice);
    column.addControl (removed, false);
    column.addControl (deleted, false);
    column.layoutControls();

    column.removeControl (removed);
    delete deleted;
    column.clearControls();
    column.updateComponent();
    EXPECT_EQ (twice->refreshes, 2);
    EXPECT_EQ (removed->refreshes, 0);
}

TEST (LayoutColumn, controlsFollowTheColumnsWidth)
{
    SxLayoutComponent column (false, true);
    auto* control = new Probe (20);
    column.addSxComponent (control, false);
    column.layoutControls();

    // Width less 8 for the scroll bar, less 13 inside.
    column.setSize (256, 200);
    EXPECT_EQ (control->getWidth(), 235);
    column.setSize (300, 200);
    EXPECT_EQ (control->getWidth(), 279);
    EXPECT_EQ (column.inner->getHeight(), 35);
}

TEST (LayoutColumn, shrinksSlowlyAndGrowsAtOnce)
{
    Stage stage;
    auto* column = stage.show (new SxLayoutComponent (true, true), { 0, 0, 256, 200 });
    auto *a = new Probe (100), *b = new Probe (300);
    column->addControl (a, false);
    column->addControl (b, false);
    column->layoutControls();
    EXPECT_EQ (column->inner->getHeight(), 10 + 100 + 10 + 300 + 5);

    column->controller->hiddenPanels = { b };
    column->switchLayout (100, true);
    EXPECT_EQ (column->inner->getHeight(), 425);
    EXPECT_TRUE (waitUntil ([&] { return column->inner->getHeight() == 115; }));

    column->controller->hiddenPanels.clear();
    column->switchLayout (100, true);
    EXPECT_EQ (column->inner->getHeight(), 425);
    EXPECT_TRUE (waitUntil ([&] { return b->isVisible() && b->getAlpha() == 1.0f; }));
}

TEST_F (ScrollerTest, aPressThatBecameAScrollClicksNothing)
{
    int clicks = 0;
    button->onClick = [&] { ++clicks; };

    // Only the scroller hears the move: the button would ask where the real pointer is, and let go by itself.
    const auto pressMoveAndRelease = [&] (float distance)
    {
        const Point<float> start (20, 50);
        const auto inMain = stage.main.getLocalPoint (button, start.toInt());
        const auto now = Time::getCurrentTime();
        stage.pressMouse (stage.main, inMain);
        scroller->mouseDrag ({ Desktop::getInstance().getMainMouseSource(),
                               start.translated (0, distance),
                               {},
                               0,
                               0,
                               0,
                               0,
                               0,
                               button,
                               button,
                               now,
                               start,
                               now,
                               1,
                               true });
        stage.releaseMouse (inMain);
        runFor (10);
    };

    pressMoveAndRelease (-3);
    EXPECT_EQ (clicks, 1);
    pressMoveAndRelease (-20);
    EXPECT_EQ (scroller->getViewPositionY(), 20);
    EXPECT_EQ (clicks, 1);
}

TEST (LayoutController, leavesFlaggedPanelsTheirWidthAndHiddenOnesHidden)
{
    SxLayoutController column (0);
    auto *flagged = new Component, *hidden = new Component;
    column.addAndMakeVisible (flagged);
    setRelativeBounds (*flagged, "12, 0, left + 100, top + 30");
    column.appendPanel (flagged, true);
    column.addPanel (hidden);
    column.hiddenPanels.push_back (hidden);
    column.layoutPanels();
    column.setSize (256, 300);

    EXPECT_EQ (flagged->getWidth(), 100);
    EXPECT_FALSE (hidden->isVisible());
}

TEST_F (ScrollerTest, theWheelMayScrollSideways)
{
    content->setSize (500, 80);
    scroller->wheelScrollsHorizontally = true;
    const auto now = Time::getCurrentTime();

    // A turn over the button arrives twice, and counts once.
    for (auto* receiver : std::initializer_list<Component*> { button, scroller })
        scroller->mouseWheelMove ({ Desktop::getInstance().getMainMouseSource(),
                                    {},
                                    {},
                                    0,
                                    0,
                                    0,
                                    0,
                                    0,
                                    receiver,
                                    button,
                                    now,
                                    {},
                                    now,
                                    1,
                                    false },
                                  { 0, -0.5f, false, false, false });

    EXPECT_EQ (scroller->getViewPositionX(), 50);
}

TEST (LayoutColumn, putsControlsInTheirPlacesAndFindsSliders)
{
    SxLayoutComponent column (true, true);
    column.setSize (256, 200);
    auto *a = new Probe (20), *b = new Probe (20), *c = new Probe (20);
    auto* slider = new SxSlider ("size", nullptr);
    slider->setComponentID ("size");
    column.addControl (slider, false);
    column.insertControlBefore (b, slider, false);
    column.addControlAtTop (a, false);
    column.insertControl (c, b, false);
    column.layoutControls();
    column.updateComponent();

    EXPECT_EQ ((std::vector<int> { a->getY(), b->getY(), c->getY(), slider->getY() }),
               (std::vector<int> { 10, 40, 70, 100 }));
    EXPECT_EQ (a->refreshes + b->refreshes + c->refreshes, 3);
    EXPECT_EQ (column.controller->findSliderById ("size"), slider);
    EXPECT_EQ (column.controller->findSliderById ("other"), nullptr);
}
