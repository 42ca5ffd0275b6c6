#include "ToolBench.h"
#include "dormant/extras/tools/SxBrushLineTool.h"
#include "dormant/extras/tools/SxClickTool.h"
#include "dormant/extras/tools/SxColorBrushTool.h"
#include "dormant/extras/tools/SxEyeDropperTool.h"

namespace
{
struct MaskBrush : ToolBench<SxBrushTool>, SxBrushToolCallback
{
    MaskBrush()
        : ToolBench (false)
    {
        tool.brushCallback = this;
    }

    SxImageAlphaByte* getPaintMask() override { return &mask; }
    float dabSpacing (float width) override { return spacing.value_or (SxBrushToolCallback::dabSpacing (width)); }
    void brushStrokeEnded (SxBrushTool*) override { ++strokesEnded; }

    std::vector<uint8> takeMask()
    {
        std::vector<uint8> bytes (mask.pixels, mask.pixels + mask.getNumPixels());
        std::fill_n (mask.pixels, bytes.size(), 0);
        return bytes;
    }

    SxImageAlphaByte mask { 300, 200 };
    std::optional<float> spacing;
    int strokesEnded = 0;
};

TEST_F (MaskBrush, AClickStampsTwiceAndTheEraserTakesLess)
{
    press (at (100, 80));
    EXPECT_EQ (byteAt (mask, 100, 80), 63); // a dab of 127 at the strength 127
    EXPECT_EQ (rendered.back(), SxRect (79, 59, 121, 101));
    EXPECT_NEAR (paintOverlay().getPixelAt (230, 210).getAlpha(), 63, 2);

    drag (at (104, 80));
    release (at (100, 80));
    EXPECT_EQ (byteAt (mask, 100, 80), 63 + 63 * 192 / 255);
    EXPECT_EQ (strokesEnded, 1);
    EXPECT_FALSE (isDrawnAt (at (100, 80)));

    tool.erases = true;
    press (at (100, 80));
    EXPECT_EQ (byteAt (mask, 100, 80), (int) (110 - 127 * 0.175));
}

TEST_F (MaskBrush, OneLongStepPaintsWhatManyShortOnesDo)
{
    for (const auto step : { Point<float> (1, 0), { 0, -1 }, { 3, 4 } })
    {
        const auto start = at (60, 90), end = start + step * 2.0f * 25.0f;
        press (start);
        drag (end);
        release (end);
        const auto inOneStep = takeMask();

        press (start);

        for (int i = 1; i <= 25; ++i)
            drag (start + step * 2.0f * (float) i);

        release (end);
        EXPECT_TRUE (takeMask() == inOneStep) << step.toString();
        EXPECT_GT (*std::max_element (inOneStep.begin(), inOneStep.end()), 127);
    }
}

TEST_F (MaskBrush, TheRestOfAStepIsDroppedAndNoSpacingStampsAtThePointer)
{
    tool.setBrushSize (2);
    spacing = 10;
    press (at (20, 20));
    drag (at (125, 20));
    EXPECT_TRUE (isNear (tool.lastPoint, 125, 20));
    EXPECT_EQ (std::count (mask.getRowPointer (20), mask.getRowPointer (21), 63), 11);

    spacing = 0;
    drag (at (125, 90));
    EXPECT_EQ (byteAt (mask, 125, 90), 63);
    EXPECT_EQ (byteAt (mask, 125, 50), 0);
}

TEST_F (MaskBrush, BrushAndCursorFollowTheZoom)
{
    EXPECT_EQ (tool.cursorImage->width, 34 * 2 * 2);
    tool.canvasMouseMove (view.event ({ 300, 300 }));
    EXPECT_TRUE (isDrawnAt ({ 332, 300 }));
    EXPECT_FALSE (isDrawnAt ({ 300, 300 }));
    tool.canvasMouseExit (view.event ({}));
    EXPECT_FALSE (isDrawnAt ({ 332, 300 }));

    tool.brushFollowsZoom = true;
    click (at (10, 10));
    EXPECT_EQ (tool.brush->diameter, 20);
    view.zoom = 0.3f;
    click (at (10, 10));
    EXPECT_EQ (tool.brush->diameter, 133);

    tool.outlineCursor = false;
    tool.refreshToolState();
    EXPECT_EQ (tool.cursorImage->getPixel (12, 12), SxRgbaPixel (127, 255, 255, 255));
}

TEST_F (MaskBrush, APinchPaintsNothing)
{
    press (at (100, 80));
    const auto empty = (takeMask(), takeMask());
    pinch();
    EXPECT_TRUE (takeMask() == empty);
    EXPECT_EQ (strokesEnded, 0);

    click (at (100, 80));
    EXPECT_EQ (strokesEnded, 1);
}

struct ColourBrush : ToolBench<SxColorBrushTool>, SxColorBrushToolCallback
{
    ColourBrush()
        : ToolBench (false)
    {
        tool.colorCallback = this;
    }
    SxImageRgbaBytes* getColourImage() override { return &image; }
    SxPoint adjustPoint (const SxPoint& point) override { return { point.x, 50 }; }

    SxImageRgbaBytes image { 300, 200 };
};

TEST_F (ColourBrush, PaintsAndErasesWhereTheOwnerPutsThePoint)
{
    tool.setBrushColour ({ 255, 0, 0, 200 });
    tool.setBrushOpacity (1);
    dragFromTo (at (50, 150), at (150, 150));
    EXPECT_EQ (image.getPixel (100, 50), SxRgbaPixel (255, 0, 0, 200));
    EXPECT_EQ (image.getPixel (100, 150).alpha, 0);
    EXPECT_EQ (tool.dirtyArea, SxRect (27, 27, 173, 73));

    tool.erases = true;
    click (at (100, 0));
    EXPECT_EQ (image.getPixel (100, 50).alpha, 0);
}

struct LineBrush : ToolBench<SxBrushLineTool>, SxBrushLineToolCallback
{
    LineBrush()
        : ToolBench (false)
    {
        tool.lineCallback = this;
    }

    void drawLineSegment (SxBrushLineTool*, const SxPoint& to, const SxPoint& from, SxBrush*, bool) override
    {
        drawn << from.x << ">" << to.x << " ";
    }

    void lineFinished (SxBrushLineTool*, const std::vector<SxPoint>& points) override { lines.push_back (points); }
    bool canDrawLine (SxBrushLineTool*) override { return allowed; }

    MouseEvent pen (Point<float> place, float pressure)
    {
        return { Desktop::getInstance().getMainMouseSource(),
                 place,
                 {},
                 pressure,
                 0.5f,
                 0,
                 0.25f,
                 0,
                 &view.component,
                 &view.component,
                 {},
                 place,
                 {},
                 1,
                 true };
    }

    String drawn;
    std::vector<std::vector<SxPoint>> lines;
    bool allowed = true;
};

TEST_F (LineBrush, RecordsPointsASpacingApartAndCarriesTheRestOver)
{
    press (at (100, 80));
    drag (at (126, 80));
    EXPECT_EQ (drawn, "100>100 ");
    drag (at (126, 80));
    drag (at (133, 80));
    release (at (133, 80));
    EXPECT_EQ (drawn, "100>100 100>108 108>116 116>124 124>132 ");
    ASSERT_EQ (lines.size(), 1u);
    EXPECT_EQ (lines[0].size(), 5u);
    EXPECT_EQ (lines[0][4].attr[0], 1); // a mouse has no pressure
}

TEST_F (LineBrush, AClickIsItsReleasePointWithTheHighestPressure)
{
    view.pressed = { at (100, 80) };
    tool.canvasMouseDown (pen (at (100, 80), 0.1f));
    tool.canvasMouseDrag (pen (at (101, 80), 0.7f));
    tool.canvasMouseDrag (pen (at (102, 80), 0.3f));
    release (at (103, 80));
    EXPECT_EQ (drawn, "103>103 ");
    EXPECT_EQ (lines.at (0).at (0).attr[0], 0.7f);
    EXPECT_EQ (lines.at (0).at (0).attr[2], 0.25f);
}

TEST_F (LineBrush, ARefusalLastsAndAnInterruptedLineEnds)
{
    allowed = false;
    press (at (100, 80));
    allowed = true;
    drag (at (150, 80));
    release (at (150, 80));
    EXPECT_EQ (drawn, "");
    EXPECT_TRUE (lines.empty());

    press (at (100, 80));
    drag (at (150, 80));
    pinch();
    EXPECT_EQ (drawn, "100>100 ");
    EXPECT_EQ (lines.size(), 1u);
}

TEST_F (LineBrush, IsDrivenFromCode)
{
    tool.pressAt (230, 210);
    tool.dragTo (270, 210);
    tool.releaseAt (400, 210);
    EXPECT_EQ (drawn, "100>100 100>108 108>116 ");
    EXPECT_EQ (lines.at (0).size(), 3u);
}

struct Picks : SxEyeDropperToolCallback, SxClickToolCallback, LayerCallback
{
    void colourPicked (SxEyeDropperTool*, const SxPoint& p, bool shift) override { clicked (nullptr, p, shift); }
    void clicked (SxClickTool*, const SxPoint& p, bool shift) override
    {
        picks << p.x << "," << p.y << (shift ? "+" : " ");
    }
    SxImageRgbaBytes* getSourceImage() override { return &source; }
    void pushUndoState() override {}
    void setActiveTool (SxTool*) override {}

    SxImageRgbaBytes source { 300, 200 };
    String picks;
};

struct EyeDropper : Picks, ToolBench<SxEyeDropperTool>
{
    EyeDropper()
        : ToolBench (this)
    {
    }
    LayerCallback* getLayerCallback() override { return this; }

    // The view comes to the mouse, wherever that is.
    void pointAt (Point<float> place)
    {
        view.component.setTopLeftPosition (Desktop::getMousePosition() - place.toInt());
    }
};

TEST_F (EyeDropper, ShowsTheColourInsideThePictureAndPicksAtTheRelease)
{
    source.fill ({ 255, 9, 9, 9 });
    source.setPixel ({ 255, 10, 20, 30 }, 100, 80);
    pointAt (at (100, 80));
    EXPECT_EQ (paintOverlay().getPixelAt (255, 195), Colour (10, 20, 30));
    pointAt (at (0, 80));
    EXPECT_FALSE (isDrawnAt ({ 55, 195 }));
    EXPECT_EQ (getColourAt (&tool, { 1.0e20f, 5 }), SxRgbaPixel());

    dragFromTo (at (5, 5), at (-10, 20), ModifierKeys::shiftModifier);
    EXPECT_EQ (picks, "-10,20+");
}

struct ClickTool : Picks, ToolBench<SxClickTool>
{
    ClickTool()
        : ToolBench (this)
    {
    }
};

TEST_F (ClickTool, APinchIsNoClick)
{
    press (at (5, 5));
    pinch();
    click (at (7, 8));
    EXPECT_EQ (picks, "7,8 ");
}
}
