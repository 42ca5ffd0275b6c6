#include "AddonFrame.h"
#include "ToolBench.h"
#include "WindowMouse.h"
#include "dormant/extras/tools/SxBubbleLookAndFeel.h"
#include "dormant/extras/tools/SxBubbleItem.h"
#include "dormant/extras/tools/SxCenterResizePlacementTool.h"
#include "framework/core/SxPropertySet.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/panels/SxLayoutComponent.h"
#include "framework/widgets/panels/SxPanelComponent.h"
#include "framework/widgets/tabs/SegmentController.h"
#include "support/EventLoop.h"
#include "support/MenuRows.h"

namespace
{
constexpr float pi = MathConstants<float>::pi;

String take (String& heard) { return std::exchange (heard, {}); }

struct CentreResize : ItemOwner, ToolBench<SxCenterResizePlacementTool>
{
    CentreResize()
    {
        tool.itemSource = this;
        tool.setActive (true);
    }
};

TEST_F (CentreResize, MovesWithinThePictureAndOnlySelectsAnotherItem)
{
    press (at (140, 130).translated (-9, -12));
    drag (at (150, 140).translated (-9, -12));
    drag (at (-50, 140));
    release (at (-50, 140));
    EXPECT_TRUE (isNear (first.center, 110, 110));
    EXPECT_EQ (take (heard), "100>110;");

    dragFromTo (at (240, 60), at (200, 20));
    EXPECT_TRUE (second.isSelected && ! first.isSelected);
    EXPECT_TRUE (isNear (second.center, 240, 60));
    EXPECT_EQ (heard, "");
}

TEST_F (CentreResize, ACornerFollowsThePointerAlsoAcrossTheCentre)
{
    EXPECT_TRUE (isDrawnAt (at (140, 130)));
    dragFromTo (at (140, 130), at (160, 20));
    EXPECT_TRUE (isNear (first.scale, 160, 120));
    EXPECT_TRUE (isNear (first.getHandlePosition (3), 160, 20));

    press (at (160, 20));
    drag (at (100, 100), ModifierKeys::shiftModifier);
    drag (at (70, 140), ModifierKeys::shiftModifier);
    EXPECT_TRUE (isNear (first.scale, 80, 60));
    drag (at (97, 104), ModifierKeys::shiftModifier); // it would be smaller than 21
    EXPECT_TRUE (isNear (first.scale, 80, 60));
    EXPECT_NEAR (first.orientation, pi / 2, 1.0e-4);
}

TEST_F (CentreResize, ASeriesOfNudgesIsReportedOnceAndBeforeADeletion)
{
    EXPECT_FALSE (tool.canvasKeyStateChanged (false));

    for (int i = 0; i < 21; ++i)
        EXPECT_TRUE (tool.canvasKeyPressed (KeyPress (KeyPress::rightKey)));

    EXPECT_TRUE (tool.canvasKeyStateChanged (false));
    EXPECT_EQ (tool.getTimerInterval (10081), 1500);
    tool.timerCallback (10081);
    EXPECT_EQ (take (heard), "100>125;");

    tool.canvasKeyPressed (KeyPress (KeyPress::leftKey));
    EXPECT_FALSE (tool.canvasKeyPressed (KeyPress (KeyPress::deleteKey)));
    tool.timerCallback (10081);
    EXPECT_EQ (heard, "125>124;");
    EXPECT_EQ (tool.currentItem, nullptr);
}

TEST_F (CentreResize, KeysMoveWhatIsSelected)
{
    const auto pressRight = [&] { return tool.canvasKeyPressed (KeyPress (KeyPress::rightKey)); };
    first.isSelected = false; // as a gesture on several items leaves it
    EXPECT_FALSE (pressRight());

    second.isSelected = true;
    EXPECT_TRUE (pressRight());
    EXPECT_EQ (std::pair (first.center.x, second.center.x), std::pair (100.0f, 241.0f));
}

struct Segments : SegmentOwner, ToolBench<SxSegmentTool>
{
    Segments()
        : ToolBench (this)
    {
    }
};

TEST_F (Segments, TheSelectedLineIsHeldWhereItsHandlesAre)
{
    for (const auto handle : { at (40, 60), at (120, 60), at (200, 60) })
        EXPECT_TRUE (isDrawnAt (handle.translated (0, 4)));

    dragFromTo (at (28, 60), at (20, 30));
    EXPECT_TRUE (isNear (lines[0].mPt1, 20, 30));
    dragFromTo (at (200, 60), at (200, 30));
    dragFromTo (at (60, 54), at (70, 64));
    EXPECT_TRUE (isNear (lines[0].mPt2, 210, 40));
    dragFromTo (at (70, 40), at (74, 40));
    EXPECT_EQ (take (heard), "changed 0;changed 0;changed 0;");

    dragFromTo (at (40, 150), at (10, 10));
    EXPECT_EQ (heard, "selected 1;");
    EXPECT_TRUE (isNear (lines[1].mPt1, 40, 150));
}

TEST_F (Segments, ADragDrawsALineAndAShortOneTogglesThem)
{
    dragFromTo (at (280, 10), at (290, 10));
    EXPECT_TRUE (tool.segmentsHidden);
    EXPECT_TRUE (isDrawnAt (at (80, 60)));
    tool.hideToggleEnabled = true;
    EXPECT_FALSE (isDrawnAt (at (80, 60)));
    dragFromTo (at (280, 10), at (280, 100));
    EXPECT_EQ (lines.size(), 2u);

    dragFromTo (at (280, 10), at (280, 100));
    EXPECT_TRUE (isNear (lines.at (2).mPt2, 280.01f, 100, 0.001f));
    EXPECT_EQ (heard, "changed 2;");
}

TEST_F (Segments, AreDeletedByButtonAndKey)
{
    tool.segmentsHidden = true;
    tool.canvasKeyPressed (KeyPress (KeyPress::deleteKey));
    EXPECT_EQ (lines.size(), 2u) << "unseen";
    tool.segmentsHidden = false;

    click (at (120, 60).translated (13, -28));
    press (at (40, 150));
    EXPECT_FALSE (tool.canvasKeyPressed (KeyPress (KeyPress::deleteKey)));
    drag (at (10, 10));
    release (at (10, 10));
    tool.canvasKeyPressed (KeyPress (KeyPress::backspaceKey));
    EXPECT_EQ (heard, "selected 0;changed 0;selected -1;changed -1;");
    EXPECT_TRUE (lines.empty());
}

TEST_F (Segments, AreAddedAndDeletedByTheOwner)
{
    tool.addSegment ({ 10, 10 }, { 50, 40 });
    EXPECT_NEAR (lines.at (2).distanceToPoint ({ 33, 21 }), 5, 0.01);
    tool.selectSegment (0);
    tool.deleteSelectedSegment();
    EXPECT_TRUE (lines.size() == 2 && isNear (lines[0].mPt1, 40, 150));
    EXPECT_EQ (heard, "changed 2;selected 0;changed 1;");
}

struct Creases : CreaseOwner, ToolBench<SxCreaseTool>
{
    Creases()
        : ToolBench (this)
    {
        heard = {};
    }
    const Point<float> middle = at (120, 60);
};

TEST_F (Creases, TheOwnersControlsFollowTheListAsItGrowsAndShrinks)
{
    SxLayoutComponent panel (false, false);
    panel.setSize (250, 220);
    tool.setEditorContent (&panel);
    records[0].mDepth = 0.8f;

    click (middle.translated (25, -12));
    EXPECT_TRUE (isNear (lines.at (1).mPt1, 90, 110));
    EXPECT_EQ (records.at (1).mDepth, 0.8f);
    findControl<Slider> (panel, "depthSlider")->setValue (0.25, sendNotificationSync);
    EXPECT_EQ (records[1].mDepth, 0.25f);
    EXPECT_EQ (take (heard), "selected 1;changed 1;changed 1;");

    for (const auto& [line, depth] : { std::pair (at (60, 60), 0.8), { at (110, 110), 0.25 } })
    {
        click (line);
        EXPECT_NEAR (findControl<Slider> (panel, "depthSlider")->getValue(), depth, 1.0e-6);
    }

    EXPECT_EQ (take (heard), "selected 0;selected 1;");

    click (at (170, 110).translated (0, -28));
    EXPECT_NEAR (findControl<Slider> (panel, "depthSlider")->getValue(), 0.8, 1.0e-6);
    click (middle.translated (0, -28));
    EXPECT_EQ (heard, "selected 0;changed 0;selected -1;changed -1;");
    EXPECT_TRUE (records.empty());
    EXPECT_EQ (findControl (panel, "depthSlider"), nullptr);

    heard = {};
    tool.addSegment ({ 10, 10 }, { 50, 40 });
    EXPECT_EQ (heard, "selected 0;");
    EXPECT_TRUE (records.size() == 1 && findControl (panel, "depthSlider") != nullptr);
}

TEST_F (Creases, TheEditorOpensWhereThereIsRoomAndClosesAgain)
{
    for (const float y : { 60.0f, 190.0f })
    {
        lines[0] = { { 40, y }, { 200, y } };
        click (at (120, y).translated (-25, -12));
        auto* box = findControl<SxCallOutBox> (view.component, "SegmentEditCalloutBox");
        ASSERT_NE (box, nullptr);
        EXPECT_EQ (box->getBounds().getCentreY() > at (120, y).y, y == 60);
        box->keyPressed (KeyPress (KeyPress::escapeKey));
        EXPECT_EQ (view.component.getNumChildComponents(), 0);
    }

    tool.buttonsHidden = true;
    click (middle.withY (at (0, 190).y).translated (0, -28));
    EXPECT_EQ (lines.size(), 1u);
    EXPECT_TRUE (tool.overlayHidden);
}

struct Ellipses : EllipseOwner, ToolBench<SxEllipseTool>
{
    Ellipses() { tool.ellipseCallback = this; }
};

TEST_F (Ellipses, EveryHandleIsHitWhereItIsDrawnAndTakesItsAxisAlong)
{
    const auto start = ellipses[0];

    for (int handle = 0; handle < 4; ++handle)
    {
        ellipses[0] = start;
        const float angle = 0.5f + (float) (handle - 1) * pi / 2, radius = handle % 2 == 0 ? 50 : 70;
        const auto place = at (100 + radius * std::cos (angle), 100 + radius * std::sin (angle));
        EXPECT_EQ (paintOverlay().getPixelAt ((int) place.x + 4, (int) place.y), Colours::white);

        dragFromTo (place, at (136, 148));
        EXPECT_TRUE (handle % 2 == 0 ? isNear (ellipses[0].radius, 70, 60) : isNear (ellipses[0].radius, 60, 50));
        EXPECT_NEAR (ellipses[0].normalisedDistance ({ 136, 148 }), 1, 1.0e-5);
    }

    EXPECT_EQ (changes, 4);
}

TEST_F (Ellipses, KeepTheirRadiiAtTheCentreAndTheirProportionsWithShift)
{
    ellipses[0].angle = 0;
    press (at (170, 100).translated (29, 0));
    drag (at (100, 100), ModifierKeys::shiftModifier);
    EXPECT_TRUE (isNear (ellipses[0].radius, 70, 50));
    EXPECT_TRUE (std::isfinite (ellipses[0].angle));
    drag (at (135, 100), ModifierKeys::shiftModifier);
    release (at (135, 100));
    EXPECT_TRUE (isNear (ellipses[0].radius, 35, 25));
}

TEST_F (Ellipses, AreSelectedMovedHiddenAndRemoved)
{
    dragFromTo (at (250, 50), at (200, 50));
    EXPECT_TRUE (ellipses[1].marked && ! ellipses[0].marked);
    click (at (250, 50));
    EXPECT_EQ (changes, 0);
    dragFromTo (at (252, 50), at (202, 60));
    EXPECT_TRUE (isNear (ellipses[1].center, 200, 60));

    click (at (290, 190));
    EXPECT_FALSE (isDrawnAt (at (200, 60)));
    dragFromTo (at (200, 60), at (220, 90));
    EXPECT_TRUE (isNear (ellipses[1].center, 200, 60)) << "hidden ones stay where they are";
    EXPECT_TRUE (isDrawnAt (at (200, 60)));

    tool.removeSelectedEllipses (false);
    tool.removeSelectedEllipses (false);
    EXPECT_TRUE (isNear (ellipses.at (0).center, 100, 100));
    press (at (100, 100));
    tool.removeSelectedEllipses (true);
    drag (at (5, 5));
    release (at (5, 5));
    dragFromTo (at (100, 100), at (5, 5));
    EXPECT_EQ (changes, 3);
}

struct Lights : LightOwner, ToolBench<SxLightTool>
{
    Lights()
        : ToolBench (this, &shading)
    {
        heard = {};
    }

    Point<float> bulb (const SxLight* light)
    {
        const SxPoint place = tool.getHandlePosition (light);
        return Point<float> (place.x, place.y).roundToInt().toFloat();
    }

    Point<float> bulb() { return bulb (tool.getSelectedLight()); }

    SxLight::Angles& angles() { return tool.getSelectedLight()->lightDirection; }
};

TEST_F (Lights, ABulbStaysWhereItIsDropped)
{
    EXPECT_TRUE (isNear (tool.getHandlePosition (tool.getSelectedLight()), 329.5f - 212.13f, 249.5f - 141.42f));
    EXPECT_TRUE (isDrawnAt (bulb()));
    dragFromTo (bulb(), bulb().translated (4, 0));
    EXPECT_EQ (heard, "");

    dragFromTo (bulb().translated (0, 23), { 500, 323 });
    EXPECT_LT (bulb().getDistanceFrom ({ 500, 300 }), 1.5f);
    EXPECT_EQ (heard, "changed;");

    const float azimuth = angles().azimuth;
    tool.setDirectionFromPoint (tool.getSelectedLight(), { 329.5f, 249.5f });
    EXPECT_FLOAT_EQ (angles().elevation, 1);
    EXPECT_EQ (angles().azimuth, azimuth);

    dragFromTo (bulb(), { 630, 450 });
    EXPECT_NEAR (angles().elevation, 0.0028, 0.0001);
    EXPECT_NEAR (angles().azimuth, 0.125, 0.001);

    view.size = { 0.5f, 0.5f };
    tool.syncFirstLightToHandle();
    EXPECT_TRUE (std::isfinite (angles().azimuth) && std::isfinite (angles().elevation));
}

TEST_F (Lights, ButtonsDuplicateAndDeleteButLeaveTheLast)
{
    SxLayoutComponent panel (false, false);
    panel.setSize (300, 200);
    tool.setEditComponent (&panel);

    click (bulb().translated (25, -12));
    ASSERT_EQ (shading.lights.size(), 2u);
    EXPECT_EQ (tool.getSelectedLight(), shading.lights[1].get());
    click (bulb().translated (-25, -12));
    EXPECT_EQ (view.component.getNumChildComponents(), 0);
    click (bulb().translated (0, -28));
    EXPECT_EQ (take (heard), "changed;selected;changed;selected;");

    findControl<Slider> (panel, "shadowHeightSlider")->setValue (99, sendNotificationSync);
    EXPECT_EQ (shading.lights.at (0)->shadowHeight, 15);

    click (bulb().translated (0, -28));
    EXPECT_EQ (shading.lights.size(), 1u);
    EXPECT_FALSE (isDrawnAt (bulb()));

    tool.addResetButton (&panel);
    tool.buttonClicked (findControl<Button> (panel, "resetLightButton"));
    EXPECT_EQ (findControl<Slider> (panel, "shadowHeightSlider")->getValue(), 10);
}

TEST_F (Lights, TheOwnersControlsAreThoseOfTheSelectedLight)
{
    SxLayoutComponent panel (false, false);
    panel.setSize (300, 200);
    tool.setEditComponent (&panel);
    const auto setHeight = [&] (int value)
    { findControl<Slider> (panel, "shadowHeightSlider")->setValue (value, sendNotificationSync); };

    tool.showEditCallout (tool.getSelectedLight());
    tool.duplicateSelectedLight();
    setHeight (3);
    tool.setDirectionFromPoint (shading.lights[1].get(), { 500, 300 });
    click (bulb (shading.lights[0].get()));
    setHeight (7);
    EXPECT_EQ (std::pair (shading.lights[0]->shadowHeight, shading.lights[1]->shadowHeight), std::pair (7.0f, 3.0f));
}

TEST_F (Lights, HiddenBulbsAreShownBeforeTheyAreMoved)
{
    click ({ 500, 400 });
    EXPECT_FALSE (isDrawnAt (bulb()));

    const auto place = bulb();
    dragFromTo (place, { 500, 323 });
    EXPECT_EQ (bulb(), place);
    EXPECT_TRUE (isDrawnAt (place));
}

TEST_F (Lights, TheEditorClosesWithoutAChangeAndFollowsAnotherShading)
{
    SxShading other;
    click (bulb().translated (-25, -12));
    tool.setShading (&other);
    findControl<Slider> (view.component, "shadowHeightSlider")->setValue (3, sendNotificationSync);
    EXPECT_EQ (std::pair (other.lights[0]->shadowHeight, shading.lights[0]->shadowHeight), std::pair (3.0f, 10.0f));

    findControl<SxCallOutBox> (view.component, "LightEditCalloutBox")->keyPressed (KeyPress (KeyPress::escapeKey));
    EXPECT_EQ (view.component.getNumChildComponents(), 0);
    EXPECT_EQ (heard, "changed;");
}

/** In the real window, where a click beside an editor can reach the tool. */
struct Editors : AddonFrame
{
    void expectToCloseOnly (SxTool& tool, const std::function<void()>& open, const std::vector<Point<float>>& beside,
                            const std::function<bool()>& isAsBefore)
    {
        app->setActiveTool (&tool);

        for (const auto& place : beside)
        {
            open();
            EXPECT_EQ (Component::getNumCurrentlyModalComponents(), 1);
            clickInWindow (*view, place);
            runMessages();
            EXPECT_EQ (Component::getNumCurrentlyModalComponents(), 0);
            EXPECT_TRUE (isAsBefore()) << tool.getName() << " " << place.toString();
        }

        app->setActiveTool (nullptr);
    }
};

TEST_F (Editors, TheClickThatClosesOneDoesNothingElse)
{
    CreaseOwner creases;
    LightOwner lights;
    ItemOwner items;
    SxBubbleItem bubble;
    SxCreaseTool creaseTool ("creases", {}, {}, {}, &creases);
    SxLightTool lightTool ("lights", {}, {}, {}, &lights, &lights.shading);
    SxCenterResizePlacementTool placementTool ("items", {}, {}, {});
    lightTool.documentView = bubble.documentView = view;
    placementTool.itemSource = &items;
    items.placed = { &bubble };

    const SxPoint bulb = lightTool.getHandlePosition (lightTool.getSelectedLight());
    const Point<float> emptyCanvas = places.at (290, 150), editCrease = places.at (120, 60).translated (-25, -12),
                       editLight (bulb.x - 25, bulb.y - 12);

    expectToCloseOnly (
        creaseTool, [&] { clickInWindow (*view, editCrease); }, { emptyCanvas, editCrease },
        [&] { return ! creaseTool.overlayHidden; });
    expectToCloseOnly (
        lightTool, [&] { clickInWindow (*view, editLight); }, { emptyCanvas, editLight },
        [&] { return ! lightTool.handlesHidden; });
    expectToCloseOnly (
        placementTool, [&] { bubble.showItemEditor(); }, { emptyCanvas }, [&] { return bubble.isSelected; });
}

struct Freehand : ToolBench<SxPointListLineTool>, SxPointListLineToolCallback
{
    Freehand()
        : ToolBench ((uint8) 7)
    {
        tool.pointListCallback = this;
    }
    void pointClicked (const SxPoint& p, uint8 tag) override { heard << p.x << "/" << (int) tag; }
    void lineFinished (std::vector<SxPoint> points, uint8) override { line = points; }

    String heard;
    std::vector<SxPoint> line;
};

TEST_F (Freehand, ALineIsShownWhileDrawnAndHandedOverThinned)
{
    press (at (10, 20));
    drag (at (10.5f, 20));
    EXPECT_EQ (tool.linePoints.size(), 1u);
    drag (at (13.5f, 20));
    EXPECT_EQ (tool.linePoints.size(), 4u);
    EXPECT_FALSE (isDrawnAt (at (60, 20)));
    drag (at (105, 20));
    EXPECT_TRUE (isDrawnAt (at (60, 20)));
    EXPECT_TRUE (isDrawnAt (at (11, 20)));

    view.offset = { 30, 90 };
    tool.refreshToolState();
    EXPECT_TRUE (isDrawnAt (at (60, 20))) << "the line moves with the picture";
    release (at (105, 20));
    EXPECT_FALSE (isDrawnAt (at (60, 20)));

    EXPECT_TRUE (isNear (line.at (0), 10, 20) && isNear (line.back(), 105, 20));
    EXPECT_LT (line.size(), 15u);

    for (size_t i = 1; i < line.size(); ++i)
        EXPECT_LE (pointDistance (line[i - 1], line[i]), 10.01f);

    click (at (5, 5));
    EXPECT_EQ (heard, "5/7");
}

struct Bubble : testing::Test
{
    Bubble()
    {
        item.picture = makeRef<SxImageRgbaBytes> (900, 400);
        item.picture->fill ({ 255, 255, 255, 255 });
        item.textBounds = { 100, 50, 799, 349 };
        item.text = "I";
    }

    /** Of the text; -1 without any. */
    static int firstColumn (SxBubbleItem& bubble)
    {
        for (int x = 0; x < 900; ++x)
            for (int y = 0; y < 400; ++y)
                if (bubble.getDisplayImage()->getPixel (x, y).green < 128)
                    return x;

        return -1;
    }

    TestView view { 1.0f, {}, { 2048, 1000 } };
    SxBubbleItem item;
};

TEST_F (Bubble, DrawsItsTextInItsAreaAsAligned)
{
    item.currentSelectedFont = -1;

    for (int mode = 0; mode < 3; ++mode)
    {
        item.alignmentMode = mode;
        item.renderBubble();
        EXPECT_NEAR (firstColumn (item), 150 + 290 * mode, 35);
    }

    item.textBounds = kUnsetRect;
    item.renderBubble();
    EXPECT_EQ (firstColumn (item), -1);
}

TEST_F (Bubble, IsAlignedInItsEditorWhichClosesBothWays)
{
    item.documentView = &view;
    EXPECT_TRUE (isNear (item.getDisplaySize(), 900, 400));

    for (const bool byEscape : { true, false })
    {
        item.showItemEditor();
        item.currentSelectedFont = -1;
        item.segmentSelected (byEscape ? 2 : 0,
                              findControl<SegmentController> (view.component, "componentSegController"));
        EXPECT_NEAR (firstColumn (item), byEscape ? 730 : 150, 35);

        if (TextButton close ("sxFunItemCloseButton"); byEscape)
            view.component.getChildComponent (0)->keyPressed (KeyPress (KeyPress::escapeKey));
        else
            item.buttonClicked (&close);

        EXPECT_EQ (view.component.getNumChildComponents(), 0);
        EXPECT_EQ (Component::getCurrentlyModalComponent(), nullptr);
    }
}

TEST_F (Bubble, AnEndlessTextIsCutWhetherLoadedOrPasted)
{
    const String endless = String::repeatedString ("w", 1500);
    SxPropertySet set;
    item.saveToPropertySet (set);
    set.setStringValue ("text", endless);
    item.loadFromPropertySet (set);
    EXPECT_EQ (item.text.length(), 1000);

    auto& editor = *findControl<TextEditor> (*item.editPanel, "SxBubbleItemTextEditor");
    editor.insertTextAtCaret (endless);
    EXPECT_EQ (editor.getTotalNumChars(), 1000);
}

TEST_F (Bubble, WhatIsTypedSurvivesCopyingAndSaving)
{
    item.createEditPanel();
    item.currentSelectedFont = 1;
    item.colourChanged (nullptr, { 255, 200, 0, 0 });
    findControl<TextEditor> (*item.editPanel, "SxBubbleItemTextEditor")->setText ("A\nB");
    ASSERT_TRUE (waitUntil ([&] { return item.text == "AB"; }));

    SxPropertySet set;
    item.saveToPropertySet (set);
    SxBubbleItem copy, loaded;
    copy.copyFrom (item);
    loaded.picture = item.picture;
    loaded.textBounds = item.textBounds;
    loaded.loadFromPropertySet (set);
    runFor (20);

    for (auto* other : { &copy, &loaded })
    {
        EXPECT_EQ (other->text, "AB");
        EXPECT_EQ (other->currentSelectedFont, 1);
        EXPECT_TRUE (other->getDisplayImage()->equals (*item.getDisplayImage()));
    }

    const Time now = Time::getCurrentTime();
    item.buttonClicked (findControl<Button> (*item.editPanel, "SxBubbleItemDateButton"));
    EXPECT_TRUE (waitUntil ([&] { return item.text.contains ("-" + String (now.getYear())); }));
}
}

TEST (TypefaceMenu, showsTheStateOfEachRow)
{
    SxBubbleLookAndFeel look;
    expectMenuRowsToDiffer (look, true);
}
