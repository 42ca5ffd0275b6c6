#include "dormant/controls/sliders/SxOffsetControl.h"

#include "dormant/controls/sliders/OffsetControlPopupDisplayComponent.h"
#include "framework/widgets/Stage.h"

#include <gtest/gtest.h>

namespace
{
constexpr float quarterTurn = 1.5707964f;

/** A circle of radius 40 around (50, 50), with a thumb of 20. */
struct OffsetControl : testing::Test
{
    OffsetControl()
    {
        control->thumbImage = Image (Image::ARGB, 40, 40, true);
        control->setAngleTarget (&angle);
        control->setDistanceTarget (&distance);
        control->listener = &stage;
    }

    float angle = 0, distance = 0;
    Stage stage;
    SxOffsetControl* control = stage.show (new SxOffsetControl ("offset"), { 200, 200, 100, 100 });
};
}

TEST_F (OffsetControl, FollowsTheMouseUpToTheCircleAndReportsOnRelease)
{
    stage.pressMouse (*control, { 50, 70 });
    EXPECT_NEAR (angle, quarterTurn, 1e-5);
    EXPECT_NEAR (distance, 0.5, 1e-5);

    stage.dragMouse (*control, { 50, -100 });
    EXPECT_NEAR (angle, -quarterTurn, 1e-5);
    EXPECT_EQ (distance, 1);
    EXPECT_NEAR (control->thumbPosition.x, 40, 1e-3);
    EXPECT_NEAR (control->thumbPosition.y, 0, 1e-3);
    EXPECT_TRUE (stage.reports.isEmpty());

    stage.releaseMouse ({ 250, 100 });
    EXPECT_EQ (stage.reports, StringArray ("offset"));

    angle = 0;
    distance = 0.25f;
    control->updateComponent();
    EXPECT_NEAR (control->thumbPosition.x, 50, 1e-3);
    EXPECT_NEAR (control->thumbPosition.y, 40, 1e-3);
}

TEST_F (OffsetControl, PicksADirectionAloneAndShowsItInDegrees)
{
    control->angleOnly = control->showPopup = true;
    control->popupParent = &stage.main;
    stage.pressMouse (*control, { 50, 50 });
    EXPECT_EQ (distance, 1);
    EXPECT_NEAR (control->thumbPosition.x, 80, 1e-3);

    const std::pair<Point<int>, const char*> directions[] = {
        { { 50, 45 }, "0" }, { { 55, 50 }, "90" }, { { 50, 55 }, "180" }, { { 45, 50 }, "270" }, { { 45, 45 }, "315" }
    };

    for (auto& [position, degrees] : directions)
    {
        stage.dragMouse (*control, position);
        EXPECT_EQ (control->popup->getText(), degrees);
    }

    stage.releaseMouse ({ 245, 245 });
    EXPECT_EQ (control->popup, nullptr);
}
