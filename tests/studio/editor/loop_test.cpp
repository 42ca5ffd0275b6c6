#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "studio/editor/EditorTest.h"
#include "studio/editor/canvas/LoopShapes.h"
#include "support/FullDisk.h"

namespace
{
constexpr double tolerance = 0.05; // square millimetres

Path makeRectangle (Rectangle<float> area)
{
    Path path;
    path.addRectangle (area);
    return path;
}

double getArea (const KelvaneDesignItem& item)
{
    return sheetPathsArea (item.getOutlineOnSheet (sheetWidth, sheetHeight));
}

KelvaneDesignItem with (KelvaneDesignItem item, bool KelvaneDesignItem::*flag)
{
    item.*flag = true;
    return item;
}

CapturedShape capture (const std::vector<KelvaneDesignItem>& items, Rectangle<float> loop)
{
    std::vector<const KelvaneDesignItem*> pointers;

    for (auto& item : items)
        pointers.push_back (&item);

    return captureInsideLoop (pointers, makeRectangle (loop), sheetWidth, sheetHeight);
}
} // namespace

TEST (Loops, aDrawnLoopIsASmoothClosedCurve)
{
    // A circle of 20 mm around the middle of the sheet, drawn in 24 strokes and left open by the last one.
    std::vector<Point<float>> points;

    for (int i = 0; i < 24; ++i)
        points.push_back (Point<float> (0.5f, 0.5f)
                          + Point<float> (0.1f, 0.2f) * Point<float> (std::cos (i * 0.2618f), std::sin (i * 0.2618f)));

    const auto loop = makeLoop (points, sheetWidth, sheetHeight, 0.2);
    EXPECT_NEAR (sheetPathsArea (loop), MathConstants<double>::pi * 400, 400 * 0.04);
    EXPECT_EQ (countPathPieces (loop), 1);

    EXPECT_TRUE (makeLoop ({ points[0], points[12] }, sheetWidth, sheetHeight, 0.2).isEmpty());
    EXPECT_TRUE (makeLoop (points, sheetWidth, sheetHeight, 10).isEmpty()) << "less than 16 pixels";
}

TEST (Loops, aLoopCutsCleanPieces)
{
    auto lettering = makeDesignItem (KelvaneDesignItem::text, sheetWidth, sheetHeight);
    lettering.placement.center = { 0.5f, 0.5f };
    const auto design = makeSheet ({ makeBox ("bar", { 20, 20, 160, 10 }), makeBox ("inside", { 95, 40, 10, 10 }),
                                     with (makeBox ("hidden", { 95, 40, 10, 10 }), &KelvaneDesignItem::subtract),
                                     makeBox ("far", { 20, 60, 10, 10 }), lettering });
    auto hidden = design;
    hidden.items[2].visible = false;

    const auto cut = cutLoopFromItems (hidden, makeRectangle ({ 90, 15, 20, 40 }));
    EXPECT_EQ (cut.removedIds, StringArray (design.items[1].id));
    ASSERT_EQ (cut.items.size(), 4u);

    const auto& bar = cut.items[0];
    EXPECT_NEAR (getArea (bar), 140 * 10, tolerance);
    EXPECT_EQ (countPathPieces (bar.getOutlineOnSheet (sheetWidth, sheetHeight)), 2);
    EXPECT_EQ (getPlace (bar).toNearestInt(), Rectangle<int> (20, 20, 160, 10));
    EXPECT_TRUE (cut.items[1].equals (hidden.items[2]));
    EXPECT_TRUE (cut.items[2].equals (hidden.items[3]));

    const auto& letters = cut.items[3];
    EXPECT_EQ (letters.type, KelvaneDesignItem::clipArt);
    EXPECT_EQ (letters.name, lettering.name);
    EXPECT_TRUE (intersectPaths (letters.getOutlineOnSheet (sheetWidth, sheetHeight),
                                 makeRectangle ({ 90.1f, 15.1f, 19.8f, 39.8f }))
                     .isEmpty());
    EXPECT_EQ (cut.changed, 2);

    EXPECT_FALSE (cutLoopFromItems (hidden, makeRectangle ({ 40, 62, 5, 5 })).hasChanges());
}

TEST (Loops, freehandArtworkThatALoopOnlyTouchesIsTrimmedToTheSheet)
{
    // A wedge whose left third lies in and beyond the border; the loop is in the empty half of its box.
    auto wedge = makeBox ("wedge", { -10, 20, 60, 60 });
    wedge.outline.clear();
    wedge.outline.addTriangle (0, 0, 1, 0, 0, 1);
    const auto loop = makeRectangle ({ 35, 65, 10, 10 });
    EXPECT_FALSE (cutLoopFromItems (makeSheet ({ wedge }), loop).hasChanges()) << "a shape keeps its options";

    wedge.type = KelvaneDesignItem::clipArt;
    wedge.shape = KelvaneDesignItem::importedShape;
    const auto cut = cutLoopFromItems (makeSheet ({ wedge }), loop);
    EXPECT_EQ (getPlace (cut.items.at (0)).toNearestIntEdges(), Rectangle<int> (0, 20, 50, 50));
    EXPECT_FALSE (cutLoopFromItems (makeSheet (cut.items), makeRectangle ({ 40, 50, 5, 5 })).hasChanges());
}

TEST (Loops, engravingStaysOutsideTheLoopAlsoOnTheFrame)
{
    // A mark of its own on the frame, and a bar whose mark reaches from the bar onto the frame.
    auto bar = makeBox ("bar", { 100, 20, 40, 20 });
    bar.engrave.addRectangle (0.25f, -0.8f, 0.5f, 1.0f); // 20 mm wide, from 4 to 24 mm
    const auto design =
        makeSheet ({ with (makeBox ("mark", { 20, 2, 40, 6 }), &KelvaneDesignItem::engraveLayer), bar });

    const auto cut = cutLoopFromItems (design, makeRectangle ({ 50, 0, 65, 10 }));
    EXPECT_EQ (cut.changed, 2);
    EXPECT_TRUE (cut.items.at (0).engraveLayer);
    EXPECT_NEAR (getArea (cut.items[0]), 30 * 6, tolerance);
    EXPECT_NEAR (getArea (cut.items.at (1)), 40 * 20, tolerance);
    EXPECT_NEAR (sheetPathsArea (cut.items[1].getEngraveOnSheet (sheetWidth, sheetHeight)), 20 * 20 - 5 * 6, tolerance);

    const auto barGone = cutLoopFromItems (design, makeRectangle ({ 90, 15, 60, 30 }));
    EXPECT_TRUE (barGone.items.at (1).engraveLayer);
    EXPECT_NEAR (getArea (barGone.items[1]), 20 * 11, tolerance);
}

TEST (Loops, aCaptureIsWhatTheItemsMakeTogether)
{
    const auto board = makeBox ("board", { 20, 20, 60, 60 });
    const auto hole = with (makeBox ("hole", { 40, 40, 20, 20 }), &KelvaneDesignItem::subtract);
    const auto drawing = with (makeBox ("drawing", { 30, 30, 20, 20 }), &KelvaneDesignItem::engraveLayer);
    const Rectangle<float> loop (0, 0, 100, 50); // the upper half of all

    const auto both = capture ({ board, hole, drawing }, loop);
    EXPECT_NEAR (sheetPathsArea (both.outline), 60 * 30 - 20 * 10, tolerance);
    EXPECT_NEAR (sheetPathsArea (both.engrave), 20 * 20 - 10 * 10, tolerance);

    EXPECT_NEAR (sheetPathsArea (capture ({ hole, board }, loop).outline), 60 * 30, tolerance);
    EXPECT_NEAR (sheetPathsArea (capture ({ hole }, loop).outline), 20 * 10, tolerance);
    EXPECT_TRUE (capture ({ drawing }, loop).outline.isEmpty());
}

namespace
{
class LoopTools : public EditorTest
{
protected:
    /** A rectangle by hand. */
    void circle (Rectangle<float> area)
    {
        stage.pressMouse (canvas, at (area.getX(), area.getY()));

        for (auto corner : { area.getTopRight(), area.getBottomRight(), area.getBottomLeft() })
            stage.dragMouse (canvas, at (corner.x, corner.y));

        stage.releaseMouse (stage.main.getLocalPoint (&canvas, at (area.getX(), area.getY())));
    }
};
} // namespace

TEST_F (LoopTools, theLassoAddsAShapeThatCutsOrAdds)
{
    open (makeSheet ({ makeBox ("A", { 20, 20, 160, 60 }) }));
    editor.setTool (Editor::lassoTool);
    circle ({ 60, 30, 80, 40 });
    ASSERT_EQ (items().size(), 2u);
    EXPECT_TRUE (items()[1].subtract);
    EXPECT_TRUE (editor.isItemSelected (1));
    EXPECT_EQ (editor.getTool(), Editor::selectTool);
    EXPECT_TRUE (getPlace (items()[1]).expanded (1).contains ({ 60, 30, 80, 40 }));
    ASSERT_TRUE (waitForBuild());
    EXPECT_FALSE (editor.getResult().outline.contains (100, 50));

    editor.setTool (Editor::simplifyTool);
    circle ({ 50, 25, 100, 50 });
    ASSERT_EQ (items().size(), 1u);
    EXPECT_NEAR (getArea (items()[0]), 160 * 60 - 100 * 50, 60);
    editor.stepHistory (-1);
    EXPECT_EQ (items().size(), 2u);

    editor.setTool (Editor::simplifyTool);
    circle ({ 2, 2, 5, 5 });
    EXPECT_EQ (getStatus(), "No visible layer has artwork inside the loop.");

    stage.click (find<Button> ("designTool9"));
    stage.click (find<Button> ("designLassoAdd"));
    circle ({ 90, 40, 20, 20 });
    EXPECT_FALSE (items().at (2).subtract);

    stage.click (find<Button> ("designTool9"));
    stage.click (find<Button> ("designLassoCut"));
    circle ({ 95, 45, 10, 10 });
    EXPECT_TRUE (items().at (3).subtract);
}

TEST_F (LoopTools, aCapturedShapeIsSavedUnderItsName)
{
    open (makeSheet ({ makeBox (" Board ", { 20, 20, 60, 60 }), makeBox ("B", { 120, 20, 60, 60 }) }));
    editor.setTool (Editor::captureTool);
    auto& allLayers = find<SxCheckbox> ("designCaptureAllLayers");
    stage.click (allLayers);
    circle ({ 10, 10, 80, 80 });
    EXPECT_EQ (getStatus(), "Select the layers to capture, or check All Layers.");

    stage.click (allLayers);
    circle ({ 10, 10, 80, 80 });
    auto& dialog = find<Component> ("designCaptureDialog");
    auto& name = find<TextEditor> ("designCaptureName", &dialog);
    EXPECT_TRUE (dialog.isCurrentlyModal());
    EXPECT_EQ (name.getText(), "Board");
    EXPECT_TRUE (name.hasKeyboardFocus (true));
    EXPECT_EQ (name.getHighlightedText(), "Board");
    EXPECT_EQ (find<Label> ("designCaptureSize", &dialog).getText(), "60.0 x 60.0 mm");

    // The square in white, as large as the black preview lets it be.
    const auto picture = dialog.createComponentSnapshot (dialog.getLocalBounds());
    EXPECT_EQ (picture.getPixelAt (250, 108), Colours::white);
    EXPECT_EQ (picture.getPixelAt (108, 240), Colours::black);

    name.setText ("/:?");
    stage.pressKey (KeyPress (KeyPress::returnKey));
    runFor (50);
    EXPECT_TRUE (dialog.isVisible() && name.hasKeyboardFocus (true));
    name.setText ("My board");
    stage.pressKey (KeyPress (KeyPress::returnKey)); // heard only after the click
    stage.click (find<Button> ("designCaptureSave", &dialog));
    EXPECT_FALSE (dialog.isVisible() || dialog.isCurrentlyModal());
    EXPECT_EQ (getStatus(), "Saving \"My board\" to User Shapes...");

    const auto file = folder.getChildFile ("User Shapes/My board.svg");
    ASSERT_TRUE (waitUntil ([&] { return file.existsAsFile(); }));
    const auto svg = parseXML (file);
    ASSERT_NE (svg, nullptr);
    EXPECT_EQ (svg->getStringAttribute ("width"), "60.0000mm");
    EXPECT_EQ (svg->getNumChildElements(), 1);
    EXPECT_TRUE (waitUntil ([this] { return getStatus().startsWith ("Loose pieces remain."); })) << getStatus();
}

TEST_F (LoopTools, aCaptureThatCannotBeStoredComesBack)
{
    open (makeSheet ({ makeBox ("A", { 20, 20, 60, 60 }) }));
    editor.setTool (Editor::captureTool);
    circle ({ 10, 10, 80, 80 });
    auto& dialog = find<Component> ("designCaptureDialog");
    find<TextEditor> ("designCaptureName").setText ("Mine");
    const auto file = folder.getChildFile ("User Shapes/Mine.svg");

    {
        const FullDisk disk (100); // the library can still be read, or it would show a notice first
        stage.click (find<Button> ("designCaptureSave", &dialog));
        ASSERT_TRUE (waitUntil ([&] { return dialog.isVisible(); }));
        EXPECT_FALSE (file.exists());
    }

    find<Button> ("designCaptureSave", &dialog).triggerClick();
    EXPECT_TRUE (waitUntil ([&] { return file.existsAsFile(); }));
}

TEST_F (LoopTools, aCaptureThatIsGivenUpBringsTheSheetsWarningBack)
{
    open (makeSheet ({ makeBox ("A", { 20, 20, 60, 60 }), makeBox ("B", { 120, 20, 60, 60 }) }));
    const auto warning = getStatus();
    editor.setTool (Editor::captureTool);
    circle ({ 10, 10, 180, 80 });
    EXPECT_EQ (find<TextEditor> ("designCaptureName").getText(), "Captured Shape");
    EXPECT_EQ (getStatus(), "");

    press (KeyPress (KeyPress::escapeKey));
    EXPECT_EQ (closed, 0);
    EXPECT_TRUE (waitUntil ([&] { return getStatus() == warning; }));
}

TEST_F (LoopTools, theCaptureDialogHearsItsKeysInTheNameField)
{
    open (makeSheet ({ makeBox ("A", { 20, 20, 60, 60 }) }));

    for (const int key : { KeyPress::escapeKey, KeyPress::returnKey })
    {
        editor.setTool (Editor::captureTool);
        circle ({ 10, 10, 80, 80 });
        auto* dialog = Component::getCurrentlyModalComponent();
        ASSERT_NE (dialog, nullptr);
        auto& name = find<TextEditor> ("designCaptureName", dialog);
        name.setText (key == KeyPress::returnKey ? "Kept" : "Dropped");
        name.keyPressed (KeyPress (key));
        ASSERT_TRUE (waitUntil ([] { return Component::getCurrentlyModalComponent() == nullptr; }));
    }

    EXPECT_TRUE (waitUntil ([&] { return folder.getChildFile ("User Shapes/Kept.svg").existsAsFile(); }));
    EXPECT_FALSE (folder.getChildFile ("User Shapes/Dropped.svg").exists());
    EXPECT_EQ (closed, 0);
}

TEST_F (LoopTools, sayWhyThereIsNothingToCapture)
{
    const auto getReason = [this] (Rectangle<float> loop)
    {
        Path outline, engrave;
        String message;
        EXPECT_FALSE (editor.captureGeometry (makeRectangle (loop), true, outline, engrave, message));
        return message;
    };

    open (makeSheet ({ makeBox ("A", { 20, 20, 60, 60 }) }));
    EXPECT_EQ (getReason ({ 10, 50, 80, 0 }), "Circle part of the sheet to capture it.");
    EXPECT_EQ (getReason ({ 100, 20, 50, 50 }), "Nothing to capture inside the loop.");
    editor.setItemVisible (0, false);
    EXPECT_EQ (getReason ({ 10, 10, 80, 80 }), "There are no visible layers to capture.");
}
