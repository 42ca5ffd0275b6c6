#include "Stage.h"

#include "framework/widgets/dialogs/BubbleMessage.h"
#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/pictures/SxNotificationCircleComponent.h"
#include "support/MenuRows.h"

#include <gtest/gtest.h>

namespace
{
/** Most of it is dark, and something stands out from that. */
bool isLightOnDark (const Image& picture)
{
    std::vector<float> levels;

    for (int y = 0; y < picture.getHeight(); ++y)
        for (int x = 0; x < picture.getWidth(); ++x)
            levels.push_back (picture.getPixelAt (x, y).getBrightness());

    std::sort (levels.begin(), levels.end());
    return levels[levels.size() / 2] < 0.35f && levels.back() > 0.55f;
}

Image draw (const std::function<void (Graphics&)>& paint)
{
    Image picture (Image::RGB, 500, 24, true);
    Graphics g (picture);
    paint (g);
    return picture;
}
}

// Left to itself the toolkit draws these dark on light, or dark on our dark.
TEST (MainLook, keepsTheToolkitsOwnControlsReadable)
{
    Stage stage;
    const auto picture = [] (Component& control) { return control.createComponentSnapshot (control.getLocalBounds()); };

    auto* box = stage.show (new ComboBox(), { 0, 0, 150, 24 });
    box->setText ("/home");
    EXPECT_TRUE (isLightOnDark (picture (*box)));

    AlertWindow warning ("Save", "It failed.", MessageBoxIconType::WarningIcon);
    warning.addButton ("OK", 1);
    EXPECT_TRUE (isLightOnDark (picture (warning)));

    double unknown = -1;
    ProgressBar bar (unknown);
    EXPECT_TRUE (isLightOnDark (draw ([&] (Graphics& g) { stage.look.drawProgressBar (g, bar, 500, 24, -1, "Cut"); })));
    EXPECT_TRUE (isLightOnDark (draw ([&] (Graphics& g) { stage.look.drawTooltip (g, "Undo", 500, 24); })));

    TimeSliceThread thread ("files");
    DirectoryContentsList contents (nullptr, thread);
    FileListComponent files (contents);

    const auto sizeAndDateOnly = [&] (Graphics& g)
    {
        g.reduceClipRegion (350, 0, 150, 24);
        stage.look.drawFileBrowserRow (g, 500, 24, {}, "a", nullptr, "88 MB", "8 Mar 18:08", false, false, 0, files);
    };

    EXPECT_TRUE (isLightOnDark (draw (sizeAndDateOnly)));
}

// The toolkit measures the box, the look sets the lines.
TEST (MainLook, setsTooltipsOfAnyLengthWithinTheirBox)
{
    Stage stage;
    String tip;

    for (int words = 1; words <= 60; ++words)
    {
        tip << (words % 3 == 0 ? "the " : words % 3 == 1 ? "Spacers " : "sheets' ");
        const auto box = stage.look.getTooltipBounds (tip, {}, { 2000, 2000 }).withPosition (0, 100);
        Image picture (Image::RGB, box.getWidth(), box.getBottom() + 100, true);
        Graphics g (picture);
        g.setOrigin (box.getPosition());
        stage.look.drawTooltip (g, tip, box.getWidth(), box.getHeight());

        for (int y : { box.getY() - 3, box.getY() - 8, box.getBottom() + 2, box.getBottom() + 7 })
            for (int x = 0; x < picture.getWidth(); ++x)
                ASSERT_EQ (picture.getPixelAt (x, y), picture.getPixelAt (0, 0)) << words << " words, row " << y;
    }
}

TEST (Menus, showTheStateOfEachRow)
{
    SxMainLookAndFeel look;
    expectMenuRowsToDiffer (look, true);
    expectMenuRowsToDiffer (SxComboBox ("box", -1, false).getLookAndFeel(), false);
}

TEST (ComboBoxes, showEachFontInItself)
{
    const auto drawRow = [] (bool fontPreview)
    {
        SxComboBox box ("fonts", -1, fontPreview);

        const auto row = draw (
            [&] (Graphics& g)
            {
                box.getLookAndFeel().drawPopupMenuItem (g, { 500, 24 }, false, true, false, false, false,
                                                        "DejaVu Sans Mono", {}, nullptr, nullptr);
            });

        int right = 499;

        while (right > 0 && ! isLightOnDark (row.getClippedImage ({ right, 0, 1, 24 })))
            --right;

        return right;
    };

    // Even steps take more room than the narrow letters of the usual font.
    EXPECT_GT (drawRow (true), drawRow (false));
}

TEST (Notices, pointAtTheirTargetAndGo)
{
    Stage stage;
    auto* badge = stage.show (new SxNotificationCircleComponent(), { 400, 300, 60, 60 });
    badge->setColour ({ 255, 0, 0, 255 });
    const auto picture = badge->createComponentSnapshot (badge->getLocalBounds());
    EXPECT_EQ (picture.getPixelAt (1, 1), Colour (0, 0, 255));
    EXPECT_EQ (picture.getPixelAt (30, 5), Colour (255, 0, 0));

    showBubbleMessage (badge, AttributedString ("New"), { 100, 0 }, 50);
    const Component::SafePointer<Component> bubble (stage.main.getChildren().getLast());
    ASSERT_NE (bubble.getComponent(), badge);
    EXPECT_TRUE (bubble->getBounds().expanded (20).intersects (badge->getBounds().translated (100, 0)));
    EXPECT_TRUE (waitUntil ([&] { return bubble == nullptr; }));
}
