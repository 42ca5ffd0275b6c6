#include "Product.h"

#include "studio/app/CanvasRulers.h"
#include "studio/app/KelvaneProjectWizard.h"

// The canvas record, how it is typed, and the page that starts a project.

namespace
{
KelvaneDocument makePage (double widthMM, double heightMM, int unit = 0)
{
    KelvaneDocument page;
    page.widthMM = widthMM;
    page.heightMM = heightMM;
    page.displayUnit = unit;
    return page;
}

void type (Component& parent, const char* field, const String& text)
{
    findChild<TextEditor> (parent, field).setText (text, true);
    runFor (20);
}
}

TEST (Canvas, hasPixelsForItsSize)
{
    const std::tuple<double, double, Point<int>, bool> cases[] = {
        { 297, 210, { 1754, 1240 }, true },      // 150 dots to the inch
        { 1000, 1000, { 2000, 2000 }, true },    // four million pixels
        { 10000, 10000, { 2000, 2000 }, true },  //
        { 1, 1, { 64, 64 }, true },              // the shortest side there is
        { 10000, 1, { 640000, 64 }, false },     //
        { 0.9, 100, { 64, 7111 }, false },       //
        { -5, 100, { 0, 0 }, false },            //
        { std::nan (""), 100, { 0, 0 }, false }, //
        { 10001, 10001, { 2000, 2000 }, false },
    };

    for (auto& [width, height, pixels, isValid] : cases)
    {
        EXPECT_EQ (makePage (width, height).getPixelSize(), pixels) << width;
        EXPECT_EQ (makePage (width, height).isValid(), isValid) << width;
    }
}

TEST (Canvas, comesBackFromProjects)
{
    auto page = makePage (100.0 / 3, 50, 1);
    page.showGridAndRulers = false;
    page.laserSetup = "power=20";
    SxPropertySet set;
    page.save (set);
    const auto loaded = KelvaneDocument::load (set, 10, 10);
    EXPECT_NEAR (loaded.widthMM, page.widthMM, 1e-14);
    EXPECT_TRUE (loaded.showsInches());
    EXPECT_FALSE (loaded.showGridAndRulers);
    EXPECT_EQ (loaded.laserSetup, page.laserSetup);

    // The first version knew pixels and their density only.
    SxPropertySet old;
    old.setValue ("doc_WidthDPI", "0");
    old.setValue ("doc_HeightDPI", "100");
    EXPECT_NEAR (KelvaneDocument::load (old, 3508, 2480).widthMM, 3508 * 25.4 / 300, 1e-9);
    EXPECT_NEAR (KelvaneDocument::load (old, 3508, 2480).heightMM, 2480 * 25.4 / 100, 1e-9);
}

TEST (Canvas, keepsExactSizesWhileTheyAreTyped)
{
    KelvaneSizeEditor editor;
    editor.setSize (360, 56);
    KelvaneDocument read;

    editor.setDocument (makePage (297, 210, 1));
    EXPECT_EQ (findChild<TextEditor> (editor, "Canvas width").getText(), "11.6929");
    type (editor, "Canvas width", "11.692");
    type (editor, "Canvas width", "11.6929");
    EXPECT_TRUE (editor.readDocument (read));
    EXPECT_EQ (read.widthMM, 297);
    type (editor, "Canvas width", "11.7");
    EXPECT_TRUE (editor.readDocument (read));
    EXPECT_NEAR (read.widthMM, 297.18, 1e-9);

    auto& units = findChild<ComboBox> (editor, "Canvas units");
    units.setSelectedId (1, sendNotificationSync);
    EXPECT_EQ (findChild<TextEditor> (editor, "Canvas width").getText(), "297.18");
    type (editor, "Canvas width", "8 1/2 in");
    EXPECT_TRUE (editor.readDocument (read));
    EXPECT_NEAR (read.widthMM, 215.9, 1e-9);

    for (auto* text : { "", "0", "10001", "8 1", "12 ft" })
    {
        type (editor, "Canvas width", text);
        EXPECT_FALSE (editor.readDocument (read)) << text;
        units.setSelectedId (2, sendNotificationSync);
        EXPECT_EQ (units.getSelectedId(), 1) << text;
    }
}

TEST (Canvas, hasRulersWithRoundSteps)
{
    const std::tuple<double, double, double, int> cases[] = {
        { 2, 50, 10, 0 }, { 0.7, 100, 20, 0 }, { 50, 2, 0.4, 0 }, { 500, 0.2, 0.04, 1 }
    };

    for (auto [pixelsPerUnit, major, minor, decimals] : cases)
    {
        const auto steps = chooseRulerSteps (pixelsPerUnit);
        EXPECT_NEAR (steps.major, major, 1e-9) << pixelsPerUnit;
        EXPECT_NEAR (steps.minor, minor, 1e-9) << pixelsPerUnit;
        EXPECT_EQ (steps.decimals, decimals) << pixelsPerUnit;
    }

    // A page of 100 units that begins left of the view and ends inside it.
    std::vector<double> values;
    forEachRulerTick ({ -18, 200, 500, 100 }, { 50, 10, 0 },
                      [&] (float position, double value, bool isMajor)
                      {
                          values.push_back (value);
                          EXPECT_NEAR (position, -18 + value * 2, 0.01);
                          EXPECT_EQ (isMajor, value == 50 || value == 100);
                      });
    EXPECT_EQ (values, (std::vector<double> { 20, 30, 40, 50, 60, 70, 80, 90, 100 }));
}

TEST_F (Product, startsWithThePageForNewProjects)
{
    ASSERT_TRUE (app->isProjectWizardShowing());
    auto& wizard = findChild<KelvaneProjectWizard> (*app, "Kelvane Create New");
    const auto press = [&] (const char* name)
    {
        auto& button = findChild<Button> (wizard, name);
        wizard.controlChanged (&button);
    };
    const auto isOn = [&] (const char* name) { return findChild<Button> (wizard, name).getToggleState(); };

    EXPECT_TRUE (isOn ("wideImageSizeButton"));
    press ("tallImageSizeButton");
    EXPECT_EQ (findChild<TextEditor> (wizard, "Canvas height").getText(), "297");
    type (wizard, "Canvas height", "0.5");
    EXPECT_TRUE (isOn ("customImageSizeButton"));

    press ("projectWizardDoneButton");
    EXPECT_TRUE (app->isProjectWizardShowing());
    EXPECT_TRUE (findChild<Label> (wizard, "projectSizeError").getText().startsWith ("Use 1"));

    // Return in a field of the size does what the button does.
    type (wizard, "Canvas height", "105");

    for (auto* receiver = &findChild<Component> (wizard, "Canvas height");
         receiver != &wizard && ! receiver->keyPressed (KeyPress (KeyPress::returnKey));)
        receiver = receiver->getParentComponent();

    EXPECT_FALSE (app->isProjectWizardShowing());
    ASSERT_EQ (app->getSheets().size(), 1u);
    EXPECT_EQ (app->getPageHeightMM(), 105);
    EXPECT_EQ (window->getName(), "Tamso Kelvane Studio - Untitled");
    EXPECT_TRUE (isClean());
    EXPECT_TRUE (app->areMainControlsEnabled());
    EXPECT_EQ (app->getUserSettings()->getValue ("kelvaneNewHeightMM").getDoubleValue(), 105);
}
