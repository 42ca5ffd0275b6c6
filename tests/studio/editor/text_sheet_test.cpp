#include "engine/sheetbuild/GeosArea.h"
#include "framework/widgets/Stage.h"
#include "framework/widgets/fields/KelvaneDimensionSlider.h"
#include "studio/editor/SlowPlanner.h"
#include "studio/editor/controls/KelvaneSupportCombo.h"
#include "studio/editor/textsheet/KelvaneTextSheetEditor.h"

#include <gtest/gtest.h>

namespace
{
struct TextSheetEditor : testing::Test, Stage
{
    enum Tool
    {
        moveText = 1,
        rectangle,
        ellipse,
        addBridge,
        edit
    };

    TextSheetEditor()
        : Stage (1100, 760)
    {
        KelvaneTextDesign design;
        design.text = "OB";
        design.fontName = "DejaVu Sans";
        design.textSheet.supportPattern = 22;
        design.placement = SxPlacement ({ 0.5f, 0.5f }, { 0.9f, 0.4f });
        design.placement.updateCorners();
        design.buildTextPath();

        show (&editor, main.getLocalBounds());
        editor.setDesign (design, {}, Colours::tan, {});
        settle();
    }

    ~TextSheetEditor() override { main.removeChildComponent (&editor); }

    template <class Control>
    Control& get (const String& id)
    {
        auto* found = editor.findChildWithID (id);
        auto& inspector = dynamic_cast<Viewport&> (*editor.findChildWithID ("textSheetScroller"));
        return dynamic_cast<Control&> (found != nullptr ? *found
                                                        : *inspector.getViewedComponent()->findChildWithID (id));
    }

    String getStatus() { return get<Label> ("status").getText(); }
    const KelvaneTextSheet& getSheet() const { return editor.getDesign().textSheet; }

    void settle()
    {
        ASSERT_TRUE (waitUntil ([this] { return getStatus() != "Updating sheet..."; }));
    }

    void choose (const String& box, int id) { get<ComboBox> (box).setSelectedId (id, sendNotificationSync); }

    /** The page of 297 x 210 mm fills the canvas from top to bottom, less 20 pixels at each. */
    Point<int> toCanvas (Point<float> onSheet)
    {
        const auto canvas = get<Component> ("sheetCanvas").getLocalBounds().toFloat();
        const auto height = canvas.getHeight() - 40;
        return (canvas.getCentre()
                + Point<float> ((onSheet.x - 0.5f) * height * 297 / 210, (onSheet.y - 0.5f) * height))
            .roundToInt();
    }

    void drag (Tool tool, Point<float> from, Point<float> to)
    {
        auto& canvas = get<Component> ("sheetCanvas");
        choose ("sheetTool", tool);
        pressMouse (canvas, toCanvas (from));

        if (from != to)
            dragMouse (canvas, toCanvas (to));

        releaseMouse (main.getLocalPoint (&canvas, toCanvas (to)));
        settle();
    }

    void undo() { pressKey (KeyPress ('z', ModifierKeys::commandModifier, 0)); }

    std::vector<KelvaneTextDesign> applied;
    int closings = 0;
    KelvaneTextSheetEditor editor { [this] (auto& design) { applied.push_back (design); }, [this] { ++closings; } };
};
} // namespace

TEST_F (TextSheetEditor, appliesOnePieceWithWhatWasTypedAndDrawn)
{
    click (get<Component> ("sheetText"));

    for (auto c : std::string ("A8x"))
        pressKey (KeyPress (c, {}, c));

    pressKey (KeyPress (KeyPress::backspaceKey));
    ASSERT_TRUE (waitUntil ([this] { return editor.getDesign().text == "OBA8"; }));
    get<ComboBox> ("sheetFont").setText ("DejaVu Serif", sendNotificationSync);
    choose ("sheetMode", 2);
    drag (ellipse, { 0.1f, 0.1f }, { 0.3f, 0.25f });
    drag (addBridge, { 0.2f, 0.05f }, { 0.2f, 0.3f });
    EXPECT_TRUE (getStatus().startsWith ("Connected sheet  |  ")) << getStatus();

    click (get<Component> ("sheetApply"));
    ASSERT_EQ (applied.size(), 1);
    EXPECT_EQ (closings, 1);
    EXPECT_EQ (applied[0].fontName, "DejaVu Serif");

    const auto outline =
        buildTextSheet (applied[0].getPlacedTextPath (297, 210), 297, 210, applied[0].textSheet, {}).outline;
    EXPECT_EQ (GeosArea (outline).parts().size(), 1);
    EXPECT_FALSE (outline.contains (0.15f * 297, 0.175f * 210)); // the opening
    EXPECT_TRUE (outline.contains (0.2f * 297, 0.175f * 210));   // the bridge across it
}

TEST_F (TextSheetEditor, showsASpinnerWhileBridgesAreSlow)
{
    SlowPlanner planner;
    auto design = editor.getDesign();
    design.textSheet.supportPattern = 21;
    editor.setDesign (design, {}, Colours::tan, {});
    settle();
    EXPECT_EQ (planner.spinnerText, "Generating bridges...");
    EXPECT_EQ (Component::getCurrentlyModalComponent(), nullptr);
    EXPECT_TRUE (getStatus().startsWith ("Connected sheet")) << getStatus();
}

TEST_F (TextSheetEditor, itsButtonsUndoRedoRemoveAndCancel)
{
    drag (rectangle, { 0.1f, 0.1f }, { 0.3f, 0.25f });

    const auto countOpeningsAfter = [this] (const char* button)
    {
        click (get<Component> (button));
        settle();
        return (int) getSheet().openings.size();
    };

    EXPECT_EQ (countOpeningsAfter ("sheetUndo"), 0);
    EXPECT_EQ (countOpeningsAfter ("sheetRedo"), 1);
    drag (edit, { 0.2f, 0.2f }, { 0.2f, 0.2f });
    EXPECT_EQ (countOpeningsAfter ("sheetRemove"), 0);

    click (get<Component> ("sheetCancel"));
    EXPECT_EQ (closings, 1);
    EXPECT_TRUE (applied.empty());
}

TEST_F (TextSheetEditor, zoomsAboutThePointerUntilTheSheetIsFitted)
{
    const auto expectOpening = [this] (float size)
    {
        drag (rectangle, { 0.2f, 0.2f }, { 0.4f, 0.4f });
        ASSERT_EQ (getSheet().openings.size(), 1);
        EXPECT_NEAR (getSheet().openings[0].x, 0.2, 0.005);
        EXPECT_NEAR (getSheet().openings[0].h, size, 0.005);
        undo();
    };

    // Four steps of a quarter each.
    turnWheel (get<Component> ("sheetCanvas"), toCanvas ({ 0.2f, 0.2f }), 1);
    expectOpening (0.2f / std::pow (1.25f, 4.0f));
    click (get<Component> ("sheetFit"));
    expectOpening (0.2f);
}

TEST_F (TextSheetEditor, undoesTwoDragsOfASliderOneByOne)
{
    auto& slider = *get<KelvaneDimensionSlider> ("sheetBridge").slider;

    for (const double widthMM : { 2, 3 })
    {
        const Slider::ScopedDragNotification dragging (slider);
        slider.setValue (widthMM, sendNotificationSync);
    }

    click (get<Button> ("sheetUndo"));
    EXPECT_NEAR (getSheet().bridgeMM, 2, 1e-6);
}

TEST_F (TextSheetEditor, keepsNothingOfAMereClick)
{
    for (auto tool : { rectangle, addBridge })
        drag (tool, { 0.2f, 0.2f }, { 0.2f, 0.2f });

    EXPECT_TRUE (getSheet().openings.empty() && getSheet().bridges.empty());
    EXPECT_FALSE (get<Button> ("sheetUndo").isEnabled());
    EXPECT_TRUE (get<Button> ("sheetApply").isEnabled());
}

TEST_F (TextSheetEditor, reshapesAnOpeningPastItsOppositeCornerAndRemovesIt)
{
    drag (rectangle, { 0.2f, 0.2f }, { 0.3f, 0.3f });
    drag (edit, { 0.25f, 0.21f }, { 0.25f, 0.21f });
    drag (edit, { 0.3f, 0.3f }, { 0.1f, 0.05f });

    const auto opening = getSheet().openings.at (0);
    EXPECT_NEAR (opening.x, 0.1, 0.005);
    EXPECT_NEAR (opening.y, 0.05, 0.005);
    EXPECT_NEAR (opening.w, 0.1, 0.005);
    EXPECT_NEAR (opening.h, 0.15, 0.005);

    pressKey (KeyPress (KeyPress::backspaceKey));
    EXPECT_TRUE (getSheet().openings.empty());
    undo();
    EXPECT_EQ (getSheet().openings.size(), 1);
}

TEST_F (TextSheetEditor, fixesAllAutomaticBridgesWhenOneIsMoved)
{
    const auto solved = editor.getResult().solvedBridges;
    ASSERT_FALSE (solved.empty());
    const auto last = solved.back();
    const Point<float> middle ((last.x1 + last.x2) / 2, (last.y1 + last.y2) / 2);
    drag (edit, middle, middle + Point<float> (0.02f, 0.02f));

    ASSERT_EQ (getSheet().bridges.size(), solved.size());
    EXPECT_NEAR (getSheet().bridges.back().x2, last.x2 + 0.02, 0.004);
    EXPECT_EQ (get<ComboBox> ("sheetSupports").getText(), "Manual supports");

    get<KelvaneSupportCombo> ("sheetSupports").onChoice (24);
    EXPECT_TRUE (getSheet().autoSupports && getSheet().bridges.empty());
}

TEST_F (TextSheetEditor, undoesTheStepsOfASliderTogetherAndClosesWithEscape)
{
    drag (moveText, { 0.5f, 0.5f }, { 0.6f, 0.5f });
    auto& row = get<Component> ("sheetSize");
    auto& slider =
        dynamic_cast<Slider&> (**std::find_if (row.getChildren().begin(), row.getChildren().end(),
                                               [] (auto* child) { return dynamic_cast<Slider*> (child) != nullptr; }));

    for (auto mm : { 20.0, 30.0, 33.0 })
        slider.setValue (mm, sendNotificationSync);

    EXPECT_FLOAT_EQ (editor.getDesign().placement.scale.x * 297, 150);
    EXPECT_FLOAT_EQ (editor.getDesign().placement.scale.y * 210, 45);

    undo();
    EXPECT_FLOAT_EQ (editor.getDesign().placement.scale.x, 0.9f);
    EXPECT_NEAR (editor.getDesign().placement.center.x, 0.6, 0.005);

    get<TextEditor> ("sheetText").grabKeyboardFocus();
    pressKey (KeyPress ('s', ModifierKeys::commandModifier, 0));
    EXPECT_TRUE (getStatus().startsWith ("Press Apply first: ")) << getStatus();

    editor.grabKeyboardFocus();
    pressKey (KeyPress (KeyPress::escapeKey));
    EXPECT_EQ (closings, 1);
    EXPECT_TRUE (applied.empty());
}

TEST (TextSheetHistory, forgetsTheOldestOfMoreThanEightyStates)
{
    TextSheetHistory history;
    KelvaneTextDesign design;

    for (int i = 1; i <= 80; ++i)
    {
        design.text = String (i);
        history.push (design);
        history.push (design);
    }

    EXPECT_FALSE (history.canStep (-80));
    EXPECT_EQ (history.step (-79).text, "1");
}

TEST_F (TextSheetEditor, everySliderChangesItsOwnSetting)
{
    const auto& design = editor.getDesign();
    const std::tuple<const char*, double, std::function<double()>, double> cases[] = {
        { "sheetTracking", 10, [&] { return design.letterSpacing; }, 0.1 },
        { "sheetLines", 200, [&] { return getSheet().lineSpacing; }, 2 },
        { "sheetRotation", 90, [&] { return design.placement.orientation; }, MathConstants<double>::halfPi },
        { "sheetBorder", 12, [&] { return getSheet().borderRightMM; }, 12 },
        { "sheetBridge", 3, [&] { return getSheet().bridgeMM; }, 3 },
    };

    for (auto& [name, shown, getSetting, expected] : cases)
    {
        const auto before = getSetting();
        get<KelvaneDimensionSlider> (name).slider->setValue (shown, sendNotificationSync);
        EXPECT_NEAR (getSetting(), expected, 1e-6) << name;
        click (get<Button> ("sheetUndo"));
        EXPECT_EQ (getSetting(), before) << name;
    }
}

TEST_F (TextSheetEditor, namesLettersThatNoFontHas)
{
    auto& field = get<TextEditor> ("sheetText");
    field.setText (String::fromUTF8 ("O\u0378B"), false);
    field.onTextChange();
    settle();
    EXPECT_TRUE (getStatus().startsWith ("Connected sheet")) << getStatus();
    EXPECT_TRUE (getStatus().contains ("U+0378")) << getStatus();
}
