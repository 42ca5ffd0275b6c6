#include "support/EventLoop.h"
#include "support/TestView.h"
#include "framework/tools/CropController.h"
#include "framework/tools/SxInfoWizardController.h"
#include "framework/tools/SxTabController.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

#include <gtest/gtest.h>

namespace
{
void click (Component& parent, const String& name)
{
    for (auto* child : parent.getChildren())
        if (child->getName() == name)
            dynamic_cast<Button*> (child)->triggerClick();

    runFor (30);
}
}

TEST (CropPanel, GivesTheChosenPart)
{
    TestView view (0.5f, { 20, 10 }, { 400, 300 });
    SxRect chosen = kUnsetRect;
    Component::SafePointer<CropController> crop = new CropController (view, [&] (SxRect area) { chosen = area; });
    EXPECT_EQ (crop->getArea(), SxRect (0, 0, 399, 299));

    const auto drag = [&] (Point<float> from, Point<float> to)
    {
        crop->mouseDown (view.event (from));
        crop->mouseDrag (view.event (to));
    };

    drag (view.at (400, 300), view.at (200, 100));
    drag (view.at (100, 50), view.at (160, 90));
    EXPECT_EQ (crop->getArea(), SxRect (60, 40, 259, 139));
    drag (view.at (160, 90), view.at (900, 900)); // the picture's edge stops it
    EXPECT_EQ (crop->getArea(), SxRect (200, 200, 399, 299));

    crop->setArea ({ 10, 10, 16, 100 });
    EXPECT_FALSE (crop->applyButton->isEnabled());
    crop->setArea ({ 10, 10, 17, 17 });
    click (*crop, "applyButton");
    EXPECT_EQ (crop.getComponent(), nullptr);
    EXPECT_EQ (chosen, SxRect (10, 10, 17, 17));

    SxImageRgbaBytes picture (40, 30);
    picture.fill ({ 255, 1, 2, 3 });
    const auto part = croppedPicture (picture, chosen, false);
    EXPECT_EQ (part->width, 8);
    EXPECT_EQ (part->getPixel (7, 7).alpha, 255);
    const auto hidden = croppedPicture (picture, chosen, true);
    EXPECT_EQ (hidden->width, 40);
    EXPECT_EQ (hidden->getPixel (17, 17).alpha, 255);
    EXPECT_EQ (hidden->getPixel (18, 17).alpha, 0);
}

TEST (Tips, ShowUntilTheUserSwitchesThemOff)
{
    struct Host : AppHost
    {
        Host() { setInstance (this); }
        Component* getMainComponent() override { return &main; }
        PropertiesFile* getUserSettings() override { return &settings; }

        Component main;
        TemporaryFile file;
        PropertiesFile settings { file.getFile(), {} };
    };

    Host host;
    host.main.setSize (800, 600);
    const std::vector<Image> pictures { Image (Image::RGB, 300, 200, true), Image (Image::RGB, 300, 200, true) };
    const auto open = [&] (bool forced)
    {
        new SxInfoWizardController (pictures, "Tips", forced, "Tips", { 300, 200 });
        runFor (30);
        return host.main.getNumChildComponents();
    };

    ASSERT_EQ (open (false), 1);
    auto& panel = *host.main.getChildComponent (0);

    for (auto* child : panel.getChildren())
        if (auto* box = dynamic_cast<SxCheckbox*> (child))
            box->buttonClicked (nullptr);

    click (panel, "nextButton");
    click (panel, "closeButton");
    EXPECT_EQ (host.main.getNumChildComponents(), 0);
    EXPECT_EQ (open (false), 0);
    EXPECT_EQ (open (true), 1);
    host.main.deleteAllChildren();
}

TEST (PageSwitcher, ShowsThePageOfItsModel)
{
    int model = 1;
    SxTabController controller (&model, "pages");
    controller.setSize (200, 100);

    for (int i = 0; i < 3; ++i)
        controller.pages.push_back (new SxLayoutComponent (true, true));

    const auto shown = [&]
    {
        controller.updateComponent();
        String text;

        for (auto* page : controller.pages)
            text << (int) page->isVisible();

        return text;
    };

    EXPECT_EQ (shown(), "010");
    EXPECT_EQ (controller.pages[1]->getWidth(), 200);
    model = 7;
    EXPECT_EQ (shown(), "000");
}
