#include "SheetScene.h"

#include "engine/design/KelvaneTraceResult.h"
#include "framework/core/OpenCv.h"

namespace
{
int largestDifference (const SxImageRgbaBytes& a, const SxImageRgbaBytes& b)
{
    EXPECT_EQ (a.width, b.width);
    EXPECT_EQ (a.height, b.height);
    int largest = 0;

    for (size_t i = 0; i < a.getNumPixels(); ++i)
    {
        const auto &p = a.pixels[i], &q = b.pixels[i];
        largest = std::max ({ largest, std::abs (p.alpha - q.alpha), std::abs (p.red - q.red),
                              std::abs (p.green - q.green), std::abs (p.blue - q.blue) });
    }

    return largest;
}

const SxRect everything { 0, 0, 100000, 100000 };
}

class DrawingTest : public SheetScene
{
public:
    SxRef<SxImageRgbaBytes> flattened (const SxRect* area = nullptr)
    {
        return SxImageRgbaBytes::createCopy (stack.flatten (area).get());
    }

    /** The whole stack without anything that was kept from earlier drawings. */
    SxRef<SxImageRgbaBytes> drawnAnew()
    {
        for (size_t i = 1; i < stack.getLayers().size(); ++i)
        {
            auto* sheet = dynamic_cast<KelvaneEffect*> (stack.getLayers()[i]);
            sheet->dropShadowCaches();
            sheet->invalidateRender();

            for (auto* child : sheet->getChildSheets())
                child->invalidateRender();
        }

        stack.markStaleFrom (0);
        return flattened();
    }

    /** How dark a black-on-white shadow of that outline is. */
    static SxRef<SxImageRgbaBytes> drawShadow (const Path& outline, SheetShadow::Look look, int width, int height)
    {
        auto target = makeRef<SxImageRgbaBytes> (width, height);
        target->fill ({ 255, 255, 255, 255 });
        SheetShadow shadow;
        EXPECT_TRUE (shadow.prepare ({ width, height }, outline, look));
        shadow.lay (*target, everything, false);
        return target;
    }
};

TEST_F (DrawingTest, picturesAreLaidOverAsTheMathematicsSay)
{
    for (const float opacity : { 1.0f, 0.5f })
    {
        for (int below = 0; below < 256; below += 5)
        {
            SxImageRgbaBytes target (256, 1), source (256, 1);
            target.fill ({ (uint8) below, 250, 100, 0 });

            for (int alpha = 0; alpha < 256; ++alpha)
                source.setPixel ({ (uint8) alpha, 0, 100, 255 }, alpha, 0);

            compositeImageOver (target, everything, source, {}, opacity);

            for (int i = 0; i < 256; ++i)
            {
                const double top = i * opacity / 255, rest = (1 - top) * below / 255, sum = top + rest;
                const auto is = target.getPixel (i, 0);
                EXPECT_NEAR (is.alpha, sum * 255, 1.01);

                if (sum > 0.5)
                {
                    EXPECT_NEAR (is.red, 250 * rest / sum, 2.01);
                    EXPECT_EQ (is.green, 100);
                    EXPECT_NEAR (is.blue, 255 * top / sum, 2.01);
                }
            }
        }
    }

    // Placed beyond the edges and clipped
    SxImageRgbaBytes target (10, 10), source (8, 8);
    source.fill ({ 255, 1, 2, 3 });
    compositeImageOver (target, { 0, 0, 3.5f, 9 }, source, { -4, 5 }, 1);
    EXPECT_EQ (target.getOpaqueBounds (0), SxRect (0, 5, 3, 9));
}

TEST_F (DrawingTest, shadowIsABlurOfTheWholeOutline)
{
    constexpr int width = 1500, height = 1100, margin = 200;
    Path outline;
    outline.addStar ({ 700, 500 }, 9, 200, 480);
    outline.addRectangle (1300, 900, 400, 300); // beyond the edges
    outline.addRectangle (-50, -50, 100, 300);

    for (const double blur : { 0.0, 0.7, 2.0, 4.1, 7.5, 13.0, 40.0 })
    {
        const Point<double> offset (5, 7);
        const auto shadow = drawShadow (outline, { 1.0, { blur, blur }, offset }, width, height);

        Image mask (Image::SingleChannel, width + 2 * margin, height + 2 * margin, true);
        {
            Graphics g (mask);
            g.setColour (Colours::white);
            g.fillPath (outline, AffineTransform::translation (margin + offset.x, margin + offset.y));
        }
        const Image::BitmapData bitmap (mask, Image::BitmapData::readWrite);
        cv::Mat full (bitmap.height, bitmap.width, CV_8UC1, bitmap.data, (size_t) bitmap.lineStride);

        if (blur > 0)
            cv::GaussianBlur (full, full, {}, blur, blur, cv::BORDER_CONSTANT);

        int largest = 0;

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                largest = jmax (largest,
                                std::abs (255 - shadow->getPixel (x, y).red - full.at<uint8> (y + margin, x + margin)));

        EXPECT_LE (largest, 2) << "blur " << blur;
    }
}

TEST_F (DrawingTest, shadowOfASheetFollowsTheBackgroundsSettings)
{
    auto& background = add (SheetKind::background);
    background.fillColour = { 255, 200, 200, 200 };
    background.dropShadow.shadowSoftnessMM = 0;
    auto& sheet = add (SheetKind::design);
    KelvaneSheetResult square;
    square.outline.addRectangle (100, 100, 50, 50);
    square.pieces = 1;
    sheet.applyBuiltDesign ({}, square, false);
    setCanvas (2970, 2100); // 10 pixels a millimetre
    sheet.sourceImageChanged (canvas.get());

    const auto redAt = [&] (int x, int y) { return (int) flattened()->getPixel (x, y).red; };

    // 0.3 of 255 is 76; 1 mm further down.
    EXPECT_EQ (redAt (1250, 1505), 140);
    EXPECT_EQ (redAt (1250, 1511), 200);
    EXPECT_EQ (redAt (1505, 1250), 200);

    background.dropShadow.shadowDirection = 2;
    background.markChanged (false, false);
    EXPECT_EQ (redAt (1250, 1506), 140);
    EXPECT_EQ (redAt (1250, 1508), 200);
    EXPECT_EQ (redAt (1506, 1250), 140);

    background.dropShadow.shadowOpacity = 0;
    background.markChanged (false, false);
    EXPECT_EQ (redAt (1506, 1250), 200);

    // Alone on a transparent picture the shadow is black glass.
    background.dropShadow.shadowOpacity = 0.5;
    SxImageRgbaBytes alone (2970, 2100);
    sheet.renderInto (alone);
    EXPECT_EQ (alone.getPixel (1506, 1250), SxRgbaPixel (128, 0, 0, 0));
    EXPECT_EQ (alone.getPixel (1250, 1250).alpha, 255);
    EXPECT_EQ (alone.getPixel (900, 1250).alpha, 0);
}

TEST_F (DrawingTest, boardIsCutToItsShape)
{
    auto& background = add (SheetKind::background);
    background.fillColour = { 255, 10, 20, 30 };
    background.invalidateRender();
    EXPECT_EQ (flattened()->getPixel (0, 0), SxRgbaPixel (255, 10, 20, 30));

    auto item = makeDesignItem (KelvaneDesignItem::shapeItem, 297, 210);
    item.setShape (3);
    item.placement.center = { 0.5f, 0.5f };
    item.placement.scale = { 1, 1 };
    item.placement.updateCorners();
    background.setCutoutItems ({ item });
    const auto picture = flattened();
    EXPECT_EQ (picture->getPixel (2, 2).alpha, 0);
    EXPECT_EQ (picture->getPixel (297, 210), SxRgbaPixel (255, 10, 20, 30));
}

TEST_F (DrawingTest, emptySheetsDrawNothing)
{
    auto& sheet = add (SheetKind::vector);
    sheet.sheetItem.scale = { 0, 50 };
    EXPECT_TRUE (flattened()->equals (*canvas));
}

TEST_F (DrawingTest, partlyDrawnPicturesEqualWholeOnes)
{
    add (SheetKind::background);
    auto& lower = addDesign (Colours::brown);
    auto& group = add (SheetKind::image);
    auto& upper = addDesign (Colours::green);
    auto& shape = add (SheetKind::clipArt);

    KelvaneTraceResult trace;
    trace.width = trace.height = 300;
    trace.pieces = { { makeShapePath (5), Colours::red }, { makeShapePath (7), Colours::yellow } };
    group.applyTraceResult (trace, {}, "photo");
    stack.flatten();

    Random random (5);

    for (int step = 0; step < 40; ++step)
    {
        lastChange = {};

        switch (random.nextInt (5))
        {
            case 0:
            case 1:
            {
                auto& sheet = random.nextBool() ? shape : group;
                const auto start = SxPlacement (sheet.sheetItem);
                auto area = sheet.sheetItem.getPixelBounds();
                sheet.sheetItem.center.x += (float) random.nextInt (41) - 20;
                sheet.sheetItem.center.y += (float) random.nextInt (41) - 20;

                if (&sheet == &shape)
                    sheet.sheetItem.orientation += 0.1;

                sheet.sheetItem.updateCorners();
                const auto after = sheet.sheetItem.getPixelBounds();
                area = { jmin (area.left, after.left) - 6, jmin (area.top, after.top) - 6,
                         jmax (area.right, after.right) + 6, jmax (area.bottom, after.bottom) + 6 };
                sheet.itemTransformed (&sheet.sheetItem, start, &area, true);
                break;
            }

            case 2:
                shape.fillColour.red = (uint8) random.nextInt (256);
                shape.markChanged (false, true);
                break;

            case 3: upper.setVisible (! upper.isVisible()); break;

            default:
            {
                auto design = lower.getDesign();
                design.colour = Colour ((uint32) random.nextInt()).withAlpha (1.0f);
                lower.applyBuiltDesign (design, lower.buildResult, true);
                break;
            }
        }

        const auto change = lastChange;
        const auto partly = flattened (change.isUnset() ? nullptr : &change);
        EXPECT_EQ (largestDifference (*partly, *drawnAnew()), 0) << "step " << step;
    }
}

TEST_F (DrawingTest, draggedGroupLooksLikeItsPieces)
{
    auto& group = add (SheetKind::image);
    KelvaneTraceResult trace;
    trace.width = trace.height = 300;
    trace.pieces = { { makeShapePath (5), Colours::red }, { makeShapePath (3), Colours::yellow } };
    group.applyTraceResult (trace, {}, "photo");
    group.getChildSheets()[1]->opacity = 0.5f;
    stack.flatten();

    const auto drag = [&] (float x, bool final)
    {
        const SxPlacement start = group.sheetItem;
        group.sheetItem.center.x += x;
        group.sheetItem.updateCorners();
        auto area = group.sheetItem.getPixelBounds();
        group.itemTransformed (&group.sheetItem, start, &area, final);
        return flattened (&lastChange);
    };

    const auto dragged = drag (20, false);
    const auto dropped = drag (0, true);
    EXPECT_LE (largestDifference (*dragged, *dropped), 3);

    // A piece that changes on the way is drawn as it is now.
    drag (-20, false);
    group.getChildSheets()[0]->fillColour = { 255, 0, 0, 255 };
    group.getChildSheets()[0]->markChanged (false, true);
    EXPECT_EQ (largestDifference (*flattened(), *drawnAnew()), 0);
}

TEST_F (DrawingTest, fullResolutionLeavesThePreviewAsItWas)
{
    add (SheetKind::background);
    addDesign();
    const auto before = flattened();
    const auto preview = canvas;
    setCanvas (1188, 840);
    const auto full = canvas;

    stack.beginFullResolution (preview.get(), full.get());
    stack.fullResolution = true;
    const auto large = stack.flatten();
    EXPECT_EQ (large->width, 1188);
    EXPECT_EQ (large->getPixel (594, 420), before->getPixel (297, 210));
    EXPECT_EQ (large->getPixel (200, 200), before->getPixel (100, 100));

    stack.endFullResolution (preview.get(), full.get());
    stack.fullResolution = false;
    stack.getBaseImageLayer()->image = preview.get();
    EXPECT_TRUE (flattened()->equals (*before));
}
